// Calculates the times that matter before a mock exam.
import { daysBetween, formatTime2, readDate, TimertoDate1 } from '@/utils/dateUtils';

const minute = 60_000;
const hour = 60 * minute;
const day = 24 * hour;

const startOfDay = (date: Date): Date => readDate(formatTime2(date));

export const hasBegun = (paperDate: string, now: number): boolean => readDate(paperDate).getTime() <= now;

/** A paper may be printed from 15 minutes before its start. */
export const mayPrint = (paperDate: string, now: number): boolean =>
  !(readDate(paperDate).getTime() - now > 15 * minute);

/** Returns the period of a report in the service's format. A month counts as 30 days. */
export const reportPeriod = (months: number, now: number) => ({
  startTime: `${TimertoDate1(now - months * 30 * day)} 00:00`,
  endTime: `${TimertoDate1(now)} 23:59`,
});

/**
 * Returns the remaining time, such as "3天" or "12分钟". Days are counted by dates, whatever the time of day. The text is
 * empty if the date has passed or is unknown.
 */
export function timeUntil(date: string, now: number): string {
  const left = readDate(date).getTime() - now;
  if (!(left > 0)) return '';
  if (left >= day) return `${daysBetween(startOfDay(new Date(now)), startOfDay(readDate(date)))}天`;
  return left >= hour ? `${Math.floor(left / hour)}小时` : `${Math.ceil(left / minute)}分钟`;
}
