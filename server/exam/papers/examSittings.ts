// While a student sits a mock exam, the service tells her no solution of its questions. They come from the banks, where
// she could otherwise look each of them up.
import { refuse, type Call } from '../../call';
import { kind, type Stored } from '../../records';
import { paperOf, type Paper } from '../../catalogue/exams/papers';
import { paperRecords } from './paperRecords';

interface Sitting extends Stored {
  userOpenid: string;
  paperId: number;
  /** When her time for the exam has run out, in ms. */
  until: number;
}

const sittings = kind<Sitting>('examSitting', undefined, ['userOpenid']);

/** The time begins anew whenever the paper is opened, because another phone starts a clock of its own. */
export function beginSitting(call: Call, { id: paperId, totalTime, ends }: Paper): void {
  if (ends <= call.now) return;
  const sitting = { userOpenid: call.account.userOpenid, paperId };
  const until = call.now.getTime() + totalTime * 60_000;
  call.records(sittings).put(sitting, { ...sitting, until });
}

/** The ids of the questions in the exams that the caller has begun and not handed in. */
export function questionsInExam(call: Call): Set<number> {
  const { userOpenid } = call.account;
  const isOpen = ({ paperId, until }: Sitting) =>
    until > call.now.getTime() && !call.records(paperRecords).find({ userOpenid, paperId });
  const papers = call.records(sittings).where({ userOpenid }).filter(isOpen);
  return new Set(papers.flatMap(({ paperId }) => paperOf(paperId)?.questions.map(({ id }) => id) ?? []));
}

/**
 * Call this before anything that tells the solution of a question. The refusal is not final: the app may ask again after
 * the hand-in.
 */
export function refuseDuringExam(call: Call, questions: { id: number }[]): void {
  const withheld = questionsInExam(call);
  if (questions.some(({ id }) => withheld.has(id))) refuse('这里有你正在考的模考题目，交卷后再来吧');
}
