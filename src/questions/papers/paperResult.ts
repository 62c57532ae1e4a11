// The texts and links that all screens share for a finished paper.
import { record, type Json } from '@/api/read';
import { nested } from '@/utils/json';
import { pageUrl } from '@/utils/pageUrl';

export const nestedRecord = (value: unknown): Json => record(nested(value));

export const pointsText = (score: number | null | undefined): string =>
  typeof score === 'number' ? `${score}分` : '—';

/** A written answer has a score only if the record's `isCorrect` is 1, which means that it was marked. */
export function writtenScoreText(score: number | null | undefined, isCorrect: number): string {
  if (isCorrect === 1) return pointsText(score);
  return isCorrect === -1 ? '审核中' : '待批改';
}

/** Mock exams (type 3) and past papers (tag 2) have the same report. All other records belong to certificate papers. */
export function reportUrl({
  id,
  examType,
  examTag,
}: {
  id: string;
  examType: number;
  examTag: number;
}): PageUrl {
  return examType === 3 || examTag === 2
    ? pageUrl('/pages/examRecord/paperDetail/paperDetail', { id })
    : pageUrl('/pages/examRecord/paperReportKz/paperReportKz', { id });
}
