// Lets a tester see how the chats with an AI cope with a bad network. A question that contains "断线" breaks the
// connection once, and one that contains "很慢" is answered late.
import type { Call } from '../call';
import { kind, type Stored } from '../records';

/** The questions whose answer has been broken off once already. */
const brokenAnswers = kind<Stored & { userOpenid: string; key: string }>('brokenAnswer');

export const delayOf = (question: string) => (question.includes('很慢') ? 20_000 : undefined);

export const asksForBreak = (question: string): boolean => question.includes('断线');

/** Whether this answer breaks off. A retry has the same `key`, and is answered in full. */
export function breaksOffOnce(call: Call, question: string, key = question): boolean {
  const asked = { userOpenid: call.account.userOpenid, key };
  if (!asksForBreak(question) || call.records(brokenAnswers).find(asked)) return false;
  call.records(brokenAnswers).add(asked);
  return true;
}
