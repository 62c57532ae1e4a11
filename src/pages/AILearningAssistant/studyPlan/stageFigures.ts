// Prepares the figures of the stage report for the screen.
import type { StageFigures, StageWeekPlan } from '@/features/supervisor/reports';
import { DateAddDay, daysBetween, formatNumber, inChina } from '@/utils/dateUtils';

export const subjects = [
  { key: 'math', name: '数学', colour: 'var(--fill-orange)', track: 'var(--pastel-orange)' },
  { key: 'logic', name: '逻辑', colour: 'var(--fill-blue)', track: 'var(--pastel-blue)' },
] as const;
export type Subject = (typeof subjects)[number];

/** The subjects for which the report has data. */
export const subjectsIn = (report: StageFigures) =>
  subjects.flatMap((subject) => {
    const data = report[`${subject.key}Data`];
    return data ? { ...subject, data } : [];
  });

export const weekOfSubject = (plan: StageWeekPlan, { key }: Subject) => ({
  goal: plan[`${key}WeekGoal`],
  queCount: plan[`${key}QueCount`],
  correctRate: plan[`${key}CorrectRate`],
  finishTaskCount: plan[`${key}FinishTaskCount`],
  totalTaskCount: plan[`${key}TotalTaskCount`],
  finishedLessonCount: plan[`${key}FinishedLessonCount`],
  lessons: plan[`${key}Points`],
});

/** Returns the filled part of a ring. A rate above 1 is a percentage, and any other is a fraction already. */
export function formatRate(rate = 0): number {
  const fraction = Math.max(0, Math.min(1, rate > 1 ? rate / 100 : rate));
  return Math.round(100 * fraction) / 100;
}

/** The whole days that are left, with at least two digits. */
export const countDownText = (examTime: number, now: number): string =>
  formatNumber(Math.max(0, Math.floor(daysBetween(new Date(now), new Date(examTime)))));

export const weekRangeText = (monday: Date): string =>
  [monday, DateAddDay(monday, 6)]
    .map(inChina)
    .map(({ month, day }) => `${month}月${day}日`)
    .join(' —— ');
