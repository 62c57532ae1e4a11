// The one way in for what a student has answered, in a practice, an exam or a review.
import type { Call } from '../call';
import { timeText } from '../time';
import { errorEntries, fileVerdict } from './errorBook';
import { answerOf, type Given } from './marking';
import { countAnswer } from './questionStatistics';
import { studyRecords } from './studyData';

/**
 * Judges and stores the caller's answers, files the wrong ones in the error book, and counts each in its question's
 * statistics. Those of a `practice` also move the chapter tree.
 */
export function keepAnswers(call: Call, given: Given[], practice?: number): void {
  const { userOpenid } = call.account;
  const time = timeText(call.now);
  // A new book begins with the stored answers: it is opened before these are among them.
  const book = call.records(errorEntries);
  const { answers } = studyRecords(call);
  for (const one of given) {
    const answer = answers.add(answerOf(one, userOpenid, time, practice));
    fileVerdict(book, { ...answer, time });
    if (answer.right !== undefined) countAnswer(call, answer.queId, answer.right, answer.seconds);
  }
}
