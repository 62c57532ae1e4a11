// The rules for a single task: when it counts as finished, and what its forms must contain.
import { finite, flag, number } from '@/api/read';
import { wholeCount } from '@/questions/bank/figures';
import { sum } from '@/utils/lists';
import type { PlanTask } from './userPlan';

export const isPlanTaskFinished = (task: Partial<PlanTask> | undefined): boolean => flag(task?.finish);

export const PRACTICE_TYPE = 1;

export const isPracticeTask = (task: Partial<PlanTask>): boolean => Number(task.taskType) === PRACTICE_TYPE;

/** Turns a type that was stored as a one-digit text into its number. */
export function normalizePlanTask(task: PlanTask): PlanTask {
  const { taskType } = task;
  return typeof taskType === 'string' && /^[0-3]$/.test(taskType.trim())
    ? { ...task, taskType: Number(taskType) }
    : task;
}

/** The minutes of a day. No task, check-in or plan is longer, nor does it have more than one question a minute. */
const mostOfDay = 24 * 60;

const lengthError = (minutes: number): string =>
  minutes > mostOfDay ? `时长不能超过一天（${mostOfDay} 分钟）` : '';

function countError(value: unknown): string {
  const count = wholeCount(value);
  if (count === undefined) return '做题数量需为非负整数';
  return count > mostOfDay ? `一天的做题数量不能超过 ${mostOfDay} 题` : '';
}

/** The message for a day's list that holds more than a day can, or an empty text. A list that was longer may shrink. */
export function dayError(tasks: PlanTask[], before: PlanTask[] = []): string {
  const isTooMuch = (amountOf: (task: PlanTask) => unknown) => {
    const total = (all: PlanTask[]) => sum(all.map((task) => number(amountOf(task))));
    return total(tasks) > Math.max(mostOfDay, total(before));
  };
  if (isTooMuch(({ continueTime }) => continueTime)) return '一天的任务合计不能超过 24 小时';
  return isTooMuch(({ questionNum }) => questionNum) ? countError(mostOfDay + 1) : '';
}

function editError(form: Partial<PlanTask>, isPractice: boolean): string {
  if (!form.taskName?.trim()) return '请输入计划名称';
  if (!/^([01]\d|2[0-3]):[0-5]\d$/.test(form.startTime ?? '')) return '请选择有效的开始时间';
  const minutes = finite(form.continueTime) ?? 0;
  if (minutes <= 0) return '持续时间需大于 0 分钟';
  return lengthError(minutes) || (isPractice ? countError(form.questionNum) : '');
}

function checkinError(form: Partial<PlanTask>, isPractice: boolean): string {
  const minutes = finite(form.taskFinishTime) ?? -1;
  if (minutes < 0) return '请输入有效的完成时长';
  const mistake = lengthError(minutes) || (isPractice ? countError(form.allQuestion) : '');
  if (mistake || !isPractice) return mistake;
  const right = wholeCount(form.rightNum);
  return right !== undefined && right <= Number(form.allQuestion) ? '' : '正确数量需在 0 与做题总数之间';
}

/** Returns the message for the form's first mistake, or an empty text when it has none. */
export const validatePlanTaskForm = (
  mode: 'edit' | 'checkin',
  form: Partial<PlanTask>,
  task: Partial<PlanTask> = {},
): string => (mode === 'edit' ? editError : checkinError)(form, isPracticeTask(task));

/** Like `validatePlanTaskForm`, for a new task, in whose form nothing has been chosen at first. */
export function newTaskError(task: PlanTask): string {
  if (isPracticeTask(task) && !wholeCount(task.questionNum)) return '做题数量不能为0';
  if (!task.taskName.trim() || !task.startTime || !task.continueTime) return '请将目标填写完整';
  return validatePlanTaskForm('edit', task, task);
}
