// While a student sits a mock exam, the service tells her no solution of its questions. They come from the banks, where
// she could otherwise look each of them up.
import { refuse, type Call } from '../../call';
import { kind, type Stored } from '../../records';
import { paperOf, type Paper } from '../../catalogue/exams/papers';
import { paperRecords } from './paperRecords';

interface Sitting extends Stored {
  userOpenid: string;
  paperId: number;
  /** When her time for the exam has run out, in ms. It runs from when she first saw the questions. */
  until: number;
}

/** A hand-in may arrive that much later, in ms, for example after a tunnel. */
const grace = 15 * 60_000;

const sittings = kind<Sitting>('examSitting', undefined, ['userOpenid']);

const sittingOf = (call: Call, paperId: number) =>
  call.records(sittings).find({ userOpenid: call.account.userOpenid, paperId });

export function beginSitting(call: Call, { id: paperId, totalTime }: Paper): void {
  if (sittingOf(call, paperId)) return;
  const until = call.now.getTime() + totalTime * 60_000 + grace;
  call.records(sittings).add({ userOpenid: call.account.userOpenid, paperId, until });
}

/** Whether the solutions were open to the student before she handed the exam in. */
export const isLate = (call: Call, { id }: Paper): boolean =>
  (sittingOf(call, id)?.until ?? Infinity) < call.now.getTime();

/** The ids of the questions in the exams that the caller is sitting. */
export function questionsInExam(call: Call): Set<number> {
  const { userOpenid } = call.account;
  const withheld = new Set<number>();
  for (const { paperId, until } of call.records(sittings).where({ userOpenid })) {
    if (until < call.now.getTime() || call.records(paperRecords).find({ userOpenid, paperId })) continue;
    for (const { id } of paperOf(paperId)?.questions ?? []) withheld.add(id);
  }
  return withheld;
}

/**
 * Call this before anything that tells the solution of a question, or judges an answer to it, because five tries tell as
 * much. The refusal is not final: the app may ask again after the hand-in.
 */
export function refuseDuringExam(call: Call, questions: { id: number }[]): void {
  const withheld = questionsInExam(call);
  if (questions.some(({ id }) => withheld.has(id))) refuse('这里有你正在考的模考题目，交卷后再来吧');
}
