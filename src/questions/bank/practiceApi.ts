// Calls of the answering screens to the exam service, each judged in one place.
import { record } from '@/api/read';
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';
import { currentOwner, isOwner } from '@/api/user';
import type { PracticeSubmission } from './practiceKit';
import type { BankQuestion } from './question';
import type { QuestionBank } from './subjects';

const exam = service(examUrl);

/** Gives the reply's `data`, whatever it is but false. */
export const practiceRequest = (
  method: 'get' | 'post' | 'put' | 'delete',
  path: string,
  data: object = {},
): Promise<unknown> =>
  exam[method](path, data, { owner: currentOwner(), accepts: (given) => given !== false });

/** Hands a practice in, but only for its owner. */
export async function submitPractice(
  submission: PracticeSubmission,
  ownerId: string,
): Promise<Record<string, unknown>> {
  if (!isOwner(ownerId)) throw new Error('登录账号已变化，请重新进入练习');
  return record(await practiceRequest('post', '/api/exam/practice/submit', submission));
}

/**
 * Puts a question into the student's collection, or takes out one that is there. Each bank has a collection of its own.
 */
export async function changeCollected(
  bank: QuestionBank,
  question: BankQuestion,
  userOpenid: string,
  unconfirmed = '',
): Promise<void> {
  const { id, subject, courseType, chapter, section, examPoints, userCollectQue } = question;
  const collected = {
    userOpenid,
    queId: id,
    subject,
    courseType,
    chapterMark: chapter,
    sectionMark: section,
    examPoints,
  };
  const collection = bank === 'legacy' ? '/api/exam/userCollect' : '/api/exam/userPracticeCollect';
  const path = [userOpenid, id].map(encodeURIComponent).join('/');
  const changed = !userCollectQue
    ? practiceRequest('post', `${collection}/collectAdd`, collected)
    : bank === 'new'
      ? practiceRequest('get', `${collection}/removeByQueId`, collected)
      : practiceRequest('delete', `${collection}/removeByQueId/${path}`, collected);
  // The id of the entry, or true: without either, nothing has changed.
  if (!(await changed)) throw new Error(unconfirmed);
}
