// Times as the service sends them.
import { formatNumber, formatTime } from '@/utils/dateUtils';

/** 2026-03-09 08:05:00 */
export const timeText = (date: Date): string => formatTime(date).replaceAll('/', '-');

/** 58分05秒 */
export const durationText = (seconds: number): string =>
  `${Math.floor(seconds / 60)}分${formatNumber(seconds % 60)}秒`;

/** The first day of the next entrance examination: the Saturday before Christmas. */
export function nextExamination(now: Date): Date {
  const christmas = new Date(now.getFullYear(), 11, 25, 8, 30);
  const examination = new Date(now.getFullYear(), 11, 24 - christmas.getDay(), 8, 30);
  return examination > now ? examination : nextExamination(new Date(now.getFullYear() + 1, 0, 1));
}
