// While a student sits a mock exam, the service tells her no solution of its questions. They come from the banks, where
// she could otherwise look each of them up.
import { refuse, type Call } from '../../call';
import { kind, type Stored } from '../../records';
import { paperOf, type Paper } from '../../catalogue/exams/papers';
import { paperRecords } from './paperRecords';

/** The student has seen the questions. Her own time for them does not end this, because a late hand-in is ranked too. */
interface Sitting extends Stored {
  userOpenid: string;
  paperId: number;
}

const sittings = kind<Sitting>('examSitting', undefined, ['userOpenid']);

export function beginSitting(call: Call, { id: paperId }: Paper): void {
  const sitting = { userOpenid: call.account.userOpenid, paperId };
  call.records(sittings).put(sitting, sitting);
}

/** The ids of the questions in the running exams that the caller has begun and not handed in. */
export function questionsInExam(call: Call): Set<number> {
  const { userOpenid } = call.account;
  const withheld = new Set<number>();
  for (const { paperId } of call.records(sittings).where({ userOpenid })) {
    const paper = paperOf(paperId);
    if (!paper || paper.ends <= call.now || call.records(paperRecords).find({ userOpenid, paperId }))
      continue;
    for (const { id } of paper.questions) withheld.add(id);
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
