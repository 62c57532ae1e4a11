import { errorEntry, type Work } from '@/questions/reexamine/handedIn';
import { scored } from '@/questions/reexamine/marking';

/**
 * Builds the entries of all objective questions for the error book and the collection. The `errorType` is "partial"
 * also for a right answer.
 */
export const gradedEntries = (work: Work) =>
  scored(work.marked).map((one) => ({
    ...errorEntry(one, work),
    errorType: one.score === 0 ? 'wrong' : 'partial',
  }));
