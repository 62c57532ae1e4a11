// Reads and formats ids, counts and rates for all lists and reports.
import { finite, text } from '@/api/read';
import { mulPrecision } from '@/utils/decimalUtils';

/** An id is a whole number from 1, written without a sign or a leading zero. */
export const isId = (value: unknown): boolean => /^[1-9]\d*$/.test(text(value));

/** Returns a whole number from 0, or undefined for anything else. */
export function wholeCount(value: unknown): number | undefined {
  const read = finite(value);
  return read !== undefined && Number.isInteger(read) && read >= 0 ? read : undefined;
}

export const toTenths = (percent: number): number => Math.round(mulPrecision(percent, 10)) / 10;

/** Formats a percentage: 66.67 becomes "66.7%", and 50 becomes "50%". */
export const percentText = (percent: number | null): string =>
  percent === null ? '—' : `${toTenths(percent)}%`;

/** Formats a fraction as a percentage: 0.5 becomes "50%". */
export function reportPercent(rate: unknown): string {
  const share = finite(rate);
  return percentText(share === undefined ? null : mulPrecision(Math.max(0, Math.min(1, share)), 100));
}
