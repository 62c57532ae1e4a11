// The plans of the AI membership, and the accounts' allowances.
import { BY_PURCHASE, COUNTED, MEMBERSHIP } from '@/features/chat/allowance';
import type { Plan } from '@/features/chat/membership';
import { DateAddDay, formatTime2 } from '@/utils/dateUtils';
import type { StoredAllowance } from '../../exam/answering/allowance';
import { furtherStudents } from '../accounts';

export const monthPlan: Plan = { serviceType: '月卡', price: '30', originalprice: '45' };

export const samplePlans: Plan[] = [
  { serviceType: '周卡', price: '9.9', originalprice: '' },
  monthPlan,
  { serviceType: '年卡', price: '99.9', originalprice: '360' },
];

const administrator = 'qrv100003';

/** A row without `days` has never had a membership. `num` is what the account has left today. */
interface Row {
  daysAgo: number;
  days?: number;
  num?: number;
}

const furtherRows: Row[] = [
  { daysAgo: 11, days: 365 },
  { daysAgo: 10, days: 7 },
  { daysAgo: 9 },
  { daysAgo: 8, days: 7 },
  { daysAgo: 7, days: 30 },
  { daysAgo: 6 },
  { daysAgo: 4, days: 7 },
  { daysAgo: 3, days: 30 },
  { daysAgo: 2 },
  { daysAgo: 0.003, num: 0 },
  { daysAgo: 0.002, num: 1 },
  { daysAgo: 0.001, num: 2 },
];

/** The sample student has bought the month that is running; her order is among the sample orders. */
const rows = [
  { userOpenid: 'qrv100001', daysAgo: 12, days: 30, by: BY_PURCHASE },
  { userOpenid: 'qrv100005', daysAgo: 32, days: 30, by: administrator },
  ...furtherStudents.flatMap(({ userOpenid }, index) => {
    const row = furtherRows[index];
    return row ? { ...row, userOpenid, by: administrator } : [];
  }),
];

export const sampleAllowances = (now: Date): StoredAllowance[] =>
  rows.map(({ userOpenid, daysAgo, days, num, by }: Row & { userOpenid: string; by: string }, index) => {
    const changedAt = DateAddDay(now, -daysAgo).getTime();
    const period = days
      ? { type: MEMBERSHIP, startTimer: changedAt, endTimer: DateAddDay(now, days - daysAgo).getTime() }
      : { type: COUNTED, startTimer: 0, endTimer: 0 };
    // A record without a day gets the full number of uses when it is read.
    const uses = num === undefined ? { num: 0 } : { num, day: formatTime2(now) };
    return { id: index + 1, userOpenid, handleOpenid: days ? by : '', changedAt, ...period, ...uses };
  });
