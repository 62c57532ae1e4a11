// The practices that a student of the initial examination has handed in.
import { calls } from '../../call';
import { banks } from '../banks/banks';
import type { Practice } from './marking';
import { practices, studyRecords } from '../study/studyData';

const initialBanks = banks.filter(({ classify }) => classify === '考研初试').map(({ name }) => name);

const listed = ({ id, userOpenid, recordName, bank, reply, seconds, createTime }: Practice) => ({
  id,
  userOpenid,
  recordName,
  subject: bank,
  answerResult: reply.report,
  useTime: seconds,
  createTime,
});

export default calls({
  'GET /api/exam/userDoqueRecord/page/:page/:size': (call) => {
    const all = studyRecords(call).practices.where({ userOpenid: call.owner() });
    return call.page(all.filter(({ bank }) => initialBanks.includes(bank)).map(listed));
  },

  'GET /api/exam/userDoqueRecord/getById/:id': (call) => {
    const { answers } = studyRecords(call);
    const practice = call.owned(practices);
    const rightAnswers = new Map(
      practice.reply.answers.map(({ queId, rightAnswer }) => [queId, rightAnswer]),
    );
    const userAns = answers
      .where({ practice: practice.id })
      .reverse()
      .map(({ queId, letter, right, seconds }) => ({
        queId,
        userAnswer: letter,
        rightAnswer: rightAnswers.get(queId),
        ifRight: right ? 1 : 0,
        answerTime: seconds,
      }));
    return { ...listed(practice), userAns };
  },
});
