// The figures that the exam list shows about the mock exams that a student has sat.
import { isSubjective } from '@/questions/bank/question';
import { readDate } from '@/utils/dateUtils';
import { calls, type Call } from '../../call';
import { keptPaper } from './keptPapers';
import { pastPapers } from './mockPapers';
import { beaten, rankOf } from './paperRanks';
import { paperRecords, scoredName } from './paperRecords';
import { withStatistics } from '../banks/questionStatistics';

/**
 * The lookup joins the owner with the paper, so a paper that the owner has not sat gives
 * undefined, and both requests that use it build their reply on that.
 */
const ofPaper = (call: Call) =>
  call.records(paperRecords).find({ userOpenid: call.owner(), paperId: call.number('paperId') });

function report(call: Call) {
  const mocks = call.records(paperRecords).where({ userOpenid: call.owner(), examType: 3 });
  // This relies on the records coming newest first: the first one counts as the latest, whatever
  // period is asked for, and the period's list is reversed to run from oldest to newest.
  const [latest] = mocks;
  const [from, until] = [readDate(call.text('startTime')), readDate(call.text('endTime'))];
  // An end of 10:30:00 becomes 10:30:59, so a record created at 10:30:40 still falls into the
  // period.
  until.setSeconds(59);
  const inPeriod = mocks
    .filter(({ createTime }) => readDate(createTime) >= from && readDate(createTime) <= until)
    .reverse();
  // The period's three lists share one order, so the same index in each belongs to the same exam.
  return {
    ...(latest && {
      latestTest: {
        paperScore: latest.paperScore,
        overallIsUp: Number(latest.isCorrect === 1),
        ...rankOf(call, latest),
      },
    }),
    ...(inPeriod.length > 0 && {
      examName: inPeriod.map(scoredName),
      scoreList: inPeriod.map(({ paperScore }) => paperScore),
      successList: inPeriod.map((sat) => beaten(call, sat)),
    }),
  };
}

/** The questions of the last two papers that the fewest students got right, with the caller's own answers. */
function mostMissed(call: Call) {
  const userOpenid = call.owner();
  const questions = pastPapers(call.now)
    .slice(0, 2)
    .map((paper) => keptPaper(call.store, paper))
    .flatMap((paper) => {
      // Without a record of this paper the list is empty, and every `userAnswer` below becomes an
      // empty string.
      const own = call.records(paperRecords).find({ userOpenid, paperId: paper.id })?.userAns ?? [];
      return withStatistics(call, paper.questions)
        .filter((question) => !isSubjective(question))
        .map(({ id, key, section, subject, accuracy }) => ({
          paperName: paper.name,
          section,
          accuracy: Math.round(1000 * accuracy) / 10,
          queId: id,
          subject,
          examTag: paper.examTag,
          userAnswer: own.find((answer) => answer.key === key)?.userAnswer ?? '',
        }));
    });
  // A question that is in both papers is kept once, with the row of the second paper, because a
  // later entry of the Map replaces an earlier one with the same id.
  const once = [...new Map(questions.map((question) => [question.queId, question])).values()];
  return once.sort((one, other) => one.accuracy - other.accuracy).slice(0, 5);
}

export default calls({
  'GET /api/exam/userTest/getUserTestByPaperId': (call) => {
    const sat = ofPaper(call);
    return sat && { id: sat.id };
  },
  'GET /api/exam/userTest/adjUserTest': (call) => ofPaper(call) !== undefined,
  'GET /api/exam/userTest/getUserTestDataByTimePeriod': report,
  'GET /api/exam/userTest/findTwoPaperTestAccuracy': mostMissed,
});
