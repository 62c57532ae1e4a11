// How the figures of the study statistics are read and written. A rate that is not known is null and shown as "—": it
// never becomes 0.
import { finite, text } from '@/api/read';
import { percentText, wholeCount } from '@/questions/bank/figures';

/** How many: a whole number, 0 for anything else. */
export const studyCount = (value: unknown): number => wholeCount(value) ?? 0;

/** A percentage from 0 to 100. */
export function studyRate(value: unknown): number | null {
  const rate = finite(value) ?? -1;
  return rate >= 0 && rate <= 100 ? rate : null;
}

/** 66.7%, 80% */
export const studyRateText = (value: unknown): string => percentText(studyRate(value));

/** A part of a whole, from 0 to 1. */
export const studyRatio = (part: number | null, whole: number): number =>
  whole > 0 ? Math.min(1, Math.max(0, (part ?? 0) / whole)) : 0;

/** The same as the width of a bar. */
export const studyWidth = (part: number | null, whole: number): string => `${100 * studyRatio(part, whole)}%`;

/** 03.09 of "2026-03-09 08:05:00" */
export function studyDate(value: unknown): string {
  const [, month, day] = /^\d{4}-(\d\d)-(\d\d)/.exec(text(value)) ?? [];
  return month && day ? `${month}.${day}` : '—';
}
