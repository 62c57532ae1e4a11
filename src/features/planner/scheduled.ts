// Prepares a task for saving. It reads the phone's storage, so it stands apart from the rules that the service imports.
import { storage } from '@/platform/storage';
import { planInstant, type PlanTask } from './userPlan';

/** Puts a new task on a date: it gets the time of its reminder, and the push id of this phone. */
export const scheduled = (task: PlanTask, planDate: string): PlanTask => ({
  ...task,
  pushTime: planInstant(planDate, task.startTime),
  cid: storage.get('clientid') ?? '',
});
