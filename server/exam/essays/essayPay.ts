// What teachers have earned, and their requests to be paid. A teacher earns each essay once, with their first correction
// of it that passes. Whatever becomes of the job afterwards, the record of that stays, so it is paid once and not twice.
import { flag, record } from '@/api/read';
import { ENGLISH, isIn, passed, type JobType } from '@/features/essays/job';
import { claimFor, FROZEN_JOBS, payRefusal, payStates, priceOf, readPayRecord } from '@/features/essays/pay';
import { settlements, type Claim, type Payee, type PayRecord } from '@/features/essays/pay';
import type { Due, SettleWorkNums } from '@/features/essays/pay';
import { calls, refuse, type Call } from '../../call';
import { kind, type Stored } from '../../records';
import { samplePayRequests } from '../../samples/essays/deskRecords';
import { sampleEarnings } from '../../samples/essays/essays';
import { timeText } from '../../time';
import { essayConfigs } from './essayConfig';
import type { Job } from './essayJobs';
import { endPendingTransfer } from './transferRequests';

export interface Earning extends Stored {
  /** The teacher. */
  userOpenid: string;
  type: JobType;
  jobId: number;
  apprType: string;
  sysType: string;
  /** One of `settlements`. */
  isSettlement: number;
  /** In ms. */
  passedAt: number;
}

export interface PayRequest extends PayRecord, Claim, Payee {
  userOpenid: string;
  remark: string;
}

export const earnings = kind<Earning>('essayEarning', sampleEarnings, [['userOpenid', 'jobId']]);
const payRequests = kind<PayRequest>('essayPay', samplePayRequests, ['userOpenid']);

const WITHDRAWAL_RULE = 8;

/** Pay and ranking are shown only to the teacher whom they concern. */
export function ownTeacherId(call: Call, name = 'tchOpenid'): string {
  call.staff('jobPay');
  return call.owner(name);
}

/** The teacher's correction of the job has passed, or nobody can review it any more. */
export function earn(
  call: Call,
  type: JobType,
  { id: jobId, apprType, sysType }: Job,
  userOpenid: string,
): void {
  const essay = { userOpenid, type, jobId };
  if (!userOpenid || call.records(earnings).find(essay)) return;
  const passedAt = call.now.getTime();
  call.records(earnings).add({ ...essay, apprType, sysType, isSettlement: settlements.open, passedAt });
}

/** Whether the holder of a passed job has been paid for it. The next draft of a paid essay is open to everybody. */
export function settlementOf(call: Call, type: JobType, job: Job): number {
  const { id: jobId, tchOpenid: userOpenid } = job;
  const earned = isIn(job, passed) && call.records(earnings).find({ userOpenid, type, jobId });
  return earned ? earned.isSettlement : settlements.open;
}

interface DueEssays {
  simple: Earning[];
  /** Newest first. */
  fine: Earning[];
}

function dueTo(call: Call, userOpenid: string): DueEssays {
  const due = call.records(earnings).where({ userOpenid, isSettlement: settlements.open });
  const ofType = (wanted: JobType) => due.filter(({ type }) => type === wanted);
  return { simple: ofType('simple'), fine: ofType('fine').sort((a, b) => b.passedAt - a.passedAt) };
}

function countsOf({ simple, fine }: DueEssays): SettleWorkNums {
  const english = fine.filter(({ apprType }) => apprType === ENGLISH);
  const short = english.filter(({ sysType }) => sysType === '小作文');
  return {
    simple_chinese: simple.length,
    other_chinese: fine.length - english.length,
    english_two_big: english.length - short.length,
    english_two_small: short.length,
    english_two: english.length,
  };
}

function dueOf(call: Call): Due {
  const due = dueTo(call, ownTeacherId(call));
  const frozen = { simple: [], fine: due.fine.slice(0, FROZEN_JOBS) };
  return { ...countsOf(due), frozen_price: priceOf(countsOf(frozen)) };
}

const areWithdrawalsLimited = (call: Call) =>
  flag(record(call.records(essayConfigs).get(WITHDRAWAL_RULE)?.content[0]).limitWithdrawal);

function beginSettlement(call: Call, { simple, fine }: DueEssays): void {
  for (const { id } of [...simple, ...fine])
    call.records(earnings).change(id, { isSettlement: settlements.underWay });
  for (const { jobId } of simple) endPendingTransfer(call, jobId);
}

function requestPay(call: Call, isLimited: boolean): number {
  const userOpenid = ownTeacherId(call, 'userOpenid');
  if (!isLimited && areWithdrawalsLimited(call)) refuse('提现规则已更新，请重新提交', 409);

  const due = dueTo(call, userOpenid);
  const counts = countsOf(due);
  const payee = {
    alipayName: call.text('alipayName').trim(),
    alipayAccount: call.text('alipayAccount').trim(),
  };
  const isUnderReview = !!call.records(payRequests).find({ userOpenid, ifChecked: payStates.underReview });
  const refusal = payRefusal({ counts, isLimited, isUnderReview, ...payee });
  if (refusal) refuse(refusal, 409);
  if (Object.entries(claimFor(counts)).some(([name, value]) => call.number(name) !== value))
    refuse('可提现的作业有变动，请核对后重新提交', 409);

  const paid = { ...due, fine: due.fine.slice(isLimited ? FROZEN_JOBS : 0) };
  beginSettlement(call, paid);
  return call.records(payRequests).add({
    ...claimFor(countsOf(paid)),
    ...payee,
    userOpenid,
    nickName: call.account.nickName,
    remark: call.text('remark'),
    ifChecked: payStates.underReview,
    createTime: timeText(call.now),
  }).id;
}

export default calls({
  'GET /api/essay/correctLimit/getCheckedSettleWorkNums': dueOf,

  // The reader drops the payee's name and account, which no page shows.
  'GET /api/essay/correctPay/pageByUserOpenid/:page/:size': (call) => {
    const userOpenid = ownTeacherId(call, 'userOpenid');
    return call.page(call.records(payRequests).where({ userOpenid }).map(readPayRecord));
  },

  'POST /api/essay/correctPay/add': (call) => requestPay(call, false),
  'POST /api/essay/correctPay/addAndPayLimit': (call) => requestPay(call, true),
});
