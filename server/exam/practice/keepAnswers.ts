// Stores what a student has answered in a practice, an exam or a review.
import { sum } from '@/utils/lists';
import type { Call, Handler } from '../../call';
import { cappedSeconds, refuseRepeats } from '../../limits';
import { timeText } from '../../time';
import type { Question } from '../banks/banks';
import { errorEntries, fileVerdict, type ErrorEntry } from '../books/errorBook';
import { answerOf, type Given } from './marking';
import { countAnswer } from '../banks/questionStatistics';
import { addExerciseTime } from '../study/lessonTime';
import { studyRecords } from '../study/studyData';

/**
 * Judges and stores the caller's answers, adds the wrong ones to the error book, and counts each in its question's
 * statistics. The answers of a chapter `practice` also count in the chapter tree. Set `isToldAgain` when the app will
 * report the wrong answers again in a request of its own. Returns the seconds that count as study time.
 */
export function keepAnswers(
  call: Call,
  given: Given[],
  practice?: number,
  { isToldAgain }: Pick<ErrorEntry, 'isToldAgain'> = {},
): number {
  refuseRepeats(given.map(({ question }) => question.id));
  const { userOpenid } = call.account;
  const time = timeText(call.now);
  // The error book is opened first, because its samples are derived from the answers that are already stored.
  const book = call.records(errorEntries);
  const { answers } = studyRecords(call);
  const reported = sum(given.map(({ seconds }) => cappedSeconds(seconds)));
  const counted = addExerciseTime(call, userOpenid, reported);
  const secondsOf = ({ seconds }: Given) => (cappedSeconds(seconds) * counted) / reported;
  const kept = given.map((one) =>
    answers.add(answerOf({ ...one, seconds: secondsOf(one) }, userOpenid, time, practice)),
  );
  for (const answer of kept) {
    fileVerdict(book, { ...answer, time, isToldAgain });
    if (answer.right !== undefined) countAnswer(call, answer.queId, answer.right, answer.seconds);
  }
  return counted;
}

/**
 * Stores and counts an answer that the app has judged. The chosen letter is unknown here; the app updates the error
 * book in a separate request.
 */
export function keepVerdict(call: Call, question: Question, right: boolean, seconds: number): void {
  // The error book is opened first, for the same reason as in `keepAnswers`.
  call.records(errorEntries);
  const { userOpenid } = call.account;
  const counted = addExerciseTime(call, userOpenid, seconds);
  const given = { question, letter: right ? question.rightAnswer : '', seconds: counted };
  const answer = answerOf(given, userOpenid, timeText(call.now));
  studyRecords(call).answers.add({ ...answer, right });
  countAnswer(call, question.id, right, answer.seconds);
}

/**
 * The handler of a report about answers. A report with a session id is counted once, however often it arrives. Without
 * one, the same answers again are new answers.
 */
export const countedOnce =
  (write: (call: Call) => true): Handler =>
  (call) =>
    call.has('sessionId') ? call.once(() => write(call)) : write(call);
