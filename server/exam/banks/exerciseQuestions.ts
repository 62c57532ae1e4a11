// The questions that a lesson's exercise names, in its order. One that no bank has is left out.
import { number, record } from '@/api/read';
import { isSubjective } from '@/questions/bank/question';
import { calls, type Call } from '../../call';
import { questionById, type Question } from './banks';
import { withCollectionMarks } from '../books/collection';
import { sentQuestions } from '../reexamine/reexamineBanks';

const named = (call: Call): Question[] =>
  call
    .list('queList')
    .map((entry) => number(record(entry).queId))
    .flatMap((queId) => questionById(queId) ?? []);

/** As in the exam. */
function pointsFor(question: Question): number {
  if (isSubjective(question)) return question.section === '论说文' ? 35 : 30;
  return question.subject === '数学' ? 3 : 2;
}

export default calls({
  'POST /api/exam/link/getExerciseQueList': (call) =>
    withCollectionMarks(call, named(call)).map((question) => ({ ...question, score: pointsFor(question) })),

  'POST /api/exam/link/getExerciseFsOrKzQueList': (call) => sentQuestions(call, named(call)),
});
