// The service's database: JSON documents in SQLite, with one table for each kind of record and no migrations.
import Database from 'libsql';
import { AccountFiles } from './files/accountFiles';

export interface Stored {
  id: number;
}

/**
 * A kind of record, with its name and the samples that it starts with. The samples are created when the kind is first
 * used, even in an existing data file, and may depend on other records. Delete data/dev to see changed samples.
 */
export interface Kind<T extends Stored> {
  name: string;
  samples: (now: Date, store: RecordStore) => T[];
  /** The fields to index. A list makes a compound index for `tally` and `pick`; put the fields that they match first. */
  lookups: ((keyof T & string) | (keyof T & string)[])[];
}

/** Every declared kind, with just enough to find or create its table. */
const kinds = new Map<string, Kind<Stored>>();

export function kind<T extends Stored>(
  name: string,
  samples: Kind<T>['samples'] = () => [],
  lookups: Kind<T>['lookups'] = [],
): Kind<T> {
  kinds.set(name, { name, samples, lookups: [] });
  return { name, samples, lookups };
}

/** The names of the kinds that are `counted`. */
const countedKinds = new Set<string>();

/**
 * Marks a kind in which accounts write as much as they like. The sizes of its records are counted, and `withinBound` refuses
 * what is too much. The records of all other kinds are short or few, or must never be refused, as orders and hand-ins.
 */
export function counted<T extends Stored>(which: Kind<T>): Kind<T> {
  countedKinds.add(which.name);
  return which;
}

type Plain = string | number | boolean | null;
/** The values that a record must have. Null also fits a record that lacks the field. */
export type Match<T> = { [Name in keyof T]?: Extract<T[Name], Plain> | null };

const member = (name: string) => `value ->> '$.${name}'`;

/** The account that has written a record. A message counts for its sender, so that nobody can fill another's bound. */
const writerOf = (row: string) =>
  `coalesce(${['userOpenid', 'stuOpenid', 'fromOpenid'].map((name) => `${row}.${member(name)}`).join(', ')}, '')`;

/** Adds a size in bytes to what an account has stored. */
const addToSize = 'on conflict do update set size = size + excluded.size';

interface Tally {
  name: string;
  sum: number;
  count: number;
}

interface Newest {
  name: string;
  id: number;
  value: Plain;
}

interface Row {
  id: number;
  value: string;
}

type Prepare = (query: string) => Database.Statement;

/** The records of one kind. Lists begin with the newest record, and every read returns a copy. */
export class Records<T extends Stored> {
  private readonly prepare: Prepare;
  private readonly table: string;

  constructor(prepare: Prepare, { name }: Kind<T>) {
    this.prepare = prepare;
    this.table = `"${name}"`;
  }

