// A short certificate paper.
import { paperBank } from '../../exam/banks/banks';

/**
 * Ordered by ascending id; `toSorted` copies, so the bank's own array keeps its order.
 */
export const certificatePaper = {
  id: 900_005,
  name: '中级会计实务基础摸底卷',
  questions: paperBank.all.toSorted((one, other) => one.id - other.id),
};
