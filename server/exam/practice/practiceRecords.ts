// The practices that a student of the initial examination has handed in.
import { sum } from '@/utils/lists';
import { calls, type Call } from '../../call';
import { banks } from '../banks/banks';
import type { Practice } from './marking';
import { newestPractices, practices, studyRecords } from '../study/studyData';

const initialBanks = banks.filter(({ classify }) => classify === '考研初试');

const listed = ({ id, userOpenid, recordName, bank, reply, seconds, createTime }: Practice) => ({
  id,
  userOpenid,
  recordName,
  subject: bank,
  answerResult: reply.report,
  useTime: seconds,
  createTime,
});

/** Only the practices up to the end of the requested page are read. */
function listPractices(call: Call) {
  const userOpenid = call.owner();
  // The tally yields one count per bank name. Only the counts of initial banks are added up,
  // because a student's practices of other banks must not lengthen this list.
  const counts = studyRecords(call).practices.tally({ userOpenid }, { by: 'bank', sum: 'seconds' });
  const total = sum(
    counts.filter(({ name }) => initialBanks.some((bank) => bank.name === name)).map(({ count }) => count),
  );
  // Skipped practices are fetched as well and then cut off: for 10 practices after 20 skipped
  // ones, the newest 30 are read and the first 20 dropped.
  const read = (count: number, skipped: number) =>
    newestPractices(call, userOpenid, initialBanks, skipped + count)
      .slice(skipped)
      .map(listed);
  return call.pageFrom(read, total);
}

export default calls({
  'GET /api/exam/userDoqueRecord/page/:page/:size': listPractices,

  'GET /api/exam/userDoqueRecord/getById/:id': (call) => {
    const { answers } = studyRecords(call);
    const practice = call.owned(practices);
    // Stored answers hold the student's letter but not the right one, so that is looked up by
    // question id in the reply kept with the practice.
    const rightAnswers = new Map(
      practice.reply.answers.map(({ queId, rightAnswer }) => [queId, rightAnswer]),
    );
    // The store gives a practice's answers last one first, so reversing restores the order of the
    // hand-in.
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
