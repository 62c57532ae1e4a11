// Answers that the app has judged. The app reports each by sending the question's new statistics, calculated from its
// own copy. Storing those would lose everybody else's answers since, so only the one answer is derived from them.
import { calls, refuse, type Call } from '../../call';
import { economicsBank, logicBank, mathBank, type Bank, type Question } from '../banks/banks';
import { proofread } from '../banks/proofreading';
import { countedOnce, keepVerdict } from './keepAnswers';
import { withStatistics } from '../banks/questionStatistics';

/**
 * Averages are sent in whole seconds. If the app's copy is outdated, the answer's time is therefore the division's
 * remainder.
 */
function secondsOf(call: Call, { answerNum, averageTime }: Question): number {
  const before = call.number('answerNum') - 1;
  const total = Math.round(call.number('averageTime') * (before + 1));
  return Math.max(0, before === answerNum ? total - averageTime * before : total % before || 0);
}

const verdictIn = (bank: Bank) =>
  countedOnce((call) => {
    if (call.number('answerNum') < 1) refuse('作答记录不完整', 400);
    const named = bank.all.filter(({ id }) => id === call.number('id'));
    const question = withStatistics(call, named)[0] ?? refuse('题目不存在', 404);
    keepVerdict(call, question, call.has('rightNum'), secondsOf(call, question));
    return true;
  });

export default calls({
  'POST /api/exam/queSelectLogic/updateById': verdictIn(logicBank),
  // Proofreaders send their marks to the same address.
  'POST /api/exam/queSelectMath/updateById': (call) =>
    call.has('oneCheck') ? proofread(call) : verdictIn(mathBank)(call),
  'POST /api/exam/queSelect/updateAccOfRightQue': verdictIn(economicsBank),
  'POST /api/exam/queSelect/updateAccOfErrorQue': verdictIn(economicsBank),
});
