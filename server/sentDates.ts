// Reads the dates that requests send, and refuses invalid ones.
import { finite } from '@/api/read';
import { formatTime2, readDate } from '@/utils/dateUtils';
import { parsePlanDate } from '@/utils/planCalendar';
import { refuse, type Call } from './call';

const [earliest, latest] = [readDate('2000/01/01'), readDate('2100/01/01')];

/** Calculations on dates that are centuries away overflow, or run for very long. An invalid date fails here too. */
const usable = (date: Date | null): Date =>
  date && date >= earliest && date < latest ? date : refuse('日期有误', 400);

/** Reads a day in one of the forms that the planner accepts. */
export const validDate = (value: unknown): Date => usable(parsePlanDate(value));

/** Reads a date such as "2026/03/09", with or without a time, and returns its day in the stored form "2026-03-09". */
export const dayIn = (call: Call, name: string): string => formatTime2(usable(readDate(call.text(name))));

/** Reads a time in ms. */
export const readMoment = (value: unknown): Date => usable(new Date(finite(value) ?? NaN));

export const momentIn = (call: Call, name: string): Date => readMoment(call.sent[name]);

/**
 * Reads when something happened that a phone may report late, in ms. A fast clock cannot make it later than now. Without the
 * field, it happens now.
 */
export const pastMomentIn = (call: Call, name: string): number =>
  call.has(name) ? Math.min(momentIn(call, name).getTime(), call.now.getTime()) : call.now.getTime();
