// The requests on the AI allowance: first those of the signed-in account, then those of the staff.
import type { Attempt } from '@/api/attempt';
import { readPage, type PageResult } from '@/api/pages';
import { flag, isRecord, shape, text, withRest } from '@/api/read';
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';
import { asOwner, currentOwner } from '@/api/user';
import { BY_PURCHASE, COUNTED, hasLapsed, planDays, planNames } from './allowance';
import { readAllowance, type Allowance } from './allowance';

const exam = service(examUrl);
const root = '/api/exam/aiAnswerQueAuth';

function getForOwner(operation: string) {
  const owner = currentOwner();
  return exam.get(`${root}/${operation}/${encodeURIComponent(owner)}`, {}, { owner });
}

export const fetchAllowance = async (): Promise<Allowance> => readAllowance(await getForOwner('getByOpenid'));

export const reportUse = () => getForOwner('minusOneByOpenid');

const updateUserAiQueAuth = (id: number) =>
  exam.post(`${root}/updateById`, { id, type: COUNTED }, { ...asOwner(), accepts: flag });

/** Reads the allowance and turns a membership that is over back into counted uses, without waiting for that. */
export async function fetchSettledAllowance(): Promise<Allowance> {
  const allowance = await fetchAllowance();
  if (hasLapsed(allowance))
    updateUserAiQueAuth(allowance.id).catch((failure: unknown) => console.info('会员状态未能更新', failure));
  return allowance;
}

async function addAuth(userOpenid: string, plan: string, handleOpenid: string, attempt: object = {}) {
  const grant = { userOpenid, days: planDays(plan), handleOpenid, ...attempt };
  return readAllowance(await exam.post(`${root}/addAuth`, grant, { ...asOwner(), accepts: isRecord }));
}

/** Confirms a purchase. The service has added the days with the payment, so this request may be repeated. */
export const grantMembership = (plan: string): Promise<Allowance> =>
  addAuth(currentOwner(), plan, BY_PURCHASE);

export const readGrant = shape({
  userOpenid: text,
  plan: (sent) => planNames.find((name) => name === sent) ?? planNames[0],
});
export type Grant = ReturnType<typeof readGrant>;

/** The service extends a running membership only if `version` names its period as it is now. */
export const grantAsStaff = ({ userOpenid, plan, ...attempt }: Grant & Attempt & { version: string }) =>
  addAuth(userOpenid, plan, currentOwner(), attempt);

export function closeMembership(allowance: Allowance) {
  const [owner, now] = [currentOwner(), Date.now()];
  const closed = { ...allowance, handleOpenid: owner, startTimer: now, endTimer: now };
  return exam.post(`${root}/updateById`, closed, { owner, accepts: flag });
}

/** Lists the records whose account id contains `userOpenid`. A grant and `closeMembership` send their version back. */
export const fetchAllowancePage = async (page: number, userOpenid: string): Promise<PageResult<Allowance>> =>
  readPage(await exam.post(`${root}/pageByItems/${page}/10`, { userOpenid }), withRest(readAllowance));
