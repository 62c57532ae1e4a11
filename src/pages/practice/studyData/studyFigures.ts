// Reads and formats the figures of the study statistics. An unknown rate is null and shown as "—", never as 0.
import { finite, text } from '@/api/read';
import { percentText, wholeCount } from '@/questions/bank/figures';

/** Reads a whole number. Anything else becomes 0. */
export const studyCount = (value: unknown): number => wholeCount(value) ?? 0;

/** Reads a percentage from 0 to 100. */
export function studyRate(value: unknown): number | null {
  const rate = finite(value) ?? -1;
  return rate >= 0 && rate <= 100 ? rate : null;
}

/** Formats a rate, such as "66.7%" or "80%". */
export const studyRateText = (value: unknown): string => percentText(studyRate(value));

/** Returns a part's share of a whole, from 0 to 1. */
export const studyRatio = (part: number | null, whole: number): number =>
  whole > 0 ? Math.min(1, Math.max(0, (part ?? 0) / whole)) : 0;

/** Returns that share as the width of a bar. */
export const studyWidth = (part: number | null, whole: number): string => `${100 * studyRatio(part, whole)}%`;

/** Returns the date as "03.09". */
export function studyDate(value: unknown): string {
  const [, month, day] = /^\d{4}-(\d\d)-(\d\d)/.exec(text(value)) ?? [];
  return month && day ? `${month}.${day}` : '—';
}
