// The requests of the wish wall.
import { isRecord, listOf, number, record, shape, text } from '@/api/read';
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

/** The service stores the same wish of one account once, so a retry is safe. */
export async function addWish(content: string) {
  const owner = currentOwner();
  const path = '/api/sysUgc/interactiveArea/add';
  return readAnswer(
    await service(systemUrl).post(path, { userOpenid: owner, content }, { owner, accepts: isRecord }),
  );
}
