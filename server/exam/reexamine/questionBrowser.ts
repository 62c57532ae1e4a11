// Lets staff read the questions of the interview round and the certificates, withdrawn ones included.
import { isObjectiveQuestion } from '@/questions/reexamine/question';
import { calls, type Call } from '../../call';
import { bookBank, paperBank, type Question } from '../banks/banks';
import { reexamineBanks } from './reexamineBanks';

const questions = [...reexamineBanks, paperBank, bookBank]
  .flatMap(({ all }) => all)
  .sort((one, other) => one.id - other.id);

/** An empty field is no filter. The chapter matches by a part of its name. */
function browse(call: Call, bank: Question[]) {
  call.staff('fsQueCheck');
  const queId = call.text('queId').trim();
  const subject = call.text('subject');
  const chapter = call.text('chapter').trim();
  return call.page(
    bank.filter(
      (question) =>
        (!queId || String(question.id) === queId) &&
        (!subject || question.subject === subject) &&
        question.chapter.includes(chapter),
    ),
  );
}

const objective = questions.filter(isObjectiveQuestion);
const subjective = questions.filter((question) => !isObjectiveQuestion(question));

export default calls({
  'POST /api/exam/queSelectReexamination/pageByItems/:page/:size': (call) => browse(call, objective),
  'POST /api/exam/queSubjectivityReexamination/pageByItems/:page/:size': (call) => browse(call, subjective),
});
