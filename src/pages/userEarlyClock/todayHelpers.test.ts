/*
 * Checks today's lunar date and weekday at fixed moments, among them both sides of a New Year.
 */
import { readDate } from '@/utils/dateUtils';
import { expect, it, vi } from 'vitest';
import { getLunarDate, getWeekByDate } from './todayHelpers';

it.each([
  ['2024-02-09 23:59:59', '十二月三十', '星期五'],
  ['2024-02-10 00:00:00', '一月初一', '星期六'],
  ['2025-08-13 12:00:00', '六月二十', '星期三'],
  ['2026-09-25 12:00:00', '八月十五', '星期五'],
  ['2027-02-06 12:00:00', '一月初一', '星期六'],
  ['2030-02-03 12:00:00', '一月初一', '星期日'],
  ['2049-02-22 12:00:00', '一月廿一', '星期一'],
])('names %s in China %s, %s', (now, lunar, weekday) => {
  // Both functions read the clock themselves. 13 August 2025 lies in the repeated sixth month.
  vi.useFakeTimers({ now: readDate(now) });
  expect([getLunarDate(), getWeekByDate().chineseDay]).toEqual([lunar, weekday]);
});
