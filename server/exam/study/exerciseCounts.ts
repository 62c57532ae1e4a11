// How many questions each student has answered. Repeats count, as they do in the student's own total.
import type { StudentExerciseCount } from '@/features/staff/staffViews';
import { calls, type Call } from '../../call';
import type { Kind, Records } from '../../records';
import { largestFirst, namedStudent, studentAccounts } from '../../staff/monitoring';
import { economicsBank, logicBank, mathBank, type Bank } from '../banks/banks';
import type { Answer } from '../practice/marking';
import { studyRecords } from './studyData';

/**
 * Everybody's answers, with indexes from which SQL can count them without reading the answers themselves. `studyRecords`
 * makes the table and its samples.
 */
const countedAnswers: Kind<Answer> = {
  name: 'answer',
  samples: () => [],
  lookups: [
    ['userOpenid', 'seconds'],
    ['bank', 'userOpenid', 'seconds'],
  ],
};

/** The number of answers by account id, in one bank or in all of them. */
function answerCounts(answers: Records<Answer>, bank?: Bank): Map<string, number> {
  const tallies = answers.tally({ bank: bank?.name }, { by: 'userOpenid', sum: 'seconds' });
  return new Map(tallies.map(({ name, count }) => [name, count]));
}

function exerciseCounts(call: Call): StudentExerciseCount[] {
  call.staff('userData');
  studyRecords(call);
  const answers = call.records(countedAnswers);
  const logic = answerCounts(answers, logicBank);
  const math = answerCounts(answers, mathBank);
  const economics = answerCounts(answers, economicsBank);
  const all = answerCounts(answers);
  const rows = studentAccounts(call).map((account) => ({
    ...namedStudent(account),
    logicNumber: logic.get(account.userOpenid) ?? 0,
    math199Number: math.get(account.userOpenid) ?? 0,
    math396Number: economics.get(account.userOpenid) ?? 0,
    sumNumber: all.get(account.userOpenid) ?? 0,
  }));
  return largestFirst(rows, ({ sumNumber }) => sumNumber);
}

export default calls({ 'GET /api/exam/userChapRecord/getInterExerciseData': exerciseCounts });
