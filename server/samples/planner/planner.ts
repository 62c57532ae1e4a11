// The planner's samples: task templates, recommended plans, and the day plans and task history of some students.
import type { RecommendedPlan, TaskHistoryEntry, TaskTemplate } from '@/features/planner/taskTemplate';
import {
  newUserPlan,
  numbered,
  planInstant,
  type PlanTask,
  type UserPlan,
} from '@/features/planner/userPlan';
import { DateAddDay, formatTime1, inChina } from '@/utils/dateUtils';
import { chance } from '../chance';
import { activeStudents } from './tutorLinks';

const taskIcon = '/static/images/task.svg';

const templateNames = [
  '数学基础课 数学强化课 数学真题精讲 逻辑基础课 形式逻辑专题课 论证逻辑专题课 写作基础课 论证有效性分析精讲 ' +
    '论说文立意训练 背英语单词 英语长难句精读 英语阅读精讲 英语作文模板整理 复习课堂笔记 整理数学公式 会计专业课自习 时政热点速览',
  '数学章节练习 数学真题套卷 逻辑每日一练 逻辑真题套卷 英语阅读真题 英语完形填空 错题重做 管综全真模考',
  '每周复盘 整理错题本 了解目标院校 运动放松',
];

export const taskTemplates: TaskTemplate[] = templateNames.flatMap((names, taskType) =>
  names
    .split(' ')
    .map((taskName, index) => ({ id: 100 * (taskType + 1) + index, taskName, taskType, taskIcon })),
);

const templateNamed = (name: string) => taskTemplates.find(({ taskName }) => taskName === name);

/** A name that no template has makes a custom task. */
function task(startTime: string, taskName: string, continueTime: number, questionNum = 0): PlanTask {
  const taskType = templateNamed(taskName)?.taskType ?? 3;
  return { taskName, startTime, continueTime, taskType, finish: false, taskIcon, timecost: 0, questionNum };
}

const words = task('07:30', '背英语单词', 45);
const mathDay = [
  words,
  task('09:00', '数学强化课', 120),
  task('14:00', '数学章节练习', 90, 25),
  task('19:30', '整理错题本', 60),
];
const logicDay = [
  words,
  task('09:30', '形式逻辑专题课', 90),
  task('14:30', '逻辑每日一练', 60, 30),
  task('20:00', '朗读范文', 45),
];
const englishDay = [
  words,
  task('10:00', '英语长难句精读', 90),
  task('15:00', '英语阅读真题', 75, 20),
  task('18:00', '运动放松', 45),
];
const examDay = [task('08:30', '管综全真模考', 180, 55), task('15:00', '每周复盘', 60)];
const crowdedDay = [
  words,
  task('09:00', '写作基础课', 120),
  task('09:30', '和研友讨论立意', 60),
  task('10:00', '错题重做', 90, 15),
];
const lateDay = [...logicDay, task('23:00', '复习课堂笔记', 90)];

export const recommendedPlans: (RecommendedPlan & { days: PlanTask[][] })[] = [
  {
    id: 1,
    planName: '三天找回状态',
    planImg: '/static/sample/plan-1.svg',
    days: [mathDay, logicDay, englishDay],
  },
  {
    id: 2,
    planName: '七天强化冲刺',
    planImg: '/static/sample/plan-2.svg',
    days: [mathDay, logicDay, englishDay, [], mathDay, logicDay, examDay],
  },
  { id: 3, planName: '复试准备计划', planImg: '/static/sample/plan-3.svg', days: [] },
];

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
  const sinceMonday = (inChina(now).weekday + 6) % 7;
  const fourWeeks = [...usualWeek, ...usualWeek, ...usualWeek, ...usualWeek];
  const plans = [
    ...fourWeeks.map((tasks, index) => {
      const offset = index - 21 - sinceMonday;
      return samplePlan(lin, now, offset, offset === 0 && tasks.length < 4 ? mathDay : tasks);
    }),
    ...[logicDay, mathDay, englishDay, mathDay, examDay, logicDay, englishDay].map((tasks, index) =>
      samplePlan(chen, now, index - 6, tasks),
    ),
    ...activeStudents.flatMap((student, index) =>
      [-2, -1, 0].map((offset) => {
        const tasks = usualWeek[(index + offset + 2) % 6] ?? [];
        return samplePlan(student, now, offset, index < 6 ? tasks : tasks.slice(0, 3));
      }),
    ),
  ];
  return plans.map((plan, index) => ({ ...plan, id: index + 1 }));
}

export const sampleTaskHistory = (now: Date): TaskHistoryEntry[] =>
  ['整理错题本', '朗读范文', '逻辑每日一练', '数学强化课', '和研友讨论立意', '背英语单词'].map(
    (taskName, index) => {
      const { id: taskId, taskType } = templateNamed(taskName) ?? { id: now.getTime() - index, taskType: 3 };
      return { id: index + 1, stuOpenid: lin.userOpenid, taskId, taskName, taskType, taskIcon };
    },
  );
