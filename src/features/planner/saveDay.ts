// Saves a change to the tasks of one day. A save replaces the day's whole list, and two phones may have the day open. So
// a save names the version that it is based on, and when another phone has saved since, the change is made again on top
// of the newest list.
import type { Attempt } from '@/api/attempt';
import { newerRecord } from '@/api/refusal';
import { readUser } from '@/api/user';
import { createDayPlan, readDayPlan, saveDayTasks, type DayPlan } from './plannerApi';
import { unsentChanges, type TaskRow } from './unsentChanges';
import { newUserPlan, numbered, type PlanTask } from './userPlan';

/** Returns the day's new list for its present one, or throws if the change no longer fits in. */
type DayChange = (rows: TaskRow[], present: DayPlan) => PlanTask[];

interface SaveOptions {
  write?: typeof saveDayTasks;
  /** The attempt to add a task, whose id is also the task's. The service then knows a retry, and undoes nothing newer. */
  attempt?: Attempt;
}

/** Resolves with the plan as it was saved. `held` is the plan as this phone knows it. */
export async function saveDay(
  owner: string,
  planDate: string,
  held: DayPlan,
  change: DayChange,
  { write = saveDayTasks, attempt }: SaveOptions = {},
): Promise<DayPlan> {
  const unsent = unsentChanges(owner, planDate);
  const delivered = unsent.read();
  const rows = unsent.layOver(held.stuAllgoal);
  const tasks = change(rows, held);
  const saved = { ...held, stuAllgoal: numbered(tasks) };
  try {
    if (held.id) await write(owner, saved, attempt);
    else await createDayPlan(owner, newUserPlan(readUser(), planDate, saved.stuAllgoal), attempt);
  } catch (failure) {
    const newer = newerRecord(failure);
    if (!newer) throw failure;
    return saveDay(owner, planDate, readDayPlan(newer), change, { write, attempt });
  }
  unsent.forget(delivered);
  return saved;
}
