// The requests of the error book that name its entries. These include own questions.
import { record, type Json } from '@/api/read';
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
import { errorCorrection, errorEntryKey, errorReviewBank } from './errorReviewKit';
import { ownQuestionPath } from './ownQuestion';

interface Course {
  courseType: string;
}

/** `queReqDto` is the filter of the list. */
type Filtered = Course & { queReqDto?: unknown };

const pathOf = (course: Course) => bookPath(errorReviewBank(course), 'errorbook');

const entriesOf = (call: string, info: Filtered, userOpenid: string) =>
  bookRequest('post', `${pathOf(info)}/${call}`, { ...record(info.queReqDto), userOpenid }, userOpenid);

/**
 * Returns the entries that were not shown yet, or the next five of them for a practice. They are chosen from the whole
 * filter, because a corrected entry leaves the filter and moves the later ones up.
 */
export async function nextErrorEntries(
  info: Filtered & { mode: 0 | 1; subject: string },
  shown: ReadonlySet<string>,
  ownerId: string,
): Promise<Json> {
  const reply = record(await entriesOf('getAllQueIdsByItems', info, ownerId));
  if (!Array.isArray(reply.queIdList)) return reply;
  const left = reply.queIdList.filter((entry) => !shown.has(errorEntryKey(entry, info)));
  return { ...reply, queIdList: info.mode === 0 ? left.slice(0, 5) : left };
}

export const errorQuestionPath = (
  info: Course & { subject: string },
  { id, isUserInput }: BookQuestion,
): string => (isUserInput ? ownQuestionPath(id) : bookQuestionPath(errorReviewBank(info), info.subject, id));

/** Resolves with a truthy value once the question was removed from the book. */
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
