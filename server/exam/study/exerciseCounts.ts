// How many questions each student has answered, as her own total counts them.
import type { StudentExerciseCount } from '@/features/staff/staffViews';
import { calls, type Call } from '../../call';
import { smallestFirst, namedStudent, studentAccounts } from '../../staff/monitoring';
import { economicsBank, logicBank, mathBank, type Bank } from '../banks/banks';
import { answerCounts } from './answerCounts';

/** The number of answers by account id, in one bank or in all of them. */
function countsIn(call: Call, bank?: Bank): Map<string, number> {
  const tallies = call.records(answerCounts).tally({ bank: bank?.name }, { by: 'userOpenid', sum: 'queNum' });
  return new Map(tallies.map(({ name, sum }) => [name, sum]));
}

function exerciseCounts(call: Call): StudentExerciseCount[] {
  call.staff('userData');
  const logic = countsIn(call, logicBank);
  const math = countsIn(call, mathBank);
  const economics = countsIn(call, economicsBank);
  const all = countsIn(call);
  const rows = studentAccounts(call).map((account) => ({
    ...namedStudent(account),
    logicNumber: logic.get(account.userOpenid) ?? 0,
    math199Number: math.get(account.userOpenid) ?? 0,
    math396Number: economics.get(account.userOpenid) ?? 0,
    sumNumber: all.get(account.userOpenid) ?? 0,
  }));
  return smallestFirst(rows, ({ sumNumber }) => sumNumber);
}

export default calls({ 'GET /api/exam/userChapRecord/getInterExerciseData': exerciseCounts });
