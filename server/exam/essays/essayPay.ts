// What is due to a teacher, and the requests to be paid. A request marks its jobs as being settled, and no later move
// of a job clears that mark, so no job is paid twice.
import { flag, record } from '@/api/read';
import { ENGLISH, passed } from '@/features/essays/job';
import { claimFor, FROZEN_JOBS, payRefusal, payStates, priceOf, readPayRecord } from '@/features/essays/pay';
import { settlements, type Claim, type Payee, type PayRecord } from '@/features/essays/pay';
import type { Due, SettleWorkNums } from '@/features/essays/pay';
import { calls, refuse, type Call } from '../../call';
import { kind } from '../../records';
import { samplePayRequests } from '../../samples/essays/deskRecords';
import { timeText } from '../../time';
import { essayConfigs } from './essayConfig';
import { jobs, passTime, type Job } from './essayJobs';
import { endPendingTransfer } from './transferRequests';

export interface PayRequest extends PayRecord, Claim, Payee {
  userOpenid: string;
  remark: string;
}

const payRequests = kind<PayRequest>('essayPay', samplePayRequests, ['userOpenid']);

const WITHDRAWAL_RULE = 8;

/** Pay and ranking are shown only to the teacher whom they concern. */
export function ownTeacherId(call: Call, name = 'tchOpenid'): string {
  call.staff('jobPay');
  return call.owner(name);
}

interface DueJobs {
  simple: Job[];
  /** Newest first. */
  fine: Job[];
}

function dueJobs(call: Call, tchOpenid: string): DueJobs {
  const due = { ...passed, tchOpenid, isSettlement: settlements.open };
  const fine = call.records(jobs.fine).where(due);
  return {
    simple: call.records(jobs.simple).where(due),
    fine: fine.sort((a, b) => passTime(b) - passTime(a)),
  };
}

function countsOf({ simple, fine }: DueJobs): SettleWorkNums {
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
  const due = dueJobs(call, ownTeacherId(call));
  const frozen = { simple: [], fine: due.fine.slice(0, FROZEN_JOBS) };
  return { ...countsOf(due), frozen_price: priceOf(countsOf(frozen)) };
}

const areWithdrawalsLimited = (call: Call) =>
  flag(record(call.records(essayConfigs).get(WITHDRAWAL_RULE)?.content[0]).limitWithdrawal);

function beginSettlement(call: Call, { simple, fine }: DueJobs): void {
  const change = { isSettlement: settlements.underWay };
  for (const { id } of fine) call.records(jobs.fine).change(id, change);
  for (const { id } of simple) {
    call.records(jobs.simple).change(id, change);
    endPendingTransfer(call, id);
  }
}

function requestPay(call: Call, isLimited: boolean): number {
  const userOpenid = ownTeacherId(call, 'userOpenid');
  if (!isLimited && areWithdrawalsLimited(call)) refuse('提现规则已更新，请重新提交', 409);

  const due = dueJobs(call, userOpenid);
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
