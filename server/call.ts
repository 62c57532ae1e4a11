// One request as its handler sees it. A handler file exports a table of handlers. A handler's return value becomes the
// response's data, and its changes are rolled back if it refuses or throws. These are examples to copy. `addOnce` adds one
// record, however often the app repeats the request:
//
//   const addresses = kind<Address>('address');
//
//   export default calls({
//     'GET /api/store/userAddress/page/:page/:size': (call) =>
//       call.pageOf(call.records(addresses), { userOpenid: call.owner() }),
//
//     'POST /api/store/userAddress/add': (call) => {
//       const userOpenid = call.owner();
//       const fields = { name: call.text('name') || refuse('请填写收货人'), phone: call.text('phone') };
//       return addOnce(call, addresses, fields, () => call.records(addresses).add({ ...fields, userOpenid })).id;
//     },
//
//     'DELETE /api/store/userAddress/removeById/:id': (call) =>
//       call.records(addresses).remove(call.owned(addresses).id),
//   });
//
// The service finds these files in the folder of their root (system/, plan/, exam/, store/). The handlers in outside/
// stand in for other hosts. They need no token, and their return value is the whole response.
import { createHash } from 'node:crypto';
import { flag, list, number, record, text, type Json } from '@/api/read';
import type { PermissionKey } from '@/features/staff/permissions';
import { nested } from '@/utils/json';
import { isStaff, type Account } from './accounts';
import type { LoginTries } from './tries';
import type { Kind, Match, Records, RecordStore, Stored } from './records';
import { endOldest, hasEnded, submissions } from './repeats';
import { holdsKey } from './roles';
import type { SmsCodes } from './smsCodes';

export type Handler = (call: Call) => unknown;

export const calls = (table: Record<string, Handler>) => table;

/** Throwing this answers the request with a code other than 200, and rolls the transaction back. */
export class Refusal extends Error {
  readonly code: number;
  /** Data that the app reads from the refusal besides its message. */
  readonly data: Json | null;

  constructor(msg: string, code: number, data: Json | null = null) {
    super(msg);
    this.code = code;
    this.data = data;
  }
}

export function refuse(msg: string, code = 500, data: Json | null = null): never {
  throw new Refusal(msg, code, data);
}

/** Refuses a request that a retry cannot fix, which tells the app that it may start over. */
export const refuseForGood = (msg: string, more: Json = {}) => refuse(msg, 409, { rejected: true, ...more });

const openHandlers = new WeakSet<Handler>();

/** Marks a handler that needs no token. Paths below /api/noToken/ need no such mark. */
export function open(handler: Handler): Handler {
  openHandlers.add(handler);
  return handler;
}

const fileHandlers = new WeakSet<Handler>();

/** Marks a handler that takes a picture or a recording, as a file or as Base64. Other requests are kept small. */
export function withFile(handler: Handler): Handler {
  fileHandlers.add(handler);
  return handler;
}

export const takesFile = (handler: Handler) => fileHandlers.has(handler);

export const isOpen = (path: string, handler: Handler) =>
  path.startsWith('/api/noToken/') || openHandlers.has(handler);

/** The app's longest page. The records of a page may be long, such as the answers of the AI. */
const largestPage = 100;
const largestPageNumber = 1e9;

const wholeNumber = (value: number, most: number) => Math.min(most, Math.max(1, Math.floor(value)));

interface PageResult<T> {
  records: T[];
  total: number;
  size: number;
  current: number;
  pages: number;
}

export interface Sent {
  /** The requested path. Its named segments are in `path`. */
  to: string;
  path: Json;
  query: Json;
  body: unknown;
}

/** What the service provides to every request. */
interface Surroundings {
  store: RecordStore;
  smsCodes: SmsCodes;
  passwordFailures: LoginTries;
  now: Date;
  login: string;
  /** The caller's network address, or an empty text for a socket or a test. */
  address: string;
  /** What the phone's clock shows, in ms, if the request says so. `sentDates.ts` corrects a fast clock with it. */
  phoneTime?: number;
}

/** Refuses a repeat with other content. `stored` is the response to the first try, and `words` is how that began. */
export const refuseRepeat = (stored: unknown, words?: string) =>
  refuseForGood('已经提交成功，后来的修改没有包括在内', { stored, words });

interface Versioned {
  version: string;
}

export const digest = (...values: unknown[]): string =>
  createHash('sha256').update(JSON.stringify(values)).digest('base64url');

/** Adds a text that differs whenever a field does. A save sends it back, and `refuseOutdated` compares it. */
export const versioned = <Shown extends object>(shown: Shown): Shown & Versioned => ({
  ...shown,
  version: digest(shown),
});

export class Call {
  /** The fields of the path, the query and the body, merged. The path takes precedence. */
  readonly sent: Json;
  /** The whole body, for requests that send a list. */
  readonly body: unknown;
  readonly store: RecordStore;
  readonly smsCodes: SmsCodes;
  readonly passwordFailures: LoginTries;
  readonly now: Date;
  /** The calling account, or undefined when the request has no valid token. */
  readonly caller: Account | undefined;
  /** The hash of the request's token, which tells two phones of one account apart. */
  readonly login: string;
  readonly address: string;
  readonly phoneTime: number | undefined;
  readonly replyHeaders: Record<string, string> = {};
  /** The accounts of which this request has ended a login. The service then closes the sockets of that login. */
  readonly signedOut = new Set<string>();
  private readonly to: string;

