// The rules for a single task: when it counts as finished, and what its forms must contain.
import { finite, flag } from '@/api/read';
import { wholeCount } from '@/questions/bank/figures';
import type { PlanTask } from './userPlan';

export const isPlanTaskFinished = (task: Partial<PlanTask> | undefined): boolean => flag(task?.finish);

export const isPracticeTask = (task: Partial<PlanTask>): boolean => Number(task.taskType) === 1;

/** Turns a type that was stored as a one-digit text into its number. */
export function normalizePlanTask(task: PlanTask): PlanTask {
  const { taskType } = task;
  return typeof taskType === 'string' && /^[0-3]$/.test(taskType.trim())
    ? { ...task, taskType: Number(taskType) }
    : task;
}

function isCount(value: unknown, most = Infinity): boolean {
  const count = wholeCount(value);
  return count !== undefined && count <= most;
}

function editError(form: Partial<PlanTask>, isPractice: boolean): string {
  if (!form.taskName?.trim()) return '请输入计划名称';
  if (!/^([01]\d|2[0-3]):[0-5]\d$/.test(form.startTime ?? '')) return '请选择有效的开始时间';
  if ((finite(form.continueTime) ?? 0) <= 0) return '持续时间需大于 0 分钟';
  return isPractice && !isCount(form.questionNum) ? '做题数量需为非负整数' : '';
}

function checkinError(form: Partial<PlanTask>, isPractice: boolean): string {
  if ((finite(form.taskFinishTime) ?? -1) < 0) return '请输入有效的完成时长';
  if (!isPractice) return '';
  if (!isCount(form.allQuestion)) return '做题数量需为非负整数';
  return isCount(form.rightNum, Number(form.allQuestion)) ? '' : '正确数量需在 0 与做题总数之间';
}

/** Returns the message for the form's first mistake, or an empty text when it has none. */
export const validatePlanTaskForm = (
  mode: 'edit' | 'checkin',
  form: Partial<PlanTask>,
  task: Partial<PlanTask> = {},
): string => (mode === 'edit' ? editError : checkinError)(form, isPracticeTask(task));
