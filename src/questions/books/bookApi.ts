// The requests about the error book and the collection. Each bank has books of its own, with different requests.
import { finite, number } from '@/api/read';
import { lacksLogin } from '@/api/refusal';
import { isOwner } from '@/api/user';
import { letterAnswers } from '../answers/answerForms';
import { practiceRequest } from '../bank/practiceApi';
import type { BankQuestion } from '../bank/question';
import { bankSubjects, type BankSubject, type QuestionBank } from '../bank/subjects';
import { studiedPeriods } from '../bank/timing';
import type { BankStatistics } from './bookQuestionKit';

export type BookKind = 'errorbook' | 'quecollect';

const books = {
  legacy: { errorbook: 'userError', quecollect: 'userCollect' },
  new: { errorbook: 'userPracticeError', quecollect: 'userPracticeCollect' },
};

/** Makes a request only while its account is still signed in. */
export async function bookRequest(
  method: 'get' | 'post' | 'delete',
  path: string,
  data: object,
  ownerId: string,
): Promise<unknown> {
  if (!isOwner(ownerId)) throw new Error('登录账号已变化，请返回重新进入');
  return practiceRequest(method, path, data);
}

export const bookPath = (bank: QuestionBank, kind: BookKind): string => `/api/exam/${books[bank][kind]}`;

export const bookListPath = (bank: QuestionBank, kind: BookKind, batch: number): string =>
  `${bookPath(bank, kind)}/getIdsByItems/${batch}/10`;

export const subjectIn = (bank: QuestionBank, subject: string): BankSubject =>
  bankSubjects[bank === 'legacy' ? '经综数学' : subject === '数学' ? '管综数学' : '管综逻辑'];

export const bookQuestionPath = (bank: QuestionBank, subject: string, id: number | string): string =>
  `${subjectIn(bank, subject).path}/getById/${encodeURIComponent(id)}`;

/** Builds the filter that all requests for a book's list contain. */
export const bookFilter = (
  { bank, subject, courseType }: BankSubject,
  chapter: string,
  userOpenid: string,
) => ({
  userOpenid,
  ...(bank === 'legacy' && { courseType }),
  subject,
  chapter: chapter === '全部' ? '' : chapter,
});

type Answered = BankQuestion & Partial<BankStatistics> & { isUserInput?: 0 | 1; attempt?: string };

export const isAnsweredRight = (question: BankQuestion): boolean => letterAnswers.isRight(question) === true;

/**
 * Reports an answer to the bank, which stores the new totals. Without an `attempt`, a repeated report is counted
 * twice.
 */
export function recordBookBankAnswer(
  bank: QuestionBank,
  question: Answered,
  ownerId: string,
): Promise<unknown> {
  const isRight = isAnsweredRight(question);
  const before = Math.max(0, number(question.answerNum));
  const answerNum = before + 1;
  const rightNum = Math.max(0, number(question.rightNum)) + Number(isRight);
  const seconds = (finite(question.averageTime) ?? 0) * before + Math.floor(question.elapsedMs / 1000);
  const statistics = {
    id: question.id,
    accuracy: rightNum / answerNum,
    averageTime: seconds / answerNum,
    answerNum,
    ...(isRight && { rightNum }),
    sessionId: question.attempt,
    studied: studiedPeriods([question]),
  };
  const call = bank === 'new' ? 'updateById' : isRight ? 'updateAccOfRightQue' : 'updateAccOfErrorQue';
  return bookRequest('post', `${subjectIn(bank, question.subject).path}/${call}`, statistics, ownerId);
}

/** The fields that new and corrected entries of the error book have in common. */
export const entryMarks = ({
  courseType,
  subject,
  chapter,
  section,
  examPoints,
  userAnswer,
}: BankQuestion) => ({
  courseType,
  subject,
  chapterMark: chapter,
  sectionMark: section,
  examPoints,
  myAnswer: userAnswer,
});

/**
 * Returns a query with an id, so that the service counts a repeated report only once. The body is a list and can't
 * hold the id.
 */
export function reportedOnce([first, ...others]: Answered[]): string {
  return first?.attempt ? `?sessionId=${encodeURIComponent(`${first.attempt}+${others.length}`)}` : '';
}

/** Adds wrong answers to the bank's error book. */
export function addErrorEntries(bank: QuestionBank, wrong: Answered[], userOpenid: string): Promise<unknown> {
  const entries = wrong.map((question) => ({
    userOpenid,
    queId: question.id,
    ...entryMarks(question),
    isUserInput: bank === 'new' ? (question.isUserInput ?? 0) : 0,
  }));
  const path = `${bookPath(bank, 'errorbook')}/answerAddBatch${reportedOnce(wrong)}`;
  return bookRequest('post', path, entries, userOpenid);
}

/**
 * Waits for all requests about some answers, and rejects with the text `unconfirmed` unless each was confirmed. If all
 * of them were refused because nobody is signed in, nothing was stored, and it rejects with that refusal.
 */
export async function allRecorded(writes: Promise<unknown>[], unconfirmed: string): Promise<void> {
  const outcomes = await Promise.allSettled(writes);
  const failures = outcomes.flatMap((outcome): unknown[] =>
    outcome.status === 'rejected' ? [outcome.reason] : [],
  );
  if (failures.length === 0) return;
  const turnedAway = failures.filter(lacksLogin);
  throw (turnedAway.length === writes.length && turnedAway[0]) || new Error(unconfirmed);
}

export const recordBookAnswer = (bank: QuestionBank, question: Answered, ownerId: string): Promise<void> =>
  allRecorded(
    [
      recordBookBankAnswer(bank, question, ownerId),
      ...(isAnsweredRight(question) ? [] : [addErrorEntries(bank, [question], ownerId)]),
    ],
    '作答记录同步未确认，请稍后检查列表',
  );

/** Resolves with a truthy value once the question was removed from the book. */
export function removeBookQuestion(
  bank: QuestionBank,
  kind: BookKind,
  { id, subject }: Pick<BankQuestion, 'id' | 'subject'>,
  userOpenid: string,
): Promise<unknown> {
  const path = `${bookPath(bank, kind)}/removeByQueId`;
  return bank === 'new'
    ? bookRequest('get', path, { userOpenid, subject, queId: id }, userOpenid)
    : bookRequest('delete', `${path}/${[userOpenid, id].map(encodeURIComponent).join('/')}`, {}, userOpenid);
}
