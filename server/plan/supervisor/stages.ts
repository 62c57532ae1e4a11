// The four stages of a member's annual plan. Each lasts four weeks, and the last one has no end.
import { stages } from '@/features/supervisor/member';
import { DateAddDay, daysBetween, formatTime2, readDate } from '@/utils/dateUtils';

export const daysOfStage = 28;

/** Both days are texts such as "2026-03-09". */
export const daysApart = (from: string, to: string): number => daysBetween(readDate(from), readDate(to));

export const addDays = (day: string, days: number): string => formatTime2(DateAddDay(readDate(day), days));

/** `firstMonday` is the Monday of the member's first plan. A member without plans is in the first stage. */
export function stageOn(firstMonday: string | undefined, day: string): string {
  const passed = firstMonday ? Math.floor(daysApart(firstMonday, day) / daysOfStage) : 0;
  return stages[Math.min(passed, stages.length - 1)] ?? 'A';
}
