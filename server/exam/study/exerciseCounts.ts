// How many questions each student has answered. Repeats count, as they do in the student's own total.
import type { StudentExerciseCount } from '@/features/staff/staffViews';
import { calls, type Call } from '../../call';
import { smallestFirst, namedStudent, studentAccounts } from '../../staff/monitoring';
import { economicsBank, logicBank, mathBank, type Bank } from '../banks/banks';
import { studyRecords } from './studyData';

/** The number of answers by account id, in one bank or in all of them. */
function answerCounts(call: Call, bank?: Bank): Map<string, number> {
  const tallies = studyRecords(call).answers.tally(
    { bank: bank?.name },
    { by: 'userOpenid', sum: 'seconds' },
  );
  return new Map(tallies.map(({ name, count }) => [name, count]));
}

function exerciseCounts(call: Call): StudentExerciseCount[] {
  call.staff('userData');
  const logic = answerCounts(call, logicBank);
  const math = answerCounts(call, mathBank);
  const economics = answerCounts(call, economicsBank);
  const all = answerCounts(call);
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
