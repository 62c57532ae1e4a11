// The tasks of the selected day: loading them, and saving the change of one task.
import { useLoaded } from '@/api/loaded';
import { Refusal } from '@/api/refusal';
import { currentOwner, isOwner } from '@/api/user';
import { fetchDayPlan, saveCheckin, saveDayTasks, type DayPlan } from '@/features/planner/plannerApi';
import { saveDay } from '@/features/planner/saveDay';
import { unsentChanges, type TaskChange, type TaskRow } from '@/features/planner/unsentChanges';
import type { PlanTask } from '@/features/planner/userPlan';
import { computed, watch, type Ref } from 'vue';

export type DayPlanState = ReturnType<typeof useDayPlan>;

/** A task with a text that differs whenever one of its fields does. Its position in the day does not count. */
export const versionedTask = (task: PlanTask) => ({
  ...task,
  version: JSON.stringify({ ...task, indexs: undefined }),
});

/** One change of a task, as the student has seen the task. */
interface TaskSave {
  row: TaskRow;
  /** The version that she has seen. */
  version: string;
  changed: TaskChange;
  /** Saves the list as a check-in. */
  clock?: boolean;
  /** Adds the task again if it was deleted on another phone. */
  again?: boolean;
}

/** The day's present tasks with the change. If the task was changed elsewhere too, the refusal carries its present state. */
function withChange(present: TaskRow[], { row, version, changed, again }: TaskSave): PlanTask[] {
  const tasks = present.map(({ task }) => task);
  const task = present.find(({ key }) => key === row.key)?.task;
  if (!task) {
    if (!changed) return tasks;
    if (!again) throw new Refusal('这项任务已在别处删除', { code: 404 });
    return [...tasks, { ...row.task, ...changed }];
  }
  const current = versionedTask(task);
  if (current.version !== version) {
    const words = changed ? '任务已在别处修改，请确认后再操作' : '任务已更新，请重新打开';
    throw new Refusal(words, { code: 409, data: { current } });
  }
  const change = changed ? [{ ...task, ...changed }] : [];
  return tasks.flatMap((other) => (other === task ? change : [other]));
}

export function useDayPlan(date: Readonly<Ref<string>>) {
  const {
    value: plan,
    loading,
    failure,
    load,
    drop,
    change,
  } = useLoaded(() => fetchDayPlan(currentOwner(), date.value), '当天任务加载失败');
  const unsent = () => unsentChanges(currentOwner(), date.value);
  const rows = computed(() => (plan.value ? unsent().layOver(plan.value.stuAllgoal) : []));

  async function initPlan(): Promise<boolean> {
    const hasLoaded = !!currentOwner() && (await load());
    if (hasLoaded) void sendFocus();
    return hasLoaded;
  }
  watch(date, drop, { flush: 'sync' });

  async function save(changed: (present: TaskRow[]) => PlanTask[], write = saveDayTasks): Promise<void> {
    const [owner, planDate] = [currentOwner(), date.value];
    const show = (present: DayPlan) => isOwner(owner) && date.value === planDate && change(() => present);
    const saved = await saveDay(
      owner,
      planDate,
      plan.value ?? (await fetchDayPlan(owner, planDate)),
      (rows, present) => {
        show(present);
        return changed(rows);
      },
      { write },
    );
    show(saved);
    // This load replaces one that may have read the day before the save.
    void initPlan();
  }

  const saveTask = (task: TaskSave) =>
    save((present) => withChange(present, task), task.clock ? saveCheckin : saveDayTasks);

  /**
   * Saves the focus minutes that only this phone has, so that the student's other phones count them too. After a failure
   * they stay here, and are sent when the day next loads.
   */
  async function sendFocus(): Promise<void> {
    if (!plan.value?.id || !unsent().hasFocus()) return;
    await save((present) => present.map(({ task }) => task)).catch((failure: unknown) =>
      console.info('The focus minutes could not be sent.', failure),
    );
  }

  /** Writes to the phone alone. Returns false, and writes nothing, if the task is gone. */
  function writeOnDevice(key: string, write: (row: TaskRow) => void): boolean {
    const row = rows.value.find((other) => other.key === key);
    if (!row) return false;
    write(row);
    change((held) => ({ ...held }));
    return true;
  }

  /** Changes or deletes a task without a request. */
  const changeOnDevice = (key: string, changed: TaskChange) =>
    writeOnDevice(key, (row) => unsent().add(row, changed));

  /** Keeps the minutes that a focus session has had so far. */
  const addFocus = (key: string, session: string, minutes: number) =>
    writeOnDevice(key, (row) => unsent().addFocus(row, session, minutes));

  return {
    dayStatus: computed(() => {
      if (loading.value) return 'loading';
      if (failure.value) return 'error';
      return plan.value ? 'ready' : 'idle';
    }),
    /** Nothing can be planned until the day has loaded, so even a refusal offers a retry. */
    failure: computed(
      () =>
        failure.value && {
          ...failure.value,
          recovery: failure.value.recovery === 'signIn' ? ('signIn' as const) : ('retry' as const),
        },
    ),
    rows,
    goalId: () => plan.value?.id ?? 0,
    initPlan,
    saveTask,
    changeOnDevice,
    addFocus,
    sendFocus,
  };
}
