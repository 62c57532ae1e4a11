// A student's study time and question count for a day, and the rankings by these two figures.
import { DateAddDay, formatTime2 } from '@/utils/dateUtils';
import { grouped, sum } from '@/utils/lists';
import { accounts } from '../../accounts';
import { calls, refuse, type Call } from '../../call';
import type { RecordStore } from '../../records';
import { classmatesOn, type Studied } from '../../catalogue/classmates';
import { secondsPassedOf } from '../../time';
import { scoreRate, type Answer } from '../practice/marking';
import { addStudyTime, lessonTimes } from './lessonTime';
import { latestOf, studyRecords } from './studyData';

function amount(given: Answer[], watched: { seconds: number }[], most: number) {
  const seconds = Math.min(most, sum([...given, ...watched].map((one) => one.seconds)));
  return { learnTime: Math.round(seconds / 60), queNum: given.length };
}

/** The seconds and questions of each student who has studied on the day. Every answer counts, repeats too. */
function totalsOn(call: Call, day: string) {
  const tallies = [
    ...studyRecords(call).answers.tally({ day }, { by: 'userOpenid', sum: 'seconds' }),
    ...call
      .records(lessonTimes)
      .where({ day })
      .map(({ userOpenid, seconds }) => ({ name: userOpenid, sum: seconds, count: 0 })),
  ];
  return grouped(tallies, ({ name }) => name).map(([name, those]) => ({
    name,
    sum: Math.min(secondsPassedOf(day, call.now), sum(those.map((tally) => tally.sum))),
    count: sum(those.map((tally) => tally.count)),
  }));
}

type Totals = ReturnType<typeof totalsOn>;

const keptFor = 60_000;
const keptTotals = new WeakMap<RecordStore, { days: string; at: number; totals: Totals }>();

/**
 * Every visit to 我的 asks for the ranking of seven days. Only late reports still change the days that have passed, so
 * their totals are kept for a minute.
 */
function pastTotals(call: Call, past: string[]): Totals {
  if (past.length === 0) return [];
  const [days, at] = [past.join(), call.now.getTime()];
  const kept = keptTotals.get(call.store);
  if (kept?.days === days && Math.abs(at - kept.at) < keptFor) return kept.totals;
  const totals = past.flatMap((day) => totalsOn(call, day));
  keptTotals.set(call.store, { days, at, totals });
  return totals;
}

/** The newest day comes first. Accounts are read each time, so a deleted one is gone at once. */
function studiedOn(call: Call, [newest = '', ...past]: string[]): Studied[] {
  const daily = [...totalsOn(call, newest), ...pastTotals(call, past)];
  const nickNames = new Map(
    call
      .records(accounts)
      .where()
      .map((one) => [one.userOpenid, one.nickName]),
  );
  const students = grouped(daily, ({ name }) => name).flatMap(([userOpenid, those]) => {
    const nickName = nickNames.get(userOpenid);
    const seconds = sum(those.map((tally) => tally.sum));
    const queNum = sum(those.map((tally) => tally.count));
    return nickName === undefined
      ? []
      : { userOpenid, nickName, learnTime: Math.round(seconds / 60), queNum };
  });
  return [...students, ...classmatesOn([newest, ...past])];
}

const lastSevenDays = (now: Date) =>
  Array.from({ length: 7 }, (_, ago) => formatTime2(DateAddDay(now, -ago)));

const boardOf = (call: Call, days: string[], measure: 'learnTime' | 'queNum') =>
  studiedOn(call, days)
    .filter((studied) => studied[measure] > 0)
    .sort((one, other) => other[measure] - one[measure]);

/**
 * The caller's own entry comes first, followed by the whole ranking. `names` are the response's field names for the two
 * figures.
 */
function ranking(call: Call, days: string[], names: { learnTime: string; queNum: string }) {
  const measure = call.number('type') === 1 ? 'learnTime' : 'queNum';
  const asking = call.owner();
  const board = boardOf(call, days, measure).map(({ userOpenid, nickName, [measure]: value }, index) => ({
    // An account id is also a sign-in name, so the ranking shows only the caller's own.
    userOpenid: userOpenid === asking ? userOpenid : '',
    nickName,
    rank: index + 1,
    [names[measure]]: value,
  }));
  const own = board.filter(({ userOpenid }) => userOpenid === asking);
  return board.length > 0 ? [...own, ...board] : '当天不存在';
}

export default calls({
  // Questions and their time are counted from the stored answers, so only the time in lessons is taken from this
  // request.
  'POST /api/exam/studyRecord/add': (call) => {
    const userOpenid = call.owner();
    const seconds = Math.round(call.number('learnTime') * 60);
    if (seconds < 0 || seconds > 24 * 3600) refuse('学习时长有误', 400);
    if (call.number('queNum') === 0) addStudyTime(call, userOpenid, seconds);
    return true;
  },

  'GET /api/exam/studyRecord/getByStudyDate': (call) => {
    const userOpenid = call.owner();
    const studyDate = call.text('studyDate');
    const given = studyRecords(call).answers.where({ userOpenid, day: studyDate });
    const watched = call.records(lessonTimes).where({ userOpenid, day: studyDate });
    if (given.length === 0 && watched.every(({ seconds }) => seconds === 0)) return null;
    return {
      userOpenid,
      studyDate,
      ...amount(given, watched, secondsPassedOf(studyDate, call.now)),
      queRate: scoreRate([...latestOf(given).values()]),
    };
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
    const given = studyRecords(call).answers.where({ userOpenid: call.owner() });
    const rate = scoreRate([...latestOf(given).values()]);
    return {
      totalQueNum: given.length,
      aveQueRate: rate === undefined ? '---' : `${Math.round(rate * 100)}%`,
    };
  },
});
