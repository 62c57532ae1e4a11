// Where the service keeps what calls change: JSON documents in SQLite, one table a kind of record, no migrations.
import Database from 'libsql';

export interface Stored {
  id: number;
}

/** A kind of record: its name, and the samples that a new database starts with (delete data/dev to see changed ones). */
export interface Kind<T extends Stored> {
  name: string;
  samples: (now: Date) => T[];
  /** The members that find few records among thousands. */
  lookups: (keyof T & string)[];
}

export const kind = <T extends Stored>(
  name: string,
  samples: Kind<T>['samples'] = () => [],
  lookups: Kind<T>['lookups'] = [],
): Kind<T> => ({ name, samples, lookups });

type Plain = string | number | boolean | null;
type Match<T> = { [Name in keyof T]?: Extract<T[Name], Plain> };

interface Tally {
  name: string;
  sum: number;
  count: number;
}

interface Row {
  id: number;
  value: string;
}

/** The records of one kind. Lists begin with the newest; what is read is a copy. */
export class Records<T extends Stored> {
  private readonly database: Database.Database;
  private readonly table: string;

  constructor(database: Database.Database, { name, samples, lookups }: Kind<T>, now: () => Date) {
    this.database = database;
    this.table = `"${name}"`;
    const known = database.prepare(`select 1 from sqlite_master where type = 'table' and name = ?`).get(name);
    if (known) return;
    // autoincrement: the id of a removed record never comes back
    database.exec(`create table ${this.table} (id integer primary key autoincrement, value text not null)`);
    const insert = database.prepare(`insert into ${this.table} (id, value) values (?, ?)`);
    for (const sample of samples(now())) insert.run(sample.id, JSON.stringify(sample));
    for (const member of lookups) {
      database.exec(`create index "${name} by ${member}" on ${this.table} (value ->> '$.${member}')`);
    }
  }

  get(id: number): T | undefined {
    return this.select('where id = ?', [id])[0];
  }

  /** The newest record with these values. */
  find(match: Match<T>): T | undefined {
    const [conditions, values] = this.matching(match);
    return this.select(`${conditions} order by id desc limit 1`, values)[0];
  }

  where(match: Match<T> = {}): T[] {
    const [conditions, values] = this.matching(match);
    return this.select(`${conditions} order by id desc`, values);
  }

  /** For each value of `by`: the sum of one member and how many values another has, without reading a record. */
  tally(
    match: Match<T>,
    { by, sum, distinct }: Record<'by' | 'sum' | 'distinct', keyof T & string>,
  ): Tally[] {
    const [conditions, values] = this.matching(match);
    const member = (name: string) => `value ->> '$.${name}'`;
    const figures = `${member(by)} as name, sum(${member(sum)}) as sum, count(distinct ${member(distinct)}) as count`;
    const query = `select ${figures} from ${this.table} ${conditions} group by name`;
    return this.database.prepare(query).all(...values) as Tally[];
  }

  add(value: Omit<T, 'id'>): T {
    const { lastInsertRowid } = this.database
      .prepare(`insert into ${this.table} (value) values (?)`)
      .run(JSON.stringify(value));
    return this.read({ id: Number(lastInsertRowid), value: JSON.stringify(value) });
  }

  /** Changes the given members only; undefined when there is no such record. */
  change(id: number, change: Partial<Omit<T, 'id'>>): T | undefined {
    const before = this.get(id);
    if (!before) return undefined;
    const after = { ...before, ...change };
    this.database.prepare(`update ${this.table} set value = ? where id = ?`).run(JSON.stringify(after), id);
    return after;
  }

  remove(id: number): boolean {
    return this.database.prepare(`delete from ${this.table} where id = ?`).run(id).changes > 0;
  }

  private matching(match: Match<T>): [conditions: string, values: Plain[]] {
    const wanted = Object.entries<Plain | undefined>(match).filter(
      (entry): entry is [string, Plain] => entry[1] !== undefined,
    );
    const conditions = wanted.map(([name]) => `value ->> '$.${name}' is ?`).join(' and ');
    const values = wanted.map(([, value]) => (typeof value === 'boolean' ? Number(value) : value));
    return [conditions && `where ${conditions}`, values];
  }

  private select(rest: string, values: Plain[]): T[] {
    const rows = this.database.prepare(`select id, value from ${this.table} ${rest}`).all(...values);
    return (rows as Row[]).map((row) => this.read(row));
  }

  private read({ id, value }: Row): T {
    return { ...(JSON.parse(value) as T), id };
  }
}

export class RecordStore {
  private readonly database: Database.Database;
  private readonly now: () => Date;

  /** `file` may be ":memory:". */
  constructor(file: string, now: () => Date) {
    this.database = new Database(file);
    this.database.pragma('journal_mode = wal');
    this.database.pragma('synchronous = normal');
    this.now = now;
  }

  of<T extends Stored>(which: Kind<T>): Records<T> {
    return new Records(this.database, which, this.now);
  }

  /** Runs `work` whole or not at all. */
  whole<Result>(work: () => Result): Result {
    return this.database.transaction(work)();
  }

  close(): void {
    this.database.close();
  }
}
