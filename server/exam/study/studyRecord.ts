// A student's study time and question count for a day, and the rankings by these two figures.
import { DateAddDay, formatTime2 } from '@/utils/dateUtils';
import { grouped, sum } from '@/utils/lists';
import { accounts, formerUser } from '../../accounts';
import { calls, refuse, type Call } from '../../call';
import type { RecordStore } from '../../records';
import { classmatesOn, type Studied } from '../../catalogue/classmates';
import { secondsPassedOf } from '../../time';
import { everyQuestion } from '../banks/banks';
import { addSentTime } from '../practice/keepAnswers';
import { scoreRate } from '../practice/marking';
import { answerCounts, answeredBy } from './answerCounts';
import { latestAnswersTo, studyRecords } from './studyData';
import { addStudyTime, minutesOn, studyDays } from './studyTime';

interface Totals {
  userOpenid: string;
  seconds: number;
  queNum: number;
}

/** The seconds and questions of the students who have studied on the day. A student may be named twice. */
function totalsOn(call: Call, day: string): Totals[] {
  const most = secondsPassedOf(day, call.now);
  return [
    ...call
      .records(studyDays)
      .tally({ day }, { by: 'userOpenid', sum: 'seconds' })
      .map(({ name, sum }) => ({ userOpenid: name, seconds: Math.min(most, sum), queNum: 0 })),
    ...call
      .records(answerCounts)
      .tally({ day }, { by: 'userOpenid', sum: 'queNum' })
      .map(({ name, sum }) => ({ userOpenid: name, seconds: 0, queNum: sum })),
  ];
}

const keptFor = 60_000;
const keptTotals = new WeakMap<RecordStore, { days: string; at: number; totals: Totals[] }>();

/**
 * Every visit to 我的 asks for the ranking of seven days. Only late reports still change the days that have passed, so
 * their totals are kept for a minute.
 */
function pastTotals(call: Call, past: string[]): Totals[] {
  if (past.length === 0) return [];
  const [days, at] = [past.join(), call.now.getTime()];
  const kept = keptTotals.get(call.store);
  if (kept?.days === days && Math.abs(at - kept.at) < keptFor) return kept.totals;
  const totals = past.flatMap((day) => totalsOn(call, day));
  keptTotals.set(call.store, { days, at, totals });
  return totals;
}

/** The newest day comes first. Only the invented classmates have their names already. */
function studiedOn(
  call: Call,
  [newest = '', ...past]: string[],
): (Omit<Studied, 'nickName'> & { nickName?: string })[] {
  const daily = [...totalsOn(call, newest), ...pastTotals(call, past)];
  const students = grouped(daily, ({ userOpenid }) => userOpenid).map(([userOpenid, those]) => ({
    userOpenid,
    learnTime: Math.round(sum(those.map(({ seconds }) => seconds)) / 60),
    queNum: sum(those.map((total) => total.queNum)),
  }));
  return [...students, ...classmatesOn([newest, ...past])];
}

const lastSevenDays = (now: Date) =>
  Array.from({ length: 7 }, (_, ago) => formatTime2(DateAddDay(now, -ago)));

const boardOf = (call: Call, days: string[], measure: 'learnTime' | 'queNum') =>
  studiedOn(call, days)
    .filter((studied) => studied[measure] > 0)
    .sort((one, other) => other[measure] - one[measure]);

/** A student behind these learns only her own place. */
const placesSent = 300;

/**
 * The caller's own entry comes first, followed by the ranking. `names` are the response's field names for the two figures.
 */
function ranking(call: Call, days: string[], names: { learnTime: string; queNum: string }) {
  const measure = call.number('type') === 1 ? 'learnTime' : 'queNum';
  const asking = call.owner();
  const ranked = boardOf(call, days, measure).map((studied, index) => ({ ...studied, rank: index + 1 }));
  const known = call.records(accounts);
  const sent = ({ userOpenid, nickName, rank, [measure]: value }: (typeof ranked)[number]) => ({
    // An account id is also a sign-in name, so the ranking shows only the caller's own.
    userOpenid: userOpenid === asking ? userOpenid : '',
    nickName: nickName ?? known.find({ userOpenid })?.nickName ?? formerUser,
    rank,
    [names[measure]]: value,
  });
  const own = ranked.filter(({ userOpenid }) => userOpenid === asking);
  return ranked.length > 0 ? [...own, ...ranked.slice(0, placesSent)].map(sent) : '当天不存在';
}

/** The day's latest answer to each question. The others are not read, because written answers may be long. */
function latestOn(call: Call, userOpenid: string, day: string) {
  const { answers } = studyRecords(call);
  return answers.whole(answers.newestOfEach({ userOpenid, day }, { by: 'queId', read: 'day' }));
}

/** The minutes, the questions and their mean score on a day. The score is undefined as long as no answer was judged. */
export const studyOn = (call: Call, userOpenid: string, day: string) => ({
  learnTime: minutesOn(call, userOpenid, day),
  queNum: answeredBy(call, userOpenid, day),
  queRate: scoreRate(latestOn(call, userOpenid, day)),
});

export default calls({
  // Questions and their time are counted from the stored answers, so this request only adds the time in lessons, and that on
  // questions that were left without a hand-in.
  'POST /api/exam/studyRecord/add': (call) => {
    const userOpenid = call.owner();
    const seconds = Math.round(call.number('learnTime') * 60);
    if (seconds < 0 || seconds > 24 * 3600) refuse('学习时长有误', 400);
    if (call.number('queNum') === 0) addStudyTime(call, userOpenid, seconds);
    addSentTime(call);
    return true;
  },

  'GET /api/exam/studyRecord/getByStudyDate': (call) => {
    const userOpenid = call.owner();
    const studyDate = call.text('studyDate');
    const studied = studyOn(call, userOpenid, studyDate);
    return studied.queNum === 0 && studied.learnTime === 0 ? null : { userOpenid, studyDate, ...studied };
  },

  'GET /api/exam/studyRecord/rankTodayLearnTimeOrQueNum': (call) =>
    ranking(call, [call.text('studyDate')], { learnTime: 'learnTime', queNum: 'queNum' }),

  'GET /api/exam/studyRecord/rank7DaysLearnTimeOrQueNum': (call) =>
    ranking(call, lastSevenDays(call.now), { learnTime: 'sevenDaysLearnTime', queNum: 'sevenDaysQueNum' }),

  'GET /api/exam/studyRecord/getUserStudyRecord': (call) => {
    const asking = call.owner();
    const board = boardOf(call, lastSevenDays(call.now), 'queNum');
    const rank = board.findIndex(({ userOpenid }) => userOpenid === asking) + 1;
    return { rankStr: rank > 0 ? `第${rank}名` : '未上榜' };
  },

  'GET /api/exam/userChapData/getAccumulateDoQue': (call) => {
    const userOpenid = call.owner();
    const rate = scoreRate([...latestAnswersTo(call, userOpenid, everyQuestion).values()]);
    return {
      totalQueNum: answeredBy(call, userOpenid),
      aveQueRate: rate === undefined ? '---' : `${Math.round(rate * 100)}%`,
    };
  },
});
