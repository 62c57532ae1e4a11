// Some changes to a task are stored on the phone first: the minutes of a running focus session, and edits of a task whose
// `cid` is "rw". They are laid over the service's list at every load, until the day's next save takes them along.
import { record, type Json } from '@/api/read';
import { laidOver } from '@/api/laidOver';
import { storage } from '@/platform/storage';
import { ownedKey } from '@/utils/ownedKey';
import { readFocus, readPlanTask, taskKey, withFocus, type PlanTask } from './userPlan';

/** The changed fields of a task, or null when it is deleted. */
export type TaskChange = Partial<PlanTask> | null;

/** `key` names the task as the service holds it, so it stays the same while the task is changed on the phone. */
export interface TaskRow {
  key: string;
  task: PlanTask;
  /** The task as the service holds it. */
  held: PlanTask;
}

/** Tasks with the same key are numbered. */
function keyed(tasks: PlanTask[]): Pick<TaskRow, 'key' | 'held'>[] {
  const counts = new Map<string, number>();
  return tasks.map((task) => {
    const count = counts.get(taskKey(task)) ?? 0;
    counts.set(taskKey(task), count + 1);
    return { key: `${count} ${taskKey(task)}`, held: task };
  });
}

export function unsentChanges(owner: string, planDate: string) {
  const storageKey = ownedKey('plan-changes', owner, [planDate]);
  const read = (): Json => record(storage.get(storageKey));

  return {
    read,

    /** A change remembers what the service `held`, so that it never undoes a newer one from another phone. */
    add({ key, held }: TaskRow, change: TaskChange): void {
      const changes = read();
      storage.set(storageKey, { ...changes, [key]: change && { ...record(changes[key]), ...change, held } });
    },

    /** Keeps the minutes of a focus session, which are added to those that the service holds by then. */
    addFocus({ key }: TaskRow, session: string, minutes: number): void {
      const changes = read();
      const change = record(changes[key]);
      const focus = { ...record(change.focus), [session]: minutes };
      storage.set(storageKey, { ...changes, [key]: { ...change, focus } });
    },

    hasFocus: () => Object.values(read()).some((change) => record(change).focus),

    /** Applies the changes to the service's list. */
    layOver(tasks: PlanTask[]): TaskRow[] {
      const changes = read();
      return keyed(tasks)
        .filter(({ key }) => changes[key] !== null)
        .map(({ key, held }) => {
          const { held: known = held, focus, ...edits } = record(changes[key]);
          const { merged } = laidOver(held, readPlanTask({ ...held, ...edits }), [readPlanTask(known)]);
          return { key, held, task: withFocus(merged, readFocus(focus)) };
        });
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
