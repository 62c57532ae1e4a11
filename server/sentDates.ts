// Reads the dates that requests send, and refuses invalid ones.
import { formatTime2, readDate } from '@/utils/dateUtils';
import { parsePlanDate } from '@/utils/planCalendar';
import { refuse, type Call } from './call';

/** Reads a day in one of the forms that the planner accepts. */
export const validDate = (value: unknown): Date => parsePlanDate(value) ?? refuse('日期有误', 400);

/** Reads a date such as "2026/03/09", with or without a time, and returns its day in the stored form "2026-03-09". */
export function dayIn(call: Call, name: string): string {
  const date = readDate(call.text(name));
  return Number.isNaN(date.getTime()) ? refuse('日期格式错误', 400) : formatTime2(date);
}
