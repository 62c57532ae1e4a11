// Returns the questions of a lesson's exercise in the requested order. Other ids are skipped: they may belong to an exam
// that is still running.
import { number, record } from '@/api/read';
import { isSubjective } from '@/questions/bank/question';
import { calls, type Call } from '../../call';
import { isInExercise } from '../../catalogue/courses/exercises';
import { questionById, type Question } from './banks';
import { withCollectionMarks } from '../books/collection';
import { sentQuestions } from '../reexamine/reexamineBanks';

const named = (call: Call): Question[] =>
  call
    .list('queList')
    .map((entry) => number(record(entry).queId))
    .filter(isInExercise)
    .flatMap((queId) => questionById(queId) ?? []);

/** A question is worth as many points as in the real exam. */
function pointsFor(question: Question): number {
  if (isSubjective(question)) return question.section === '论说文' ? 35 : 30;
  return question.subject === '数学' ? 3 : 2;
}

export default calls({
  'POST /api/exam/link/getExerciseQueList': (call) =>
    withCollectionMarks(call, named(call)).map((question) => ({ ...question, score: pointsFor(question) })),

  'POST /api/exam/link/getExerciseFsOrKzQueList': (call) => sentQuestions(call, named(call)),
});
