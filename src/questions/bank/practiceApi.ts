// The requests that all answering screens share.
import { record } from '@/api/read';
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';
import { currentOwner, isOwner } from '@/api/user';
import type { PracticeSubmission } from './practiceKit';
import type { BankQuestion } from './question';
import type { QuestionBank } from './subjects';
import { studiedPeriods } from './timing';

const exam = service(examUrl);

/** Resolves with the response's `data`. The value `false` counts as a refusal. */
export const practiceRequest = (
  method: 'get' | 'post' | 'put' | 'delete',
  path: string,
  data: object = {},
): Promise<unknown> =>
  exam[method](path, data, { owner: currentOwner(), accepts: (given) => given !== false });

/** Hands in a practice, unless another account has signed in. */
export async function submitPractice(
  submission: PracticeSubmission,
  ownerId: string,
): Promise<Record<string, unknown>> {
  if (!isOwner(ownerId)) throw new Error('登录账号已变化，请重新进入练习');
  return record(await practiceRequest('post', '/api/exam/practice/submit', submission));
}

/**
 * Counts the time on questions that are not handed in, and resolves with false if that has failed. The service counts each
 * moment once, so a later hand-in may report the same time again.
 */
export async function addStudiedTime(
  questions: Parameters<typeof studiedPeriods>[0],
  owner: string,
): Promise<boolean> {
  const studied = studiedPeriods(questions);
  if (Object.keys(studied).length === 0) return true;
  try {
    const day = { userOpenid: owner, queNum: 0, learnTime: 0, studied };
    await exam.post('/api/exam/studyRecord/add', day, { owner });
    return true;
  } catch (failure) {
    console.info('学习时长未能记录', failure);
    return false;
  }
}

/**
 * Adds a question to the student's collection, or removes it if it is already there. Each bank has its own collection.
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
  // A successful response is the entry's id or `true`. Anything else means that nothing was changed.
  if (!(await changed)) throw new Error(unconfirmed);
}
