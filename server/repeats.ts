// How long the service keeps what it needs to answer a repeated request: the response, or what was sent.
//
// A phone repeats a request by itself while its login lasts, which is 30 days. Its drafts have no end, though, so whoever
// signs in again after months can still repeat one by hand. So the id of each attempt stays for good. It is all that a
// late repeat needs to be refused, in place of being stored, counted or charged a second time.
import { kind, type Kind, type RecordStore, type Stored } from './records';

export interface Repeatable extends Stored {
  userOpenid: string;
  /** The id of the attempt. */
  sessionId: string;
  /** When it was stored, in ms. */
  at: number;
}

/** In ms. A phone may lie in a drawer for weeks. */
const timeToRepeat = 90 * 24 * 3600 * 1000;

interface Ended extends Stored {
  userOpenid: string;
  sessionId: string;
  /** The kind of the records in which the attempt was kept. */
  kept: string;
}

const endedAttempts = kind<Ended>('endedAttempt', undefined, ['sessionId']);

export const hasEnded = (store: RecordStore, attempt: Omit<Ended, 'id'>): boolean =>
  store.of(endedAttempts).find(attempt) !== undefined;

/**
 * Ends the oldest attempts whose time is over. Call it with each new one. It ends a few at a time, so that nobody waits
 * for it, and more than are added, so that it catches up.
 */
export function endOldest<T extends Repeatable>(store: RecordStore, which: Kind<T>, now: Date): void {
  const records = store.of(which);
  for (const { id, userOpenid, sessionId, at } of records.oldest(3)) {
    if (at + timeToRepeat > now.getTime()) return;
    store.of(endedAttempts).add({ userOpenid, sessionId, kept: which.name });
    records.remove(id);
  }
}
