// SQLite on the phone. Each call of `withDatabase` reads the whole database file from the disk and writes it back at
// the end. So a call that fails changes nothing, and all windows see the same data. This suits only small databases.
import type { Database, Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import { diskOnFirstUse } from './disk';

type SqlValue = string | number | null;

/** Runs one statement with bound values and returns its rows. */
export type Sql = (statement: string, ...values: SqlValue[]) => Record<string, unknown>[];

const disk = diskOnFirstUse<Uint8Array>('quorvi-sqlite');

let engine: Promise<Sqlite3Static> | undefined;

/** Loads SQLite on first use. */
function openSqlite(): Promise<Sqlite3Static> {
  engine ??= import('@sqlite.org/sqlite-wasm')
    .then(({ default: start }) => start())
    .catch((error: unknown) => {
      engine = undefined;
      throw error;
    });
  return engine;
}

let last: Promise<unknown> = Promise.resolve();

/**
 * Runs one piece of work at a time. Other windows wait as well if the browser has locks, which it offers only on HTTPS
 * and localhost.
 */
function inTurn<Result>(dbPath: string, work: () => Promise<Result>): Promise<Result> {
  const turn = last.then(() => ('locks' in navigator ? navigator.locks.request(dbPath, work) : work()));
  last = turn.catch(() => undefined);
  return turn;
}

function fill({ capi, wasm }: Sqlite3Static, database: Database, file: Uint8Array): void {
  const flags = capi.SQLITE_DESERIALIZE_FREEONCLOSE | capi.SQLITE_DESERIALIZE_RESIZEABLE;
  const copy = wasm.allocFromTypedArray(new Uint8Array(file));
  database.checkRc(capi.sqlite3_deserialize(database, 'main', copy, file.length, file.length, flags));
}

/** Runs `work` with the database, and resolves once its changes are on the disk. */
export function withDatabase<Result>(dbPath: string, work: (sql: Sql) => Result): Promise<Result> {
  return inTurn(dbPath, async () => {
    const [sqlite, files] = await Promise.all([openSqlite(), disk()]);
    const file = await files.read(dbPath);
    const database = new sqlite.oo1.DB();
    try {
      if (file) fill(sqlite, database, file);
      const result = work((statement, ...values) =>
        database.selectObjects(statement, values.length > 0 ? values : undefined),
      );
      if (database.changes(true) > 0)
        await files.write(dbPath, sqlite.capi.sqlite3_js_db_export(database), 'strict');
      return result;
    } finally {
      database.close();
    }
  });
}

export const removeDatabase = (dbPath: string): Promise<void> =>
  inTurn(dbPath, async () => (await disk()).write(dbPath, undefined, 'strict'));
