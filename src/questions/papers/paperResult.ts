// What every screen says alike of a paper that was sat.
import { finite, record, type Json } from '@/api/read';
import { mulPrecision } from '@/utils/decimalUtils';
import { parseJson } from '@/utils/json';
import { pageUrl } from '@/utils/pageUrl';

/** A record keeps its answers and its result nested, or as JSON text. */
export const nested = (value: unknown): unknown => (typeof value === 'string' ? parseJson(value) : value);

export const nestedRecord = (value: unknown): Json => record(nested(value));

/** 0.6667 is "66.7%", 0.5 is "50%". */
export function reportPercent(rate: unknown): string {
  const share = finite(rate);
  if (share === undefined) return '—';
  return `${Math.round(mulPrecision(Math.max(0, Math.min(1, share)), 1000)) / 10}%`;
}

export const pointsText = (score: number | null | undefined): string =>
  typeof score === 'number' ? `${score}分` : '—';

/** A written answer has no score until the record's `isCorrect` says that it is marked. */
export function writtenScoreText(score: number | null | undefined, isCorrect: number): string {
  if (isCorrect === 1) return pointsText(score);
  return isCorrect === -1 ? '审核中' : '待批改';
}

/** Mock exams (type 3) and past papers (tag 2) share a report; every other record is of a certificate paper. */
export function reportUrl({
  id,
  examType,
  examTag,
}: {
  id: string;
  examType: number;
  examTag: number;
}): string {
  const page = examType === 3 || examTag === 2 ? 'paperDetail' : 'paperReportKz';
  return pageUrl(`/pages/examRecord/${page}/${page}`, { id });
}