  constructor(sent: Sent, caller: Account | undefined, around: Surroundings) {
    this.sent = { ...record(sent.body), ...sent.query, ...sent.path };
    this.to = sent.to;
    this.body = sent.body;
    this.caller = caller;
    this.store = around.store;
    this.smsCodes = around.smsCodes;
    this.passwordFailures = around.passwordFailures;
    this.now = around.now;
    this.login = around.login;
    this.address = around.address;
    this.phoneTime = around.phoneTime;
  }

  text = (name: string) => text(this.sent[name]);
  number = (name: string) => number(this.sent[name]);
  flag = (name: string) => flag(this.sent[name]);
  // Records and lists may arrive as JSON text, and in a query they always do.
  record = (name: string) => record(nested(this.sent[name]));
  list = (name: string) => list(nested(this.sent[name]));
  file = (name: string) => (this.sent[name] instanceof Uint8Array ? this.sent[name] : undefined);
  has = (name: string) => this.sent[name] !== undefined && this.sent[name] !== null;

  /** The account that the token belongs to. A request without a valid token is refused. */
  get account(): Account {
    return this.caller ?? refuse('登录已过期，请重新登录', 28004);
  }

  /**
   * The id of the account that the request is about: the one in the member `name`, else the caller's. Another account
   * is refused, to staff too, unless the caller's role holds one of the `keys`.
   */
  owner(name = 'userOpenid', ...keys: PermissionKey[]): string {
    const named = this.text(name) || this.account.userOpenid;
    this.mustOwn(named, ...keys);
    return named;
  }

  /** The record whose id is in the member `name`. It must be the caller's, unless their role holds one of the `keys`. */
  owned<T extends Stored & { userOpenid: string }>(which: Kind<T>, name = 'id', ...keys: PermissionKey[]): T {
    const found = this.records(which).get(this.number(name)) ?? refuse('记录不存在', 404);
    this.mustOwn(found.userOpenid, ...keys);
    return found;
  }

  /** Refuses a caller who neither is this account nor holds one of the `keys`. */
  mustOwn(userOpenid: string, ...keys: PermissionKey[]): void {
    if (userOpenid !== this.account.userOpenid && !this.holds(...keys)) refuse('没有权限', 403);
  }

  /** The caller, whose role must hold one of the `keys`. Without a key, every member of staff is admitted. */
  staff(...keys: PermissionKey[]): Account {
    const isAdmitted = keys.length > 0 ? this.holds(...keys) : isStaff(this.account);
    return isAdmitted ? this.account : refuse('没有权限', 403);
  }

  /** Whether the caller's role holds one of the `keys`. */
  holds(...keys: PermissionKey[]): boolean {
    return keys.some((key) => holdsKey(this.account, key));
  }

  /** What a submission and its retry have in common: the `sessionId` or, without one, everything that was sent. */
  get submission(): string {
    return this.text('sessionId') || digest(this.to, this.sent, this.body);
  }

  /**
   * Makes a submission idempotent: `work` runs once, and a repeat gets the stored response. A repeat with other
   * `answers` (by default the whole body) stores nothing. It is refused for good, and the refusal carries the first
   * submission's response as `stored`, so that the app can show what the service holds.
   */
  once<Answer>(work: () => Answer, answers: unknown = this.body): Answer {
    const which = { userOpenid: this.account.userOpenid, sessionId: this.submission };
    const given = digest(answers);
    const known = this.records(submissions).find(which);
    if (known && known.given !== given) refuseRepeat(known.answer);
    if (known) return known.answer as Answer;
    endOldest(this.store, this.now);
    if (hasEnded(this.store, which)) refuseForGood('早已提交成功，请在记录中查看', { stored: null });
    const answer = work();
    this.records(submissions).add({ ...which, given, answer, at: this.now.getTime() });
    return answer;
  }

  /**
   * Refuses a save or a deletion that is based on an outdated copy of a record. `current` is the record as the app reads
   * it, made by `versioned`. The refusal carries it, so that the app can repeat its save on the newest version.
   */
  refuseOutdated(current: Versioned): void {
    if (this.has('version') && this.text('version') !== current.version)
      refuse('内容已在别处修改，请确认后再操作', 409, { current });
  }

  /** How many records the request wants at once: a whole number, whatever was sent. */
  pageSize = (usual = 10, name = 'size') => wholeNumber(this.number(name) || usual, largestPage);

  /** Returns the page of the records that the request's `page` and `size` ask for. */
  page = <T>(records: T[], size = this.pageSize()): PageResult<T> =>
    this.pageFrom((count, skipped) => records.slice(skipped, skipped + count), records.length, size);

  /** Like `page`, for all records with these values. It reads only those of the page, however many there are. */
  pageOf = <T extends Stored>(
    records: Pick<Records<T>, 'newest' | 'count'>,
    match: Match<T>,
  ): PageResult<T> =>
    this.pageFrom((count, skipped) => records.newest(match, count, skipped), records.count(match));

  /** Like `page`, for a list of `total` records. `read` returns `count` of them, after those that are `skipped`. */
  pageFrom<T>(
    read: (count: number, skipped: number) => T[],
    total: number,
    size = this.pageSize(),
  ): PageResult<T> {
    const current = wholeNumber(this.number('page'), largestPageNumber);
    const skipped = (current - 1) * size;
    const records = skipped < total ? read(size, skipped) : [];
    return { records, total, size, current, pages: Math.ceil(total / size) };
  }

  records<T extends Stored>(which: Kind<T>): Records<T> {
    return this.store.of(which);
  }
}
