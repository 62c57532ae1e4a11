// What a tutor sees of a student's mock exams: the latest wrong answers, and the trend of scores and ranks.
import type { RecentPaperErrors, StudentExamTrend } from '@/features/staff/staffViews';
import { isSubjective } from '@/questions/bank/question';
import { calls, type Call } from '../../call';
import { tutoredStudent } from '../../plan/tutorLinks';
import { paperOf } from '../../catalogue/exams/papers';
import { questionById } from '../banks/banks';
import { rankOf } from './paperRanks';
import { paperRecords, scoredName, type PaperAnswer } from './paperRecords';

/** The newest comes first. */
const mockExamsOf = (call: Call) =>
  call.records(paperRecords).where({ userOpenid: tutoredStudent(call, 'userOpenid'), examType: 3 });

/**
 * A question that the banks do not have still gets an entry, with an empty chapter and section.
 */
function placeOf({ queId, subject }: PaperAnswer) {
  const { chapter = '', section = '' } = questionById(queId) ?? {};
  return { id: queId, subject, chapter, section };
}

/**
 * The cut to two sittings comes before the marking is looked at, so a sitting without mistakes
 * stays, with an empty list. Only a score of exactly 0 counts as an error; a partly earned one
 * does not.
 */
const recentErrors = (call: Call): RecentPaperErrors[] =>
  mockExamsOf(call)
    .slice(0, 2)
    .map(({ paperName, userAns }) => ({
      paperName,
      errorQueSelect: userAns.filter((answer) => !isSubjective(answer) && answer.score === 0).map(placeOf),
    }));

/**
 * Expects the oldest value first: 120 then 131 gives 11. A single value is compared with itself
 * and gives 0, as does an empty list.
 */
function lastChange(values: number[]): number {
  const [latest = 0, before = latest] = values.toReversed();
  return latest - before;
}

/** The request's `paperName` is the subject of the papers. */
function trend(call: Call): StudentExamTrend | null {
  // The sittings arrive newest first. They are turned round because the lists run from old to new,
  // which `lastChange` relies on. The filter has already made a new array, so reversing in place
  // leaves the fetched one alone.
  const exams = mockExamsOf(call)
    .filter(({ paperId }) => paperOf(paperId)?.subject === call.text('paperName'))
    .reverse();
  if (exams.length === 0) return null;
  const scoreList = exams.map(({ paperScore }) => paperScore);
  const rankList = exams.map((sat) => rankOf(call, sat).examRank);
  return {
    nameList: exams.map(scoredName),
    scoreList,
    rankList,
    scoreChange: lastChange(scoreList),
    rankChange: lastChange(rankList),
  };
}

export default calls({
  'GET /api/exam/userTest/twoTestByOpenid': recentErrors,
  'GET /api/exam/userTest/getStuTestData': trend,
});
