import { errorEntry, type Work } from '@/questions/reexamine/handedIn';

/**
 * Builds the entries of all questions for the error book and the collection. A written answer, which nobody judges, is no
 * error. The `errorType` is "partial" also for a right answer.
 */
export const libraryEntries = (work: Work) =>
  work.marked.map(({ question, score = 1 }) => ({
    ...errorEntry({ question, score }, work),
    errorType: score === 0 ? 'wrong' : 'partial',
  }));
