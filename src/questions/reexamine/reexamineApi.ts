// The requests that the pages of the interview round and the certificates share.
import { flag, number, record } from '@/api/read';
import { lacksLogin } from '@/api/refusal';
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';
import { aboutQuestion, givenAnswer, type Opened } from './handedIn';
import { createReexaminePractice, type ReexamineQuestion } from './question';

const exam = service(examUrl);

/** Resolves with the response's `data`. The value `false` counts as a refusal. */
export const reexamineWrite = (path: string, body: object, owner: string): Promise<unknown> =>
  exam.post(path, body, { owner, accepts: (data) => data !== false });

/**
 * Requests the next questions of a chapter. The service chooses them, so the same request returns other questions
 * later.
 */
export async function drawChapter(
  bank: 'pageApp' | 'pageAppKz',
  { asked: { subject, chapter, section, pageSize }, user: { userOpenid } }: Opened,
): Promise<ReexamineQuestion[]> {
  const path = `/api/exam/queSelectReexamination/${bank}/${number(pageSize)}`;
  const page = await exam.post(path, { subject, chapter, section, userOpenid }, { owner: userOpenid });
  return createReexaminePractice(record(page).records ?? []);
}

/** Fetches a question without an answer, or undefined if it was deleted. `type` is "error", "collect" or "look". */
export async function getQueById(
  asked: { queId: unknown; queType: unknown; type: unknown },
  owner: string,
): Promise<ReexamineQuestion | undefined> {
  const path = '/api/exam/queSelectReexamination/getQueById';
  const question = await exam.get(path, { ...asked, userOpenid: owner }, { owner });
  return createReexaminePractice(question ? [question] : [])[0];
}

export const saveBrushQueData = (body: object, owner: string) =>
  reexamineWrite('/api/exam/userFuShiChapRecord/saveBrushQueData', body, owner);

export const addBatchErrorQue = (entries: object[], owner: string) =>
  reexamineWrite('/api/exam/userFuShiPracticeError/answerAddBatch', entries, owner);

export const updateQueRates = (statistics: object, owner: string) =>
  reexamineWrite('/api/exam/userFuShiChapRecord/updateQueRateAndUserChapData', statistics, owner);

const collection = '/api/exam/userFuShiPracticeCollect';

async function collect(question: ReexamineQuestion, owner: string): Promise<string> {
  const entry = { ...aboutQuestion(question, owner), ...givenAnswer(question) };
  const accepts = (data: unknown) => [1, 2].includes(number(data));
  const outcome = await exam.post(`${collection}/collectAdd`, entry, { owner, accepts });
  return number(outcome) === 2 ? '您已收藏过该题' : '收藏成功';
}

async function release({ id, queType, subject }: ReexamineQuestion, owner: string): Promise<string> {
  const entry = { userOpenid: owner, queType, queId: id, subject };
  const accepts = (data: unknown) => flag(data) || number(data) > 0;
  await exam.get(`${collection}/removeByQueId`, entry, { owner, accepts });
  return '移除成功';
}

/**
 * Adds a question to the collection or removes it. Resolves with the text to show, and rejects with one after a
 * failure.
 */
export async function changeReexamineCollected(question: ReexamineQuestion, owner: string): Promise<string> {
  try {
    return await (question.userCollectQue ? release : collect)(question, owner);
  } catch (failure) {
    if (lacksLogin(failure)) throw failure;
    throw new Error(question.userCollectQue ? '移除失败，请重试' : '收藏失败，请重试', { cause: failure });
  }
}
