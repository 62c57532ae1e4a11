// The teachers' rankings of the year, and the warning about a teacher's recent bad ratings.
import { ENGLISH, type JobType } from '@/features/essays/job';
import type { RankRow, TeacherRankInfo } from '@/features/essays/pay';
import { chinaDate, DateAddDay, inChina } from '@/utils/dateUtils';
import { calls, type Call } from '../../call';
import { earnings, ownTeacherId } from './essayPay';
import { ratings } from './essayRounds';
import { teachers } from './essayTeachers';

const WARNING_DAYS = 30;

/**
 * A rating is bad when its two stars average 2 or less: 1.5 and 2.5 count, 2 and 2.5 do not.
 * Without `tchOpenid` the ratings of all teachers come back, which `ranking` then splits by
 * teacher.
 */
const badRatings = (call: Call, type: JobType, since: Date, tchOpenid?: string) =>
  call
    .records(ratings)
    .where({ evaType: type === 'fine' ? 1 : 2, tchOpenid })
    .filter(
      ({ profIndex, resIndex, ratedAt }) => (profIndex + resIndex) / 2 <= 2 && ratedAt >= since.getTime(),
    );

/** The teachers who have earned an essay this year, with the most essays first. Equal counts share a place. */
function ranking(call: Call, type: JobType, own: string): RankRow[] {
  const newYear = chinaDate(inChina(call.now).year, 1, 1);
  const corrected = call
    .records(earnings)
    .where({ type })
    .filter(({ passedAt }) => passedAt >= newYear.getTime())
    .map(({ userOpenid: tchOpenid, apprType }) => ({ tchOpenid, apprType }));
  const bad = badRatings(call, type, newYear);
  // English essays are left out of the fine ranking, for corrections and bad ratings alike, so a
  // teacher with nothing but English ones drops out below.
  const count = (records: { tchOpenid: string; apprType: string }[], tchOpenid: string) =>
    records.filter((one) => one.tchOpenid === tchOpenid && (type === 'simple' || one.apprType !== ENGLISH))
      .length;

  const rows = call
    .records(teachers)
    .where()
    .reverse()
    .map(({ tchOpenid, tchName }) => ({
      tchName,
      corNum: count(corrected, tchOpenid),
      badNUm: count(bad, tchOpenid),
      ifTchSelf: Number(tchOpenid === own),
    }))
    .filter(({ corNum }) => corNum > 0)
    .sort((a, b) => b.corNum - a.corNum || a.badNUm - b.badNUm);
  // Counts of 9, 7, 7 and 4 give places 1, 2, 2 and 4. Fewer bad ratings move a row up among
  // equals but leave its place number unchanged.
  return rows.map((row) => ({ ...row, rank: 1 + rows.findIndex(({ corNum }) => corNum === row.corNum) }));
}

function ownLine(rows: RankRow[]): TeacherRankInfo['fineOne'] {
  const own = rows.find(({ ifTchSelf }) => ifTchSelf);
  if (!own) return { corNum: 0, rank: undefined, rankPerStr: '' };
  // Rounded up, so place 2 of 3 rows gives 67%. `rows` holds at least the teacher's own row here,
  // so the divisor is never zero.
  return { corNum: own.corNum, rank: own.rank, rankPerStr: `${Math.ceil((100 * own.rank) / rows.length)}%` };
}

export default calls({
  'GET /api/essay/teacher/getCorTchRank': (call): TeacherRankInfo => {
    const own = ownTeacherId(call);
    const simpleList = ranking(call, 'simple', own);
    const fineList = ranking(call, 'fine', own);
    return { simpleList, fineList, simpleOne: ownLine(simpleList), fineOne: ownLine(fineList) };
  },

  'GET /api/essay/correctEvaluate/getJobWarningNum': (call) => {
    // Counts back 30 days from now, across New Year too, unlike the rankings. English ratings are
    // reported separately here instead of being dropped.
    const bad = badRatings(call, 'fine', DateAddDay(call.now, -WARNING_DAYS), ownTeacherId(call));
    const english = bad.filter(({ apprType }) => apprType === ENGLISH).length;
    return { other_chinese: bad.length - english, english_two: english };
  },
});
