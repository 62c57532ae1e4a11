// Adds up what a student has checked in, for a tutor's page and for the service's list of study times.
import { number } from '@/api/read';
import { isPlanTaskFinished, isPracticeTask } from '@/features/planner/planTaskRules';
import type { PlanTask, UserPlan } from '@/features/planner/userPlan';
import { grouped, sum } from '@/utils/lists';

export interface PlanTotals {
  /** The minutes for each task name, in the order in which the names first appear. */
  entries: { name: string; minutes: number }[];
  minutes: number;
  questions: number;
  /** The share of right answers as a whole percentage; 0 without questions. */
  rate: number;
}

const total = (tasks: PlanTask[], field: 'taskFinishTime' | 'allQuestion' | 'rightNum') =>
  sum(tasks.map((task) => Math.trunc(number(task[field]))));

/** Only finished tasks count, and only practice tasks add questions. */
export function planTotals(plans: Pick<UserPlan, 'stuAllgoal'>[]): PlanTotals {
  const finished = plans.flatMap(({ stuAllgoal }) => stuAllgoal).filter(isPlanTaskFinished);
  const practised = finished.filter(isPracticeTask);
  const questions = total(practised, 'allQuestion');
  return {
    entries: grouped(finished, ({ taskName }) => taskName).map(([name, tasks]) => ({
      name,
      minutes: total(tasks, 'taskFinishTime'),
    })),
    minutes: total(finished, 'taskFinishTime'),
    questions,
    rate: questions > 0 ? Math.round((100 * total(practised, 'rightNum')) / questions) : 0,
  };
}
