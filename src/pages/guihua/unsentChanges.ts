// Some changes to a task need no request of their own: focus minutes, and edits of a task whose `cid` is "rw". They are
// stored on the phone and laid over the service's list at every load, until the day's next save takes them along.
import { record, type Json } from '@/api/read';
import { readPlanTask, taskKey, type PlanTask } from '@/features/planner/userPlan';
import { storage } from '@/platform/storage';
import { ownedKey } from '@/utils/ownedKey';

/** The changed fields of a task, or null when it is deleted. */
export type TaskChange = Partial<PlanTask> | null;

/** `key` names the task as the service holds it, so it stays the same while the task is changed on the phone. */
export interface TaskRow {
  key: string;
  task: PlanTask;
}

/** Tasks with the same name and start are numbered. */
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

  function keepOnly(isKept: (key: string, change: unknown) => boolean): void {
    const all = Object.entries(read());
    const kept = all.filter(([key, change]) => isKept(key, change));
    if (kept.length === all.length) return;
    if (kept.length > 0) storage.set(storageKey, Object.fromEntries(kept));
    else storage.remove(storageKey);
  }

  return {
    read,

    add(key: string, change: TaskChange): void {
      const changes = read();
      storage.set(storageKey, { ...changes, [key]: change && { ...record(changes[key]), ...change } });
    },

    /** Applies the changes to the service's list, and forgets those whose task is no longer in it. */
    layOver(tasks: PlanTask[]): TaskRow[] {
      const rows = keyed(tasks);
      keepOnly((key) => rows.some((row) => row.key === key));
      const changes = read();
      return rows
        .filter(({ key }) => changes[key] !== null)
        .map(({ key, task }) => ({ key, task: readPlanTask({ ...task, ...record(changes[key]) }) }));
    },

    /** Forgets the changes that a save has delivered. Those made while it was in flight stay. */
    forget(sent: Json): void {
      keepOnly((key, change) => JSON.stringify(change) !== JSON.stringify(sent[key]));
    },
  };
}
