// Helpers for the requests of the monitoring page, which are spread over three roots.
import { MOST_COUNTED_DAYS, type DailyCounts, type NamedStudent } from '@/features/staff/staffViews';
import { DateAddDay, daysBetween, formatTime2 } from '@/utils/dateUtils';
import { grouped } from '@/utils/lists';
import { accounts, isStaff, type Account } from '../accounts';
import { refuse, type Call } from '../call';
import { validDate } from '../sentDates';

export const studentAccounts = (call: Call): Account[] =>
  call
    .records(accounts)
    .where()
    .filter((account) => !isStaff(account));

export const namedStudent = ({ userOpenid, nickName }: Account): NamedStudent => ({
  stuOpenid: userOpenid,
  stuName: nickName,
});

/** Counts the records by the day of their creation, from the request's `startTime` to its `endTime`, both included. */
export function dailyCounts(call: Call, records: { createTime: string }[]): DailyCounts {
  const first = validDate(call.sent.startTime);
  const length = daysBetween(first, validDate(call.sent.endTime)) + 1;
  if (length < 1) refuse('结束日期不能早于开始日期', 400);
  if (length > MOST_COUNTED_DAYS) refuse(`最多查询${MOST_COUNTED_DAYS}天`, 400);
  const byDay = new Map(grouped(records, ({ createTime }) => createTime.slice(0, 10)));
  const dates = Array.from({ length }, (_, days) => formatTime2(DateAddDay(first, days)));
  return { dates, counts: dates.map((date) => byDay.get(date)?.length ?? 0) };
}

/** Sorts the rows by a figure, the smallest first, because staff look for the students who don't study. */
export const smallestFirst = <Row>(rows: Row[], figure: (row: Row) => number): Row[] =>
  rows.toSorted((one, other) => figure(one) - figure(other));
