// One student's goals for this week and the last.
import type { WeeklyGoals } from '@/features/planner/weeklyGoals';
import { DateAddDay, FirstDayInThisWeek, formatTime1 } from '@/utils/dateUtils';

/**
 * The position counts the weeks back, so a new week goes to the front.
 */
const newestFirst: WeeklyGoals[] = [
  {
    math: '学完强化课的数列和不等式\n每天做 25 道章节练习\n周六前重做本周的全部错题',
    logic: '形式逻辑正确率达到 80%',
    write: '完成一篇论证有效性分析',
    english: '背 350 个单词，精读 4 篇阅读',
    other: '',
  },
  {
    math: '复习应用题的六类模型',
    logic: '每天一练，不间断',
    write: '',
    english: '背 300 个单词',
    other: '跑步三次，23:30 前睡觉',
  },
];

/**
 * The position gives both the id and the date: the second entry gets id 2 and starts 7 days before
 * the first day of this week.
 */
export const sampleWeeklyGoals = (now: Date) =>
  newestFirst.map((goals, weeksAgo) => ({
    id: weeksAgo + 1,
    userOpenid: 'qrv100001',
    weekStart: formatTime1(DateAddDay(FirstDayInThisWeek(now), -7 * weeksAgo)),
    goals,
  }));
