// Chapter practice: one request draws a batch of questions, and the other judges the answers.
import { number, record } from '@/api/read';
import { isOptionLetter } from '@/questions/bank/question';
import { calls, refuse, type Call } from '../../call';
import { bankOfQuestion, type Bank } from '../banks/banks';
import { bankAskedFor } from '../books/bookPages';
import { onlyFrequent, progressIn } from './chapters';
import { withCollectionMarks } from '../books/collection';
import { keepAnswers } from './keepAnswers';
import { practiceOf, type Answer, type Given } from './marking';
import { studyRecords } from '../study/studyData';

/** New questions come first, then the wrongly answered ones, and then those that were answered right longest ago. */
const urgency = (answer: Answer | undefined) => (answer ? answer.id + (answer.right ? 1e9 : 0) : 0);

function batch(call: Call) {
  const bank = bankAskedFor(call);
  const given = progressIn(call, bank, call.owner());
  const section = call.text('section');
  const asked = (call.number('highExamPoint') === 1 ? onlyFrequent(bank) : bank.questions)
    .filter((question) => question.chapter === call.text('chapter'))
    .filter((question) => section === '' || question.section === section);
  const size = call.pageSize(5);
  // This counts the new questions beyond this batch. Without any, the next batch repeats old ones.
  const newLeft = Math.max(0, asked.filter(({ id }) => !given.has(id)).length - size);
  return withCollectionMarks(call, asked)
    .sort((one, other) => urgency(given.get(one.id)) - urgency(given.get(other.id)))
    .slice(0, size)
    .map((question) => ({ ...question, newLeft }));
}

const unfit = (): never => refuse('这组题目已更新，请重新开始练习', 400);

function readAnswers(call: Call, bank: Bank): Given[] {
  const given = call.list('answers').map(record);
  return given.map(({ queId, userAnswer, answerTime }) => ({
    question: bank.all.find(({ id }) => id === number(queId)) ?? unfit(),
    letter: isOptionLetter(userAnswer) ? userAnswer : unfit(),
    seconds: number(answerTime),
  }));
}

/** The response tells which answers were stored, for a retry that sends others. */
function handIn(call: Call) {
  const { userOpenid } = call.account;
  const sessionId = call.text('sessionId');
  const { practices } = studyRecords(call);
  const [first] = call.list('answers');
  const bank = bankOfQuestion(number(record(first).queId)) ?? unfit();
  const given = readAnswers(call, bank);
  const practice = practices.add(practiceOf(userOpenid, sessionId, bank, given, call.now));
  keepAnswers(call, given, practice);
  const { report, answers } = practice.reply;
  return {
    report,
    answers: answers.map((answer, place) => ({ ...answer, userAnswer: given[place]?.letter })),
  };
}

export default calls({
  'POST /api/exam/queSelect/brushQueApp': batch,

  'POST /api/exam/practice/submit': (call) => {
    const letters = call
      .list('answers')
      .map(record)
      .map(({ queId, userAnswer }) => [queId, userAnswer]);
    return call.once(() => handIn(call), letters);
  },
});
