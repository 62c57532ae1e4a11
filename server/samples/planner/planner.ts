// The planner's samples: the day plans and the task history of some students.
import type { TaskHistoryEntry } from '@/features/planner/taskTemplate';
import {
  newUserPlan,
  numbered,
  planInstant,
  type PlanTask,
  type UserPlan,
} from '@/features/planner/userPlan';
import { DateAddDay, formatTime1, inChina } from '@/utils/dateUtils';
import {
  crowdedDay,
  englishDay,
  examDay,
  lateDay,
  logicDay,
  mathDay,
  taskIcon,
  templateNamed,
} from '../../catalogue/taskTemplates';
import { chance } from '../../chance';
import { activeStudents } from './tutorLinks';

/**
 * Each value takes its own second argument to chance, so time, score and picture are drawn
 * independently. With a draw of 0.4, a task planned for 50 minutes took 50 * (0.8 + 0.35 * 0.4) =
 * 47.
 */
function checkedIn(planned: PlanTask, seed: number): PlanTask {
  const allQuestion = Number(planned.questionNum);
  return {
    ...planned,
    finish: true,
    taskFinishTime: Math.round(Number(planned.continueTime) * (0.8 + 0.35 * chance(seed, 1))),
    allQuestion,
    rightNum: Math.round(allQuestion * (0.6 + 0.35 * chance(seed, 2))),
    taskImgList: allQuestion > 0 && chance(seed, 3) < 0.5 ? ['/static/sample/answer-sheet.svg'] : [],
  };
}

/** The plan for the day `offset` days from now. Most past tasks are checked in, and so is the first one of today. */
function samplePlan(
  student: { userOpenid: string; nickName: string },
  now: Date,
  offset: number,
  planned: PlanTask[],
): Omit<UserPlan, 'id'> {
  const planDate = formatTime1(DateAddDay(now, offset));
  const tasks = planned.map((one, index) => {
    // The seed tells tasks and days apart for up to ten tasks a day: the fourth task of two days
    // ago has -20 + 3 = -17. The student is not part of it, so two students share the draws for
    // the same day and position.
    const seed = 10 * offset + index;
    const dated = { ...one, pushTime: planInstant(planDate, one.startTime), cid: '' };
    const isDone = offset < 0 ? chance(seed) < 0.85 : offset === 0 && index === 0;
    return isDone ? checkedIn(dated, seed) : dated;
  });
  return newUserPlan(student, planDate, numbered(tasks));
}

const lin = { userOpenid: 'qrv100001', nickName: '林知夏' };
const chen = { userOpenid: 'qrv100004', nickName: '陈一鸣' };

/** The days from Monday to Sunday. */
const usualWeek = [mathDay, logicDay, crowdedDay, englishDay, lateDay, examDay, []];

export function sampleUserPlans(now: Date): UserPlan[] {
  // Counts the days since Monday, as a weekday of 1 gives 0 and a weekday of 0 gives 6.
  const sinceMonday = (inChina(now).weekday + 6) % 7;
  const fourWeeks = [...usualWeek, ...usualWeek, ...usualWeek, ...usualWeek];
  const plans = [
    ...fourWeeks.map((tasks, index) => {
      // Index 21 is this week's Monday, so the plans span three full weeks and the whole current
      // one. On a Wednesday the offsets run from -23 to 4.
      const offset = index - 21 - sinceMonday;
      // Today gets the mathematics day if its usual list has fewer than four tasks, as the empty
      // Sunday does.
      return samplePlan(lin, now, offset, offset === 0 && tasks.length < 4 ? mathDay : tasks);
    }),
    ...[logicDay, mathDay, englishDay, mathDay, examDay, logicDay, englishDay].map((tasks, index) =>
      samplePlan(chen, now, index - 6, tasks),
    ),
    ...activeStudents.flatMap((student, index) =>
      [-2, -1, 0].map((offset) => {
        // The remainder of 6 leaves out the empty seventh day. Student 5 gets index 7 % 6 = 1
        // today, the logic day.
        const tasks = usualWeek[(index + offset + 2) % 6] ?? [];
        return samplePlan(student, now, offset, index < 6 ? tasks : tasks.slice(0, 3));
      }),
    ),
  ];
  // The ids are given after the lists are joined, so they run on across the students.
  return plans.map((plan, index) => ({ ...plan, id: index + 1 }));
}

export const sampleTaskHistory = (now: Date): TaskHistoryEntry[] =>
  ['整理错题本', '朗读范文', '逻辑每日一练', '数学强化课', '和研友讨论立意', '背英语单词'].map(
    (taskName, index) => {
      // A task without a template takes the current milliseconds less its index, which keeps such
      // ids distinct within the list.
      const { id: taskId, taskType } = templateNamed(taskName) ?? { id: now.getTime() - index, taskType: 3 };
      return { id: index + 1, stuOpenid: lin.userOpenid, taskId, taskName, taskType, taskIcon };
    },
  );
