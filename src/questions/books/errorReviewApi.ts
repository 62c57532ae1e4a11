// Calls of the error book that go by its entries, among which are the student's own questions.
import { record } from '@/api/read';
import {
  allRecorded,
  bookPath,
  bookQuestionPath,
  bookRequest,
  recordBookBankAnswer,
  removeBookQuestion,
  reportedOnce,
} from './bookApi';
import type { BookQuestion } from './bookQuestionKit';
import { errorCorrection, errorReviewBank } from './errorReviewKit';
import { ownQuestionPath } from './ownQuestion';

interface Course {
  courseType: string;
}

/** `queReqDto` is the filter of the list. */
type Filtered = Course & { queReqDto?: unknown };

const pathOf = (course: Course) => bookPath(errorReviewBank(course), 'errorbook');

const entriesOf = (call: string, info: Filtered, userOpenid: string) =>
  bookRequest('post', `${pathOf(info)}/${call}`, { ...record(info.queReqDto), userOpenid }, userOpenid);

export const errorReviewList = (info: Filtered, batch: number, ownerId: string): Promise<unknown> =>
  entriesOf(`getQueIdsByItems/${batch}/5`, info, ownerId);

export const allErrorEntries = (info: Filtered, ownerId: string): Promise<unknown> =>
  entriesOf('getAllQueIdsByItems', info, ownerId);

export const errorQuestionPath = (
  info: Course & { subject: string },
  { id, isUserInput }: BookQuestion,
): string => (isUserInput ? ownQuestionPath(id) : bookQuestionPath(errorReviewBank(info), info.subject, id));

/** Gives something truthy when the question has left the book. */
export function removeErrorQuestion(
  course: Course,
  question: Pick<BookQuestion, 'id' | 'subject' | 'errorId' | 'isUserInput'>,
  userOpenid: string,
): Promise<unknown> {
  const { id, subject, errorId, isUserInput } = question;
  if (errorReviewBank(course) === 'new') {
    const named = { userOpenid, subject, queId: id, isUserInput };
    return bookRequest('get', `${pathOf(course)}/removeByQueIdOrUserInputId`, named, userOpenid);
  }
  return isUserInput
    ? bookRequest('delete', `${pathOf(course)}/removeById/${encodeURIComponent(errorId)}`, {}, userOpenid)
    : removeBookQuestion('legacy', 'errorbook', question, userOpenid);
}

export function syncErrorAnswers(course: Course, answered: BookQuestion[], ownerId: string): Promise<void> {
  const ofBank = answered.filter(({ isUserInput }) => !isUserInput);
  const corrections = answered.map((question) => errorCorrection(question, ownerId));
  return allRecorded(
    [
      ...ofBank.map((question) => recordBookBankAnswer(errorReviewBank(course), question, ownerId)),
      bookRequest(
        'post',
        `${pathOf(course)}/updateErrorQueList${reportedOnce(answered)}`,
        corrections,
        ownerId,
      ),
    ],
    '部分作答记录同步未确认，请稍后检查错题列表',
  );
}
