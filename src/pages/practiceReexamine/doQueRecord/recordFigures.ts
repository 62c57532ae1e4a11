// What the list of records says of one record, and of all together.
import type { ReexamineRecord } from '@/questions/reexamine/records';
import { mulPrecision } from '@/utils/decimalUtils';

/** A fraction as a percentage, without its sign. */
export const numFormat = (fraction: number | null | undefined): number | '—' =>
  typeof fraction === 'number' ? mulPrecision(fraction, 100) : '—';

export const recordRateClass = (percent: number) => (percent > 60 ? 'high' : 'low');

/** A school's paper has its figures before it has a result. Without sections nothing was judged, whatever the rate says. */
export function recordFigures({ queNum, queRate, answerResult }: ReexamineRecord, isPaper: boolean) {
  const rate = isPaper ? numFormat(queRate) : answerResult.rightRate;
  return {
    count: isPaper ? queNum : answerResult.allQueNum,
    percent: typeof rate === 'number' && answerResult.sectionList.length > 0 ? rate : undefined,
  };
}
