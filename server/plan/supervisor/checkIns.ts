// The check-in calendar and the rankings. Both count a task on the day on which the member worked on it.
import type { MonthCheckIn } from '@/features/supervisor/reports';
import { formatTime2, inChina } from '@/utils/dateUtils';
import { accounts } from '../../accounts';
import { calls, type Call } from '../../call';
import { classmatesOn } from '../../catalogue/classmates';
import { dayIn } from '../../sentDates';
import { activeMember, members } from './members';
import { finishedInMonth } from './periods';
import { figuresOf } from './plans';
import { addDays } from './stages';

const placesShown = 50;

/** The days must be sorted and distinct. */
function longestRun(days: string[]): number {
  // An empty list gives 0. The days 03-01, 03-02 and 03-04 give the runs 1, 2 and 1, so the result
  // is 2. The first day has no predecessor and therefore starts a run of 1.
  let [longest, run] = [0, 0];
  for (const [index, day] of days.entries()) {
    run = days[index - 1] === addDays(day, -1) ? run + 1 : 1;
    longest = Math.max(longest, run);
  }
  return longest;
}

function monthCheckIn(call: Call): MonthCheckIn {
  const tasks = finishedInMonth(call, activeMember(call).userOpenid, dayIn(call, 'today'));
  // Several tasks on one day count as one check-in, and tasks without a result drop out. The year
  // comes first in these texts, so a plain sort puts them in the order of time that `longestRun`
  // needs.
  const days = [...new Set(tasks.flatMap(({ result }) => result?.day ?? []))].sort();
  return {
    continueDays: longestRun(days),
    taskNum: figuresOf(tasks).completedTaskCount,
    punchDates: days.map((day) => day.replaceAll('-', '/')),
  };
}

/**
 * A row carries both figures, so the same rows serve both rankings. `rankingBy` sends only the one
 * that was asked for.
 */
interface Ranked {
  nickName: string;
  studyTimeMin: number;
  finishTaskCount: number;
}

/** The sample classmates have no plans, so every five of their questions stand for a task of about half an hour. */
function classmateRows(now: Date): Ranked[] {
  // Goes back from today to the first of the month: on the 9th, `ago` runs from 0 to 8. This gives
  // the classmates the same period as the members.
  const days = Array.from({ length: inChina(now).day }, (_, ago) => addDays(formatTime2(now), -ago));
  return classmatesOn(days).map(({ nickName, learnTime, queNum }) => {
    // With 23 questions and a `learnTime` of 40, a classmate gets round(4.6) = 5 tasks and 40 + 25
    // * 5 = 165 minutes.
    const finishTaskCount = Math.round(queNum / 5);
    return { nickName, finishTaskCount, studyTimeMin: learnTime + 25 * finishTaskCount };
  });
}

function memberRows(call: Call): Ranked[] {
  return call
    .records(members)
    .where({ isVip: 1 })
    .map(({ userOpenid, nickName }) => {
      const figures = figuresOf(finishedInMonth(call, userOpenid, formatTime2(call.now)));
      // A nickname of nothing but spaces counts as missing. The account's name then takes its
      // place, or the general word if there is no account.
      return {
        nickName: nickName.trim() || (call.records(accounts).find({ userOpenid })?.nickName ?? '同学'),
        studyTimeMin: figures.actualDurationMin,
        finishTaskCount: figures.completedTaskCount,
      };
    });
}

const rankingBy = (figure: 'studyTimeMin' | 'finishTaskCount') => (call: Call) => {
  activeMember(call);
  // Rows with a zero are dropped, so a ranking can be shorter than the limit or empty. The sort is
  // stable and members are listed first, so a member stands before a classmate with an equal
  // figure.
  return [...memberRows(call), ...classmateRows(call.now)]
    .filter((row) => row[figure] > 0)
    .sort((one, other) => other[figure] - one[figure])
    .slice(0, placesShown)
    .map((row) => ({ nickName: row.nickName, [figure]: row[figure] }));
};

export default calls({
  'GET /api/aiSupervisor/punchData/getCurrentMonthContinueDays': monthCheckIn,
  'GET /api/aiSupervisor/rank/studyTime': rankingBy('studyTimeMin'),
  'GET /api/aiSupervisor/rank/finishTask': rankingBy('finishTaskCount'),
});
