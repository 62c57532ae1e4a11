// Writes that add something, such as a record that is made by filling in a form. The app gives each attempt an id
// (`sessionId`), and a retry after a lost response has the same one.
//
// The retry may arrive hours later, when the record has been changed or deleted on another phone. So a retry that brings
// nothing new changes nothing, whatever has become of the record. One with other words may be meant as another record, and
// only its author knows. It is refused, and the app asks her. With `corrects`, it changes the record that the attempt has
// made.
import { isEqual, laidOver } from '@/api/laidOver';
import { text } from '@/api/read';
import { digest, refuse, Refusal, refuseRepeat, type Call } from './call';
import { kind, type Kind, type Stored } from './records';

export interface Attempt extends Stored {
  userOpenid: string;
  sessionId: string;
  /** What the attempt adds. An id counts only for its own kind. */
  kind: string;
  madeId: number;
  /** The fields as the attempt has last sent them. If they name another account, `userOpenid` must be one of them. */
  sent: object;
  /** When it was last stored, in ms. */
  at: number;
}

const attempts = kind<Attempt>('attempt', undefined, ['sessionId']);

interface Try extends Pick<Attempt, 'kind' | 'sessionId' | 'sent'> {
  /** Other words than those of the first try correct its record. By default, the request says whether they do. */
  corrects?: boolean;
}

const longestKept = 100;

/** An attempt is never deleted, so it keeps only the beginning of a long text, and a hash to compare the whole. */
const inShort = <Value>(sent: Value): Value =>
  JSON.parse(
    JSON.stringify(sent, (_, value: unknown) =>
      typeof value === 'string' && value.length > longestKept ? value.slice(0, 50) + digest(value) : value,
    ),
  ) as Value;

/** What the earlier try has sent. A long text is whole again if one of these records still has it. */
const sentBy = ({ sent }: Attempt, records: object[]): object =>
  Object.fromEntries(
    Object.entries(sent).map(([name, kept]: [string, unknown]) => {
      const whole = records.map((one) => Reflect.get(one, name) as unknown);
      return [name, whole.find((value) => isEqual(inShort(value ?? null), kept)) ?? kept];
    }),
  );

/** The first text that was sent, by which its author recognizes a record. */
const wordsOf = ({ sent }: Attempt) =>
  text(
    Object.values(sent)
      .flat()
      .find((value) => typeof value === 'string' && value !== ''),
  );

/** A correction that is refused leaves the record as it was. Its author may believe otherwise, so she is told. */
function correct<Result>(work: () => Result): Result {
  try {
    return work();
  } catch (failure) {
    if (!(failure instanceof Refusal) || failure.data) throw failure;
    return refuse(`上一条没有修改：${failure.message}`, failure.code);
  }
}

/**
 * Runs `make`, which stores what was `sent` and returns its id, or undefined when it has stored nothing. A retry that
 * brings nothing new gets the id of the first try instead. One that corrects it is told what that try has made and sent.
 */
export function attempt<Id extends number | undefined>(
  call: Call,
  { kind, sessionId, sent, corrects = call.flag('corrects') }: Try,
  make: (earlier?: Attempt) => Id,
): Id | number {
  const which = { userOpenid: call.account.userOpenid, sessionId, kind };
  const earlier = call.records(attempts).find(which);
  const kept = inShort(sent);
  if (earlier && isEqual(inShort(earlier.sent), kept)) return earlier.madeId;
  if (earlier && !corrects) refuseRepeat(earlier.madeId, wordsOf(earlier));
  const madeId = earlier ? correct(() => make(earlier)) : make();
  if (madeId !== undefined)
    call.records(attempts).put(which, { ...which, madeId, sent: kept, at: call.now.getTime() });
  return madeId;
}

/**
 * Adds the record that `add` makes of the `sent` fields, and returns its id. A correction changes in it only what differs
 * from the earlier try, and is refused if that has been changed elsewhere too. If the record was deleted, the new words
 * make another one. Without an id, every request adds a record.
 */
export function addOnce<T extends Stored>(
  call: Call,
  which: Kind<T>,
  sent: Partial<T>,
  add: () => T,
  { sessionId = call.text('sessionId'), corrects }: Partial<Try> = {},
): Stored {
  if (!sessionId) return add();
  const records = call.records(which);
  const id = attempt(call, { kind: which.name, sessionId, sent, corrects }, (earlier) => {
    const before = earlier && records.get(earlier.madeId);
    return ((before && records.change(before.id, corrected(before, sent, earlier))) ?? add()).id;
  });
  return { id };
}

/** What is `stored`, with what the `sent` fields correct in the `earlier` try. */
export function corrected<T extends object>(stored: T, sent: Partial<T>, earlier: Attempt): T {
  const { merged, collided } = laidOver(stored, { ...stored, ...sent }, [
    { ...stored, ...sentBy(earlier, [stored, sent]) },
  ]);
  return Object.keys(collided).length > 0 ? refuseRepeat(earlier.madeId) : merged;
}
