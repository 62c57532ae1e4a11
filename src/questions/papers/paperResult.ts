// What every screen says alike of a paper that was sat.
import { record, type Json } from '@/api/read';
import { nested } from '@/utils/json';
import { pageUrl } from '@/utils/pageUrl';

export const nestedRecord = (value: unknown): Json => record(nested(value));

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
