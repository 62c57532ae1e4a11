// The requests of the wish wall.
import { attemptQuery, type Attempt } from '@/api/attempt';
import { isRecord, listOf, number, record, shape, text } from '@/api/read';
import { Refusal } from '@/api/refusal';
import { systemUrl } from '@/api/roots';
import { service } from '@/api/service';
import { currentOwner } from '@/api/user';
import { readStep } from '@/features/wishes/interviewSteps';
import { readWish } from '@/features/wishes/wish';

const openSystem = service(systemUrl, { login: false });

export const getContentList = async () =>
  listOf(readWish)(await openSystem.get('/api/noToken/interactiveArea/getListByDesc'));

export async function fetchSteps() {
  const { context } = record(await openSystem.get('/api/noToken/config/getById/14'));
  return listOf(readStep)(record(context).stepList);
}

const readAnswer = shape({
  /** "high" and "medium" mean that the screening has refused the wish. */
  riskLevel: text,
  /** How many people have made a wish. */
  sendNum: number,
});

/** Resolves with the stored wish and the number of people who have made one. */
export async function addWish(wish: { content: string } & Attempt) {
  const content = wish.content.trim();
  const owner = currentOwner();
  const path = `/api/sysUgc/interactiveArea/add?${attemptQuery(wish)}`;
  const { riskLevel, sendNum } = readAnswer(
    await service(systemUrl).post(path, { userOpenid: owner, content }, { owner, accepts: isRecord }),
  );
  if (['high', 'medium'].includes(riskLevel)) throw new Refusal('存在敏感内容，请重新输入', { code: 400 });
  return { content, sendNum };
}
