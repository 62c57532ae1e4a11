// Which times matter to who wants to sit a mock exam.
import { readDate, TimertoDate1 } from '@/utils/dateUtils';

const minute = 60_000;
const hour = 60 * minute;
const day = 24 * hour;

export const hasBegun = (paperDate: string, now: number): boolean => readDate(paperDate).getTime() <= now;

/** Whether a paper that starts then may be printed: from a quarter of an hour before. */
export const mayPrint = (paperDate: string, now: number): boolean =>
  !(readDate(paperDate).getTime() - now > 15 * minute);

/** The days that a report over so many months of 30 days covers, as the service wants them. */
export const reportPeriod = (months: number, now: number) => ({
  startTime: `${TimertoDate1(now - months * 30 * day)} 00:00`,
  endTime: `${TimertoDate1(now)} 23:59`,
});

/** "3天", "5小时", "12分钟"; empty once it has come, or when nobody knows. */
export function timeUntil(date: string, now: number): string {
  const left = readDate(date).getTime() - now;
  if (!(left > 0)) return '';
  if (left >= day) return `${Math.floor(left / day)}天`;
  return left >= hour ? `${Math.floor(left / hour)}小时` : `${Math.ceil(left / minute)}分钟`;
}
