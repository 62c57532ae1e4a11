// The study supervisor's error book. It is a view of the ordinary error book of mathematics and logic, without the
// questions that the student has photographed.
import { grouped, sum } from '@/utils/lists';
import { calls, type Call } from '../../call';
import { supervisedBank } from '../../plan/supervisor/aiCourses';
import { activeMember } from '../../plan/supervisor/members';
import { logicBank, mathBank, type Bank } from '../banks/banks';
import { errorEntries } from '../books/errorBook';

/** The most frequent errors come first, because the page recommends starting with them. */
function rowsIn(call: Call, bank: Bank) {
  const entries = call
    .records(errorEntries)
    .where({ userOpenid: activeMember(call).userOpenid, bank: bank.name });
  // An entry is left out when the student entered it herself, or when the bank has no question
  // with its id. Everything shown about the question comes from the bank; the entry supplies the
  // student's answer and the error count.
  const rows = entries.flatMap(({ id, queId, myAnswer, errorNum, isUserInput }) => {
    const asked = isUserInput ? undefined : bank.questions.find((one) => one.id === queId);
    if (!asked) return [];
    const { question, section, examPoints } = asked;
    return { id, queId, myAnswer, question, section, examPoints, wrongCount: errorNum };
  });
  // Equal counts keep the order in which the book returned them.
  return rows.sort((one, other) => other.wrongCount - one.wrongCount);
}

/**
 * Adds up errors, not questions: a point with two questions missed 3 and 1 times gets 4 and ranks
 * above a point with one question missed 3 times.
 */
const topPoints = (rows: ReturnType<typeof rowsIn>) =>
  grouped(rows, ({ examPoints }) => examPoints)
    .map(([examPoints, those]) => ({
      examPoints,
      wrongCount: sum(those.map(({ wrongCount }) => wrongCount)),
    }))
    .sort((one, other) => other.wrongCount - one.wrongCount)
    .slice(0, 3);

export default calls({
  'GET /api/AiSupervisorQue/wrongQuestion/userStat': (call) => {
    // Points are ranked for each subject separately, while the two totals cover both.
    const [math, logic] = [rowsIn(call, mathBank), rowsIn(call, logicBank)];
    const all = [...math, ...logic];
    return {
      totalCount: all.length,
      highFreqCount: all.filter(({ wrongCount }) => wrongCount >= 2).length,
      mathTopPoints: topPoints(math),
      logicTopPoints: topPoints(logic),
    };
  },

  'POST /api/AiSupervisorQue/wrongQuestion/pageByItems/:page/:size': (call) =>
    call.page(rowsIn(call, supervisedBank(call.text('subject')))),

  'DELETE /api/AiSupervisorQue/wrongQuestion/removeById/:id': (call) => {
    // The result is not needed; the call makes deletion depend on the same membership check as
    // reading.
    activeMember(call);
    const book = call.records(errorEntries);
    // The lookup comes first so that an id that is not in the book returns false without reaching
    // `call.owned`.
    return book.get(call.number('id')) !== undefined && book.remove(call.owned(errorEntries).id);
  },
});
