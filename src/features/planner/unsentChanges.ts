// Some changes to a task need no request of their own: focus minutes, and edits of a task whose `cid` is "rw". They are
// stored on the phone and laid over the service's list at every load, until the day's next save takes them along.
import { record, type Json } from '@/api/read';
import { storage } from '@/platform/storage';
import { ownedKey } from '@/utils/ownedKey';
import { readPlanTask, taskKey, type PlanTask } from './userPlan';

/** The changed fields of a task, or null when it is deleted. */
export type TaskChange = Partial<PlanTask> | null;

/** `key` names the task as the service holds it, so it stays the same while the task is changed on the phone. */
export interface TaskRow {
  key: string;
  task: PlanTask;
}

/** Tasks with the same key are numbered. */
function keyed(tasks: PlanTask[]): TaskRow[] {
  const counts = new Map<string, number>();
  return tasks.map((task) => {
    const count = counts.get(taskKey(task)) ?? 0;
    counts.set(taskKey(task), count + 1);
    return { key: `${count} ${taskKey(task)}`, task };
  });
}

export function unsentChanges(owner: string, planDate: string) {
  const storageKey = ownedKey('plan-changes', owner, [planDate]);
  const read = (): Json => record(storage.get(storageKey));

  return {
    read,

    add(key: string, change: TaskChange): void {
      const changes = read();
      storage.set(storageKey, { ...changes, [key]: change && { ...record(changes[key]), ...change } });
    },

    /** Applies the changes to the service's list. */
    layOver(tasks: PlanTask[]): TaskRow[] {
      const changes = read();
      return keyed(tasks)
        .filter(({ key }) => changes[key] !== null)
        .map(({ key, task }) => ({ key, task: readPlanTask({ ...task, ...record(changes[key]) }) }));
    },

    /** Forgets the changes that a save has delivered. Those made while it was in flight stay. */
    forget(sent: Json): void {
      const kept = Object.entries(read()).filter(
        ([key, change]) => JSON.stringify(change) !== JSON.stringify(sent[key]),
      );
      if (kept.length > 0) storage.set(storageKey, Object.fromEntries(kept));
      else storage.remove(storageKey);
    },
  };
}
