// The responses to submissions, which the service stores to answer a repeated request (`call.once`).
//
// They take up much space, so they are deleted after a time. A phone repeats a request by itself while its login lasts,
// which is 30 days. Its drafts have no end, though, so whoever signs in again after months can still repeat one by hand. So
// the id of each submission stays for good. It is all that a late repeat needs to be refused, in place of being counted or
// charged a second time.
import { kind, type RecordStore, type Stored } from './records';

interface Ended extends Stored {
  userOpenid: string;
  /** The session's id or, without one, a hash of the request. */
  sessionId: string;
}

interface Submission extends Ended {
  /** A hash of the submitted answers. */
  given: string;
  answer: unknown;
  /** When it was stored, in ms. */
  at: number;
}

export const submissions = kind<Submission>('submission', undefined, ['sessionId']);
const endedSubmissions = kind<Ended>('endedSubmission', undefined, ['sessionId']);

/** In ms. A phone may lie in a drawer for weeks. */
const timeToRepeat = 90 * 24 * 3600 * 1000;

export const hasEnded = (store: RecordStore, submission: Omit<Ended, 'id'>): boolean =>
  store.of(endedSubmissions).find(submission) !== undefined;

/**
 * Deletes the oldest responses whose time is over. Call it with each new submission. It deletes a few at a time, so that
 * nobody waits for it, and more than are added, so that it catches up.
 */
export function endOldest(store: RecordStore, now: Date): void {
  const records = store.of(submissions);
  for (const { id, userOpenid, sessionId, at } of records.oldest(3)) {
    if (at + timeToRepeat > now.getTime()) return;
    store.of(endedSubmissions).add({ userOpenid, sessionId });
    records.remove(id);
  }
}
