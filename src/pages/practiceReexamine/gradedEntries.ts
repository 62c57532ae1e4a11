import { errorEntry, type Work } from '@/questions/reexamine/handedIn';
import { scored } from '@/questions/reexamine/marking';

/** For the books: every objective question, under either rule with an `errorType`, which is "partial" for a right one too. */
export const gradedEntries = (work: Work) =>
  scored(work.marked).map((one) => ({
    ...errorEntry(one, work),
    errorType: one.score === 0 ? 'wrong' : 'partial',
  }));
