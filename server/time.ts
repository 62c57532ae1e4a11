// Time helpers for the service. They use China's time zone, wherever the service runs.
import { chinaDate, formatTime, inChina, readDate } from '@/utils/dateUtils';

/** 2026-03-09 08:05:00 */
export const timeText = (date: Date): string => formatTime(date).replaceAll('/', '-');

/** The same day in China at the given time. */
export function atTime(date: Date, hours: number, minutes = 0): Date {
  const { year, month, day } = inChina(date);
  return chinaDate(year, month, day, hours, minutes);
}

/** The seconds that have passed of a day such as "2026-03-09". Nobody can have studied longer on it. */
export const secondsPassedOf = (day: string, now: Date): number =>
  Math.min(24 * 3600, Math.max(0, Math.round((now.getTime() - readDate(day).getTime()) / 1000)));

/** The examination begins on the Saturday before Christmas. */
const examinationOf = (year: number) =>
  chinaDate(year, 12, 24 - inChina(chinaDate(year, 12, 25)).weekday, 8, 30);

/** When the next entrance examination begins. */
export function nextExamination(now: Date): Date {
  const { year } = inChina(now);
  return examinationOf(year) > now ? examinationOf(year) : examinationOf(year + 1);
}
