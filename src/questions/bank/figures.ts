// Ids, counts and rates of stored work, as all lists and reports read and write them.
import { finite, text } from '@/api/read';
import { mulPrecision } from '@/utils/decimalUtils';

/** A whole number from 1, written without sign or leading zero. */
export const isId = (value: unknown): boolean => /^[1-9]\d*$/.test(text(value));

/** A whole number from 0; undefined for anything else. */
export function wholeCount(value: unknown): number | undefined {
  const read = finite(value);
  return read !== undefined && Number.isInteger(read) && read >= 0 ? read : undefined;
}

export const toTenths = (percent: number): number => Math.round(mulPrecision(percent, 10)) / 10;

/** 66.67 is "66.7%", 50 is "50%". */
export const percentText = (percent: number | null): string =>
  percent === null ? '—' : `${toTenths(percent)}%`;

/** The same from a share of 1. */
export function reportPercent(rate: unknown): string {
  const share = finite(rate);
  return percentText(share === undefined ? null : mulPrecision(Math.max(0, Math.min(1, share)), 100));
}
