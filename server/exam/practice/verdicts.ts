// Answers that the phone has judged. It tells of each by the statistics that the question would have with it, worked out
// from its own copy. Taken as they are they would lose everybody else's answers since: only the one answer is read from them.
import { calls, refuse, type Call } from '../../call';
import { economicsBank, logicBank, mathBank, type Bank, type Question } from '../banks/banks';
import { proofread } from '../banks/proofreading';
import { keepVerdict } from './keepAnswers';
import { withStatistics } from '../banks/questionStatistics';

/** Averages go out in whole seconds: where the phone's copy is an older one, the answer's time is what is left over. */
function secondsOf(call: Call, { answerNum, averageTime }: Question): number {
  const before = call.number('answerNum') - 1;
  const total = Math.round(call.number('averageTime') * (before + 1));
  return Math.max(0, before === answerNum ? total - averageTime * before : total % before || 0);
}

const verdictIn = (bank: Bank) => (call: Call) => {
  if (call.number('answerNum') < 1) refuse('作答记录不完整', 400);
  const named = bank.all.filter(({ id }) => id === call.number('id'));
  const question = withStatistics(call, named)[0] ?? refuse('题目不存在', 404);
  keepVerdict(call, question, call.has('rightNum'), secondsOf(call, question));
  return true;
};

export default calls({
  'POST /api/exam/queSelectLogic/updateById': verdictIn(logicBank),
  // Proofreaders send their marks to the same address.
  'POST /api/exam/queSelectMath/updateById': (call) =>
    call.has('oneCheck') ? proofread(call) : verdictIn(mathBank)(call),
  'POST /api/exam/queSelect/updateAccOfRightQue': verdictIn(economicsBank),
  'POST /api/exam/queSelect/updateAccOfErrorQue': verdictIn(economicsBank),
});
