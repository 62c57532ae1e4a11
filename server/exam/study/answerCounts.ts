// How many questions each student has answered on each day. A question counts at most three times on one day, so that nobody
// gets ahead in the rankings by handing in the same few questions again and again.
import { sum } from '@/utils/lists';
import type { Call } from '../../call';
import { kind, type Stored } from '../../records';
import { sampleAnswerCounts } from '../../samples/practice/studyDays';
import type { Answer } from '../practice/marking';

const countedTimes = 3;

/** The answers of one day in one bank. */
export interface AnswerCount extends Stored {
  userOpenid: string;
  day: string;
  bank: string;
  queNum: number;
  /** How many of them were judged, and how many of those were fully right. The others are free texts. */
  judged: number;
  right: number;
}

export const answerCounts = kind<AnswerCount>('answerCount', sampleAnswerCounts, [
  ['userOpenid', 'day', 'bank'],
  ['userOpenid', 'queNum'],
  ['day', 'userOpenid', 'queNum'],
  ['bank', 'userOpenid', 'queNum'],
]);

/** `timesBefore` is how often the student had already answered this question on that day. */
export function countOnItsDay(
  call: Call,
  { userOpenid, day, bank, right }: Omit<Answer, 'id'>,
  timesBefore: number,
): void {
  if (timesBefore >= countedTimes) return;
  const counts = call.records(answerCounts);
  const counted = { userOpenid, day, bank };
  const before = counts.find(counted) ?? { queNum: 0, judged: 0, right: 0 };
  counts.put(counted, {
    ...counted,
    queNum: before.queNum + 1,
    judged: before.judged + Number(right !== undefined),
    right: before.right + Number(right === true),
  });
}

/** How many questions the student has answered on a day or, without one, in all. */
export const answeredBy = (call: Call, userOpenid: string, day?: string): number =>
  sum(
    call
      .records(answerCounts)
      .tally({ userOpenid, day }, { by: 'userOpenid', sum: 'queNum' })
      .map((tally) => tally.sum),
  );
