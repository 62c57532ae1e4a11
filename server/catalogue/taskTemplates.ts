// The planner's task templates, and the recommended plans that are made of them.
import type { RecommendedPlan, TaskTemplate } from '@/features/planner/taskTemplate';
import type { PlanTask } from '@/features/planner/userPlan';

export const taskIcon = '/static/images/task.svg';

/**
 * A string's position in this list is the task type of its names, from 0 to 2. Names are split at
 * spaces, so none may contain one, and the first piece of the joined string must keep its trailing
 * space.
 */
const templateNames = [
  '数学基础课 数学强化课 数学真题精讲 逻辑基础课 形式逻辑专题课 论证逻辑专题课 写作基础课 论证有效性分析精讲 ' +
    '论说文立意训练 背英语单词 英语长难句精读 英语阅读精讲 英语作文模板整理 复习课堂笔记 整理数学公式 会计专业课自习 时政热点速览',
  '数学章节练习 数学真题套卷 逻辑每日一练 逻辑真题套卷 英语阅读真题 英语完形填空 错题重做 管综全真模考',
  '每周复盘 整理错题本 了解目标院校 运动放松',
];

/**
 * The ids start at 100, 200 and 300, so '错题重做', the seventh name of the second group, gets 206.
 * Inserting a name in the middle shifts the ids after it.
 */
export const taskTemplates: TaskTemplate[] = templateNames.flatMap((names, taskType) =>
  names
    .split(' ')
    .map((taskName, index) => ({ id: 100 * (taskType + 1) + index, taskName, taskType, taskIcon })),
);

export const templateNamed = (name: string) => taskTemplates.find(({ taskName }) => taskName === name);

/** If no template has this name, the result is a custom task. */
function task(startTime: string, taskName: string, continueTime: number, questionNum = 0): PlanTask {
  // Type 0 is valid, so this needs `??` rather than `||`. '朗读范文' has no template and gets type 3.
  const taskType = templateNamed(taskName)?.taskType ?? 3;
  return { taskName, startTime, continueTime, taskType, finish: false, taskIcon, timecost: 0, questionNum };
}

/**
 * The days below share this one object, so changing it in place would change them all.
 */
const words = task('07:30', '背英语单词', 45);
export const mathDay = [
  words,
  task('09:00', '数学强化课', 120),
  task('14:00', '数学章节练习', 90, 25),
  task('19:30', '整理错题本', 60),
];
export const logicDay = [
  words,
  task('09:30', '形式逻辑专题课', 90),
  task('14:30', '逻辑每日一练', 60, 30),
  task('20:00', '朗读范文', 45),
];
export const englishDay = [
  words,
  task('10:00', '英语长难句精读', 90),
  task('15:00', '英语阅读真题', 75, 20),
  task('18:00', '运动放松', 45),
];
export const examDay = [task('08:30', '管综全真模考', 180, 55), task('15:00', '每周复盘', 60)];
/**
 * Three tasks overlap: from 10:00 to 10:30 all of them are running.
 */
export const crowdedDay = [
  words,
  task('09:00', '写作基础课', 120),
  task('09:30', '和研友讨论立意', 60),
  task('10:00', '错题重做', 90, 15),
];
/**
 * The last task runs past midnight, until 00:30.
 */
export const lateDay = [...logicDay, task('23:00', '复习课堂笔记', 90)];

/**
 * An empty list within `days` is a day without tasks, while the last plan has no days at all.
 */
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
