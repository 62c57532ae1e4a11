// The ways in for what a student has answered, in a practice, an exam or a review.
import type { Call } from '../../call';
import { refuseRepeats } from '../../limits';
import { timeText } from '../../time';
import type { Question } from '../banks/banks';
import { errorEntries, fileVerdict, type ErrorEntry } from '../books/errorBook';
import { answerOf, type Given } from './marking';
import { countAnswer } from '../banks/questionStatistics';
import { studyRecords } from '../study/studyData';

/**
 * Judges and stores the caller's answers, files the wrong ones in the error book, and counts each in its question's
 * statistics. Those of a chapter `practice` also move the chapter tree. `isToldAgain`: the phone goes on to send the wrong
 * ones in a call of their own, unless it is killed first.
 */
export function keepAnswers(
  call: Call,
  given: Given[],
  practice?: number,
  { isToldAgain }: Pick<ErrorEntry, 'isToldAgain'> = {},
): void {
  refuseRepeats(given.map(({ question }) => question.id));
  const { userOpenid } = call.account;
  const time = timeText(call.now);
  // A new book begins with the stored answers: it is opened before these are among them.
  const book = call.records(errorEntries);
  const { answers } = studyRecords(call);
  for (const one of given) {
    const answer = answers.add(answerOf(one, userOpenid, time, practice));
    fileVerdict(book, { ...answer, time, isToldAgain });
    if (answer.right !== undefined) countAnswer(call, answer.queId, answer.right, answer.seconds);
  }
}

/**
 * Stores and counts an answer that the phone has judged. Its letter is not told here: what it means for the error book
 * comes in a call of its own.
 */
export function keepVerdict(call: Call, question: Question, right: boolean, seconds: number): void {
  // Opened first, as above.
  call.records(errorEntries);
  const given = { question, letter: right ? question.rightAnswer : '', seconds };
  const answer = answerOf(given, call.account.userOpenid, timeText(call.now));
  studyRecords(call).answers.add({ ...answer, right });
  countAnswer(call, question.id, right, answer.seconds);
}
