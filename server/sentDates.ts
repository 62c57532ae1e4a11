// Reads the dates that requests send, and refuses invalid ones.
import { formatTime2, readDate } from '@/utils/dateUtils';
import { parsePlanDate } from '@/utils/planCalendar';
import { refuse, type Call } from './call';

const [earliest, latest] = [readDate('2000/01/01').getTime(), readDate('2100/01/01').getTime()];

/**
 * Whether a time in ms can be meant. Calculations on dates that are centuries away overflow, or run for very long. A phone whose
 * clock was never set sends a time before 2000.
 */
export const isUsable = (time: number): boolean => time >= earliest && time < latest;

/** An invalid date fails here too. */
const usable = (date: Date | null): Date =>
  date && isUsable(date.getTime()) ? date : refuse('日期有误', 400);

/** Reads a day in one of the forms that the planner accepts. */
export const validDate = (value: unknown): Date => usable(parsePlanDate(value));

/** Reads a date such as "2026/03/09", with or without a time, and returns its day in the stored form "2026-03-09". */
export const dayIn = (call: Call, name: string): string => formatTime2(usable(readDate(call.text(name))));

/** Reads a time in ms. */
export const momentIn = (call: Call, name: string): Date => usable(new Date(call.number(name)));

/**
 * By how many ms the phone's clock is fast. Each request says what that clock shows (`phoneTime`), so the times in requests that are
 * sent one after the other are corrected alike. If the clock has been set right since, the fault still shows in reported `times`
 * that are later than now.
 */
export function clockLead({ now, phoneTime = 0 }: Call, times: number[]): number {
  return Math.max(now.getTime(), isUsable(phoneTime) ? phoneTime : 0, ...times) - now.getTime();
}

/** Reads when something happened that a phone may report late, in ms. Without a usable time, it happens now. */
export function pastMomentIn(call: Call, name: string): number {
  const sent = call.number(name);
  return isUsable(sent) ? sent - clockLead(call, [sent]) : call.now.getTime();
}
