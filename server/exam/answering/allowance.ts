// How much an account may ask: counted uses of the AI, or a membership, which also opens the tutors. The requests are
// handled in allowanceCalls.ts.
import { COUNTED, isVip, MEMBERSHIP, NO_USES_LEFT, type Allowance } from '@/features/chat/allowance';
import { DateAddDay, formatTime2 } from '@/utils/dateUtils';
import { refuse, type Call } from '../../call';
import { kind } from '../../records';
import { sampleAllowances } from '../../samples/chat/memberships';

export interface StoredAllowance extends Allowance {
  /** The day in China for which `num` holds. */
  day?: string;
  /** When the record last changed, in ms. The daily refill is no change. */
  changedAt: number;
  /** The orders whose days are part of the period from `startTimer` to `endTimer`. */
  orderIds?: number[];
}

const FREE_USES = 3;

export const allowances = kind<StoredAllowance>('allowance', sampleAllowances, ['userOpenid']);

/** Each day brings three uses; those that were left over are not carried on. */
export function forToday(call: Call, allowance: StoredAllowance): StoredAllowance {
  const day = formatTime2(call.now);
  return allowance.day === day ? allowance : { ...allowance, day, num: FREE_USES };
}

/** The account's record for today. It is created on first use, so `userOpenid` must name an existing account. */
export function allowanceOf(call: Call, userOpenid: string): StoredAllowance {
  const records = call.records(allowances);
  const unused = { type: COUNTED, num: FREE_USES, startTimer: 0, endTimer: 0, handleOpenid: '' };
  const known =
    records.find({ userOpenid }) ?? records.add({ ...unused, userOpenid, changedAt: call.now.getTime() });
  return forToday(call, known);
}

export function changeAllowance(
  call: Call,
  before: StoredAllowance,
  change: Partial<StoredAllowance>,
): StoredAllowance {
  const after = { ...before, ...change, changedAt: call.now.getTime() };
  call.records(allowances).change(after.id, after);
  return after;
}

export const isMember = (call: Call, userOpenid: string): boolean =>
  isVip(allowanceOf(call, userOpenid), call.now.getTime());

/** Takes one use for a question that is about to be stored, unless the caller is a member. */
export function countQuestion(call: Call): void {
  const allowance = allowanceOf(call, call.account.userOpenid);
  if (isVip(allowance, call.now.getTime())) return;
  if (allowance.num <= 0) refuse('今天的AI对话次数已用完', NO_USES_LEFT);
  changeAllowance(call, allowance, { num: allowance.num - 1 });
}

interface Grant {
  userOpenid: string;
  days: number;
  handleOpenid: string;
  /** The order that has paid for the days. A grant by staff has none. */
  orderId?: number;
}

const shifted = (time: number, days: number) => DateAddDay(new Date(time), days).getTime();

/** Extends a running membership, or starts a new one now. */
export function addMemberDays(
  call: Call,
  { userOpenid, days, handleOpenid, orderId }: Grant,
): StoredAllowance {
  const allowance = allowanceOf(call, userOpenid);
  const now = call.now.getTime();
  const period = isVip(allowance, now) ? allowance : { startTimer: now, endTimer: now, orderIds: [] };
  return changeAllowance(call, allowance, {
    type: MEMBERSHIP,
    handleOpenid,
    startTimer: period.startTimer,
    endTimer: shifted(period.endTimer, days),
    orderIds: (period.orderIds ?? []).concat(orderId ?? []),
  });
}

/** Undoes an order's grant. If its period has ended or was closed since, a later period keeps all of its days. */
export function removeMemberDays(
  call: Call,
  { userOpenid, days, handleOpenid, orderId }: Required<Grant>,
): void {
  const allowance = allowanceOf(call, userOpenid);
  if (!allowance.orderIds?.includes(orderId)) return;
  changeAllowance(call, allowance, { handleOpenid, endTimer: shifted(allowance.endTimer, -days) });
}
