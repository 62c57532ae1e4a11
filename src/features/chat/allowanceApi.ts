// The requests on the AI allowance of the signed-in account.
import { flag } from '@/api/read';
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';
import { currentOwner } from '@/api/user';
import { COUNTED, hasLapsed, readAllowance, type Allowance } from './allowance';

const exam = service(examUrl);
const root = '/api/exam/aiAnswerQueAuth';

function getForOwner(operation: string) {
  const owner = currentOwner();
  return exam.get(`${root}/${operation}/${encodeURIComponent(owner)}`, {}, { owner });
}

export const fetchAllowance = async (): Promise<Allowance> => readAllowance(await getForOwner('getByOpenid'));

export const reportUse = () => getForOwner('minusOneByOpenid');

const updateUserAiQueAuth = (id: number) =>
  exam.post(`${root}/updateById`, { id, type: COUNTED }, { owner: currentOwner(), accepts: flag });

/** Reads the allowance and turns a membership that is over back into counted uses, without waiting for that. */
export async function fetchSettledAllowance(): Promise<Allowance> {
  const allowance = await fetchAllowance();
  if (hasLapsed(allowance))
    updateUserAiQueAuth(allowance.id).catch((failure: unknown) => console.info('会员状态未能更新', failure));
  return allowance;
}
