// Calculates the figures that the list of practices shows.
import type { ReexamineRecord } from '@/questions/reexamine/records';
import { mulPrecision } from '@/utils/decimalUtils';

/** Returns a fraction as a percentage without its sign. */
export const numFormat = (fraction: number | null | undefined): number | '—' =>
  typeof fraction === 'number' ? mulPrecision(fraction, 100) : '—';

export const recordRateClass = (percent: number) => (percent > 60 ? 'high' : 'low');

/**
 * The figures of a school's paper are stored in the record itself until the paper has a result. A result without
 * sections contains no judged question, so its rate is ignored.
 */
export function recordFigures({ queNum, queRate, answerResult }: ReexamineRecord, isPaper: boolean) {
  const rate = isPaper ? numFormat(queRate) : answerResult.rightRate;
  return {
    count: isPaper ? queNum : answerResult.allQueNum,
    percent: typeof rate === 'number' && answerResult.sectionList.length > 0 ? rate : undefined,
  };
}
