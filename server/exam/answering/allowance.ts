// How much an account may ask: counted uses of the AI, or a membership, which also opens the tutors. The requests are
// handled in allowanceCalls.ts.
import {
  BY_PURCHASE,
  COUNTED,
  isVip,
  MEMBERSHIP,
  NO_USES_LEFT,
  type Allowance,
} from '@/features/chat/allowance';
import { DateAddDay, formatTime2 } from '@/utils/dateUtils';
import { refuse, type Call } from '../../call';
import { kind } from '../../records';
import { sampleAllowances } from '../../samples/chat/memberships';

/** The days of a membership that an order has paid for, from one moment in ms to another. */
interface PaidDays {
  orderId: number;
  from: number;
  to: number;
}

export interface StoredAllowance extends Allowance {
  /** The day in China for which `num` holds. */
  day?: string;
  /** When the record last changed, in ms. The daily refill is no change. */
  changedAt: number;
  /** What orders have paid of the period from `startTimer` to `endTimer`. Staff have granted the rest. */
  paidDays?: PaidDays[];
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

/** Extends a running membership, or starts a new one now. */
export function addMemberDays(
  call: Call,
  { userOpenid, days, handleOpenid, orderId }: Grant,
): StoredAllowance {
  const allowance = allowanceOf(call, userOpenid);
  const now = call.now.getTime();
  const period = isVip(allowance, now) ? allowance : { startTimer: now, endTimer: now, paidDays: [] };
  const { startTimer, endTimer: from, paidDays = [] } = period;
  const to = DateAddDay(new Date(from), days).getTime();
  return changeAllowance(call, allowance, {
    type: MEMBERSHIP,
    handleOpenid,
    startTimer,
    endTimer: to,
    paidDays: orderId === undefined ? paidDays : [...paidDays, { orderId, from, to }],
  });
}

/** The days that an order has paid for. It has none in a later period than its own, which has ended or was closed. */
export const paidDaysOf = ({ paidDays = [] }: StoredAllowance, orderId: number): PaidDays | undefined =>
  paidDays.find((paid) => paid.orderId === orderId);

/** Takes off what is left of an order's own days. The days after them begin earlier, and remain as many as they were. */
export function removePaidDays(call: Call, userOpenid: string, orderId: number): void {
  const allowance = allowanceOf(call, userOpenid);
  const removed = paidDaysOf(allowance, orderId);
  if (!removed) return;
  const left = Math.max(0, removed.to - Math.max(removed.from, call.now.getTime()));
  const others = (allowance.paidDays ?? []).filter((paid) => paid !== removed);
  changeAllowance(call, allowance, {
    handleOpenid: BY_PURCHASE,
    endTimer: allowance.endTimer - left,
    paidDays: others.map(({ orderId, from, to }) =>
      from < removed.to ? { orderId, from, to } : { orderId, from: from - left, to: to - left },
    ),
  });
}
