// Records that are made by filling in a form. The app gives each attempt an id (`sessionId`), and a retry after a lost
// response has the same one. The retry changes the record that the attempt has made, in place of adding a second one.
import { laidOver } from '@/api/laidOver';
import { refuseRepeat, type Call } from './call';
import { kind, type Kind, type Stored } from './records';

interface Attempt extends Stored {
  userOpenid: string;
  sessionId: string;
  kind: string;
  madeId: number;
  /** The fields as the attempt has last sent them. */
  sent: object;
}

const attempts = kind<Attempt>('attempt', undefined, ['sessionId']);

/**
 * Returns the record that `add` makes of the `sent` fields. A retry changes in it only what differs from the earlier try,
 * and is refused if that has been changed elsewhere too. Without an id, every request adds a record.
 */
export function addOnce<T extends Stored>(
  call: Call,
  which: Kind<T>,
  sent: Partial<T>,
  add: () => T,
  sessionId = call.text('sessionId'),
): T {
  const records = call.records(which);
  if (!sessionId) return add();
  const attempt = { userOpenid: call.account.userOpenid, sessionId, kind: which.name };
  const earlier = call.records(attempts).find(attempt);
  const before = earlier && records.get(earlier.madeId);
  const stored = (before && records.change(before.id, changed(before, sent, earlier.sent))) ?? add();
  call.records(attempts).put(attempt, { ...attempt, madeId: stored.id, sent });
  return stored;
}

function changed<T extends Stored>(stored: T, sent: Partial<T>, sentBefore: object): T {
  const { merged, collided } = laidOver(stored, { ...stored, ...sent }, [{ ...stored, ...sentBefore }]);
  return Object.keys(collided).length > 0 ? refuseRepeat(stored.id) : merged;
}
