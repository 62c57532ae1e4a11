// Days and weeks as the planners name them. A day's id is its date in China, such as "2026/03/09", and a week runs from
// Monday to Sunday.
import { chinaDate, DateAddDay, FirstDayInThisWeek, formatTime1, inChina } from './dateUtils';

export interface PlanDay {
  id: string;
  /** The day of the month. */
  day: number;
  weekday: string;
}

export interface PlanWeek {
  /** The id of the week's Monday. */
  id: string;
  days: PlanDay[];
}

/** Eight consecutive weeks in a circle, of which the one in the slot `current` is on screen. */
export interface PlanWeekRing {
  weeks: PlanWeek[];
  current: number;
}

export const planWeekdays = ['一', '二', '三', '四', '五', '六', '日'];

const SLOTS = 8;

/** Returns the midnight that begins the date, or null if there is no such date. A time after the date is ignored. */
export function parsePlanDate(value: unknown): Date | null {
  const match = /^(\d{4})[-/](\d{1,2})[-/](\d{1,2})(?:$|[ T])/.exec(typeof value === 'string' ? value : '');
  if (!match) return null;
  const [year = 0, month = 0, day = 0] = match.slice(1).map(Number);
  const date = chinaDate(year, month, day);
  const read = inChina(date);
  return read.year === year && read.month === month && read.day === day ? date : null;
}

export function getPlanWeek(date: Date): PlanWeek {
  const monday = FirstDayInThisWeek(date);
  const days = planWeekdays.map((weekday, offset) => {
    const day = DateAddDay(monday, offset);
    return { id: formatTime1(day), day: inChina(day).day, weekday };
  });
  return { id: formatTime1(monday), days };
}

/** The ids of the Monday and the Sunday of the date's week. */
export function weekRangeOf(date: Date) {
  const monday = FirstDayInThisWeek(date);
  return { weekStart: formatTime1(monday), weekEnd: formatTime1(DateAddDay(monday, 6)) };
}

/** The slot that lies `by` places after `slot`, or before it for a negative number. */
export const slotBeside = (slot: number, by: number): number => (slot + by + SLOTS) % SLOTS;

/**
 * Puts the date's week into the slot `current`, with three later weeks after it and four earlier ones before it. Weeks
 * that are `known` already are reused.
 */
export function buildPlanCalendar(value: string, current = 0, known: PlanWeek[] = []): PlanWeekRing | null {
  const date = parsePlanDate(value);
  if (!date) return null;
  const slot = Number.isInteger(current) && current >= 0 && current < SLOTS ? current : 0;
  const weeks: PlanWeek[] = [];
  for (let by = -4; by <= 3; by++) {
    const week = getPlanWeek(DateAddDay(date, 7 * by));
    weeks[slotBeside(slot, by)] = known.find(({ id }) => id === week.id) ?? week;
  }
  return { weeks, current: slot };
}