  /** Creates the table and its indexes, as far as the data file does not have them yet. */
  open({ name, lookups }: Kind<T>, samples: () => T[]): void {
    const known = this.prepare('select name from sqlite_master where tbl_name = ?').raw().all(name).flat();
    const isUncounted = countedKinds.has(name) && !known.includes(`${name} added`);
    // Samples do not count: whoever opens a list first, and so creates them, has stored nothing.
    if (!known.includes(name)) this.create(samples());
    else if (isUncounted) this.countStored();
    if (isUncounted) this.countChanges(name);
    for (const lookup of lookups) {
      const members = typeof lookup === 'string' ? [lookup] : lookup;
      const index = `${name} by ${members.join(', ')}`;
      if (!known.includes(index))
        this.prepare(`create index "${index}" on ${this.table} (${members.map(member).join(', ')})`).run();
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

  oldest(count: number): T[] {
    return this.select('order by id limit ?', [count]);
  }

  /**
   * Only the newest records with these values, without the first `skipped` ones. The newest are those that were added last
   * or, with `by`, those in which this field is the highest. It needs a compound index of the matched fields and `by`.
   */
  newest(match: Match<T>, count: number, skipped = 0, by?: keyof T & string): T[] {
    const [conditions, values] = this.matching(match);
    const order = `order by ${by ? `${member(by)} desc, ` : ''}id desc`;
    // SQL sorts and skips ids, which are in the index, and opens only the records that it returns.
    const ids = `select id from ${this.table} ${conditions} ${order} limit ? offset ?`;
    return this.select(`where id in (${ids}) ${order}`, [...values, count, skipped]);
  }

  /** With an index that begins with the matched fields, SQL does not open the records. */
  count(match: Match<T>): number {
    const [conditions, values] = this.matching(match);
    const query = `select count(*) as count from ${this.table} ${conditions}`;
    return (this.prepare(query).all(...values) as { count: number }[])[0]?.count ?? 0;
  }

  /** The records with these values whose text `by` is from `first` to `last`, in that order. Needs a compound index. */
  between(match: Match<T>, by: keyof T & string, [first, last]: [first: string, last: string]): T[] {
    const [conditions, values] = this.matching(match);
    const rest = `${conditions} and ${member(by)} between ? and ? order by ${member(by)}, id desc`;
    return this.select(rest, [...values, first, last]);
  }

  /**
   * The record with these values whose field `by` is the highest, but not above `most`. Of equal ones it is the newest. A
   * compound index of the matched fields and `by` finds it without reading the others.
   */
  highest(match: Match<T>, by: keyof T & string, most: string): T | undefined {
    const [conditions, values] = this.matching(match);
    const rest = `${conditions} and ${member(by)} <= ? order by ${member(by)} desc, id desc limit 1`;
    return this.select(rest, [...values, most])[0];
  }

  /** The whole records of what `pick` and the like have found. */
  whole(found: Stored[]): T[] {
    return found.flatMap(({ id }) => this.get(id) ?? []);
  }

  /**
   * Reads only these fields, of all records with these values or of the newest `count`. A field that a record lacks is null,
   * and true is 1. With a compound index that has them all, SQL does not open the records, however large they are.
   */
  pick<Name extends keyof T & string>(match: Match<T>, names: Name[], count = -1): Pick<T, Name | 'id'>[] {
    const [conditions, values] = this.matching(match);
    const fields = names.map((name) => `, ${member(name)} as "${name}"`).join('');
    const query = `select id${fields} from ${this.table} ${conditions} order by id desc limit ?`;
    return this.prepare(query).all(...values, count) as Pick<T, Name | 'id'>[];
  }

  /** The highest value of a number. With a compound index of the matched fields and `name`, SQL reads only one entry. */
  most(match: Match<T>, name: keyof T & string): number | undefined {
    const [conditions, values] = this.matching(match);
    const query = `select max(${member(name)}) as most from ${this.table} ${conditions}`;
    return (this.prepare(query).all(...values) as { most: number | null }[])[0]?.most ?? undefined;
  }

  /** The records in which this field is a number up to `limit`, with the lowest first. The field needs an index. */
  upTo(field: keyof T & string, limit: number): T[] {
    return this.select(`where ${member(field)} <= ? order by ${member(field)}`, [limit]);
  }

  /**
   * Counts the records, and those `before` one of them: with a higher value in its field `by`, or as high but older. Like
   * `pick`, this needs an index.
   */
  place(match: Match<T>, by: keyof T & string, one: { id: number; value: number }) {
    const [conditions, values] = this.matching(match);
    const isBefore = `${member(by)} > ? or ${member(by)} is ? and id < ?`;
    const counts = `count(*) filter (where ${isBefore}) as before, count(*) as total`;
    const query = `select ${counts} from ${this.table} ${conditions}`;
    const [place] = this.prepare(query).all(one.value, one.value, one.id, ...values);
    return place as { before: number; total: number };
  }

  /** Groups the records by the field `by`. For each group, SQL sums one field and counts the records. */
  tally(match: Match<T>, { by, sum }: Record<'by' | 'sum', keyof T & string>): Tally[] {
    const [conditions, values] = this.matching(match);
    const figures = `${member(by)} as name, sum(${member(sum)}) as sum, count(*) as count`;
    const query = `select ${figures} from ${this.table} ${conditions} group by name`;
    return this.prepare(query).all(...values) as Tally[];
  }

  /** Groups the records by the field `by`, and reads another field of the newest record in each group. Needs an index. */
  newestOfEach(match: Match<T>, { by, read }: Record<'by' | 'read', keyof T & string>): Newest[] {
    const [conditions, values] = this.matching(match);
    // SQLite takes a plain column from the record that has the highest id.
    const fields = `${member(by)} as name, max(id) as id, ${member(read)} as value`;
    const query = `select ${fields} from ${this.table} ${conditions} group by name`;
    return this.prepare(query).all(...values) as Newest[];
  }

  add(value: Omit<T, 'id'>): T {
    const stored = JSON.stringify(value);
    const { lastInsertRowid } = this.prepare(`insert into ${this.table} (value) values (?)`).run(stored);
    return this.read({ id: Number(lastInsertRowid), value: stored });
  }

  /** Changes the given members only; undefined when there is no such record. */
  change(id: number, change: Partial<Omit<T, 'id'>>): T | undefined {
    const before = this.get(id);
    if (!before) return undefined;
    const after = { ...before, ...change };
    this.prepare(`update ${this.table} set value = ? where id = ?`).run(JSON.stringify(after), id);
    return after;
  }

  /** Gives these members to all records that match, without reading them. */
  changeAll(match: Match<T>, change: Match<T>): void {
    const [conditions, values] = this.matching(match);
    const query = `update ${this.table} set value = json_patch(value, ?) ${conditions}`;
    this.prepare(query).run(JSON.stringify(change), ...values);
  }

  /** Changes the newest record that matches, or adds one if none does. */
  put(match: Match<T>, value: Omit<T, 'id'>): T {
    const held = this.find(match);
    return (held && this.change(held.id, value)) ?? this.add(value);
  }

  remove(id: number): boolean {
    return this.prepare(`delete from ${this.table} where id = ?`).run(id).changes > 0;
  }

  /** Removes the records in which one of these members has the value. */
  removeNaming(members: string[], value: string): void {
    // Parsing every record would take seconds, so SQL first looks for the value's text.
    // While SQLite deletes, it moves rows between pages and leaves parts of them behind, so they are blanked first.
    const blanked = this.prepare(
      `update ${this.table} set value = '{' || printf('%' || (octet_length(value) - 2) || 's', '') || '}'
        where instr(value, ?) and ? in (${members.map(member).join(', ')}) returning id`,
    );
    for (const { id } of blanked.all(JSON.stringify(value), value) as Stored[]) this.remove(id);
  }

  private create(samples: T[]): void {
    // With autoincrement, the id of a deleted record is never used again.
    this.prepare(
      `create table ${this.table} (id integer primary key autoincrement, value text not null)`,
    ).run();
    const insert = this.prepare(`insert into ${this.table} (id, value) values (?, ?)`);
    for (const sample of samples) insert.run(sample.id, JSON.stringify(sample));
  }

  private countStored(): void {
    const sizes = `select ${writerOf('row')}, sum(octet_length(row.value)) from ${this.table} as row`;
    this.prepare(`insert into storedSize ${sizes} where true group by 1 ${addToSize}`).run();
  }

  private countChanges(name: string): void {
    const added = `insert into storedSize values (${writerOf('new')}, octet_length(new.value)) ${addToSize}`;
    const removed = `update storedSize set size = size - octet_length(old.value) where writer = ${writerOf('old')}`;
    for (const [event, work] of [
      ['added', `after insert on ${this.table} begin ${added}; end`],
      ['changed', `after update on ${this.table} begin ${removed}; ${added}; end`],
      ['removed', `after delete on ${this.table} begin ${removed}; end`],
    ])
      this.prepare(`create trigger "${name} ${event}" ${work}`).run();
  }

  private matching(match: Match<T>): [conditions: string, values: Plain[]] {
    const wanted = Object.entries<Plain | undefined>(match).filter(
      (entry): entry is [string, Plain] => entry[1] !== undefined,
    );
    const conditions = wanted.map(([name, value]) => `${member(name)} is ${value === null ? 'null' : '?'}`);
    const values = wanted
      .filter(([, value]) => value !== null)
      .map(([, value]) => (typeof value === 'boolean' ? Number(value) : value));
    return [conditions.length > 0 ? `where ${conditions.join(' and ')}` : '', values];
  }

  private select(rest: string, values: Plain[]): T[] {
    const rows = this.prepare(`select id, value from ${this.table} ${rest}`).all(...values);
    return (rows as Row[]).map((row) => this.read(row));
  }

  private read({ id, value }: Row): T {
    // Copying the record instead would take longer than parsing it.
    return Object.assign(JSON.parse(value) as T, { id });
  }
}

/**
 * Raise this number when the data files of earlier builds no longer fit the samples or the records. There are no
 * migrations: the service refuses to start on such a file.
 */
const dataVersion = 3;

export class RecordStore {
  /** The contents that are too large for a record. */
  readonly files: AccountFiles;
  private readonly database: Database.Database;
  private readonly prepared = new Map<string, Database.Statement>();
  /** The kinds whose tables are known to exist. */
  private opened = new Set<object>();
  private readonly now: () => Date;
  /** What waits for the end of the running transaction. */
  private waiting?: (() => void)[];

  /** `file` may be ":memory:". */
  constructor(file: string, now: () => Date) {
    this.database = new Database(file);
    this.files = new AccountFiles(file);
    // A second service may be using the same file, so a locked database is waited for.
    this.database.pragma('busy_timeout = 5000');
    this.database.pragma('journal_mode = wal');
    this.database.pragma('synchronous = normal');
    // Whoever copies only the database file should miss little of what is still in the write-ahead log.
    this.database.pragma('wal_autocheckpoint = 100');
    this.database.pragma('secure_delete = on');
    if (!this.firstValue('select count(*) from sqlite_master'))
      this.database.exec(`pragma user_version = ${dataVersion}`);
    this.database.exec('create table if not exists storedSize (writer text primary key, size integer)');
    this.now = now;
    this.countEarlierRecords();
  }

  /**
   * The records of a build that did not count sizes are counted before the first request. Otherwise the request that opens
   * their kind would seem to add them all.
   */
  private countEarlierRecords(): void {
    const tables = this.database.prepare('select name from sqlite_master').raw().all().flat();
    const stored = [...kinds.values()].filter(({ name }) => countedKinds.has(name) && tables.includes(name));
    this.transaction(() => stored.forEach((which) => this.of(which)));
  }

  /** How many bytes the counted records of this account have. */
  sizeOf(userOpenid: string): number {
    const [stored] = this.prepare('select size from storedSize where writer = ?').all(userOpenid);
    return (stored as { size: number } | undefined)?.size ?? 0;
  }

  of<T extends Stored>(which: Kind<T>): Records<T> {
    const records = new Records(this.prepare, which);
    if (!this.opened.has(which)) records.open(which, () => which.samples(this.now(), this));
    this.opened.add(which);
    return records;
  }

  /** SQLite takes longer to compile a short query than to run it, so each is compiled once. */
  private readonly prepare: Prepare = (query) => {
    const known = this.prepared.get(query) ?? this.database.prepare(query);
    this.prepared.set(query, known);
    return known;
  };

  /** The records of every kind, by its name. Samples that had not been made yet are made now. */
  all(): Map<string, Records<Stored>> {
    return new Map([...kinds].map(([name, which]) => [name, this.of(which)]));
  }

  /** Removes an account's files, and the records of every kind that name it in one of these fields. No copy is left. */
  erase(fields: string[], userOpenid: string): void {
    for (const records of this.all().values()) records.removeNaming(fields, userOpenid);
    this.prepare('delete from storedSize where writer = ?').run(userOpenid);
    this.files.removeAllOf(userOpenid);
    // The write-ahead log holds earlier versions of the records, and can be emptied only outside a transaction.
    this.afterCommit(() => this.database.pragma('wal_checkpoint(truncate)'));
  }

  /**
   * Runs `work` in one transaction. The write lock is taken at the start, because SQLite does not let a transaction
   * that has already read wait for it.
   */
  transaction<Result>(work: () => Result): Result {
    const openedBefore = new Set(this.opened);
    const waiting: (() => void)[] = [];
    this.waiting = waiting;
    let result: Result;
    try {
      result = this.database.transaction(work).immediate();
    } catch (failure) {
      // The tables that this transaction has created are gone again.
      this.opened = openedBefore;
      throw failure;
    } finally {
      this.waiting = undefined;
    }
    for (const act of waiting) act();
    return result;
  }

  /**
   * Runs `act` once the running transaction has been committed, and never if it is rolled back. Whatever tells somebody of a
   * change needs this. Without a transaction, `act` runs at once.
   */
  afterCommit(act: () => void): void {
    if (this.waiting) this.waiting.push(act);
    else act();
  }

  /** Throws when the file is damaged or cannot be written, or when its data comes from a build that no longer fits. */
  check(): void {
    if (this.firstValue('pragma quick_check(1)') !== 'ok') throw new Error('the file is damaged');
    if (this.firstValue('pragma user_version') !== dataVersion)
      throw new Error('another build wrote it, with other samples');
    // A full disk or a read-only folder is found out here, and not by the first student who signs in.
    this.database.exec(`pragma user_version = ${dataVersion}`);
  }

  private firstValue(query: string): unknown {
    return this.database.prepare(query).raw().all().flat()[0];
  }

  close(): void {
    // The database file then holds everything, also for whoever copies it without the write-ahead log.
    this.database.pragma('wal_checkpoint(truncate)');
    this.database.close();
    this.files.close();
  }
}
