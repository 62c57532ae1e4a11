// The task list of the selected day: loading it, and saving changes to it.
//
// A save replaces the day's whole list, so it must start from what the service holds. Every load and save therefore has
// a token, and its response counts only while that token is still the current one.
import { loadFailure, type LoadFailure } from '@/api/loaded';
import { currentOwner, readUser } from '@/api/user';
import { tellFailure } from '@/components/actions/checkLogin';
import { mayHaveArrived, tellWriteFailure } from '@/components/actions/useAction';
import {
  createDayPlan,
  fetchDayPlan,
  saveCheckin,
  saveDayTasks,
  type DayPlan,
} from '@/features/planner/plannerApi';
import { scheduled } from '@/features/planner/scheduled';
import { newUserPlan, numbered, type PlanTask } from '@/features/planner/userPlan';
import { toast } from '@/platform/dialogs';
import { onUnload } from '@/shell';
import { computed, ref, shallowRef, watch, type Ref } from 'vue';
import { unsentChanges, type TaskChange, type TaskRow } from './unsentChanges';

/** What a dialog remembers of its task. It goes stale when the date, the account or the task changes, and at any save. */
export interface TaskReference {
  context: symbol;
  task: PlanTask;
}

export interface SaveOptions {
  /** Saves the list as a check-in. */
  clock?: boolean;
  successText?: string;
  failureText?: string;
}

export type DayPlanState = ReturnType<typeof useDayPlan>;

const updateFailed = '更新失败，请稍后再试';

const contentOf = (task: PlanTask) => JSON.stringify({ ...task, indexs: undefined });

/** `onWritten` is told the date of every save that has, or may have, changed the service's plan. */
export function useDayPlan(date: Readonly<Ref<string>>, onWritten: (planDate: string) => unknown) {
  const dayStatus = ref<'idle' | 'loading' | 'ready' | 'error'>('idle');
  const failure = shallowRef<LoadFailure>();
  const rows = shallowRef<TaskRow[]>([]);
  const allgoal = computed(() => rows.value.map(({ task }) => task));
  /** The plan as the service holds it, without the changes that were made on this phone. */
  let held: DayPlan = { id: 0, stuAllgoal: [] };

  let _planContext = Symbol();
  let _dayRequest: symbol | undefined;
  const _taskMutation = shallowRef<symbol>();
  let newestLoad = Promise.resolve();
  let loadError: unknown;

  const changesOfDay = () => unsentChanges(currentOwner(), date.value);

  /** Unchanged tasks keep their records, so that a reload makes no open dialog stale. */
  function drawRows(): void {
    const before = new Map(rows.value.map((row) => [row.key, row]));
    rows.value = changesOfDay()
      .layOver(held.stuAllgoal)
      .map((row) => {
        const known = before.get(row.key);
        return known && contentOf(known.task) === contentOf(row.task) ? known : row;
      });
  }

  function show(plan: DayPlan): void {
    held = plan;
    drawRows();
    dayStatus.value = 'ready';
  }

  async function load(): Promise<void> {
    const request = (_dayRequest = Symbol());
    dayStatus.value = 'loading';
    try {
      const plan = await fetchDayPlan(currentOwner(), date.value);
      if (_dayRequest === request) show(plan);
    } catch (error) {
      if (_dayRequest !== request) return;
      loadError = error;
      const { because, recovery } = loadFailure(error, '当天任务加载失败');
      // Nothing can be planned until the day has loaded, so even a refusal offers a retry.
      failure.value = { because, recovery: recovery === 'signIn' ? recovery : 'retry' };
      dayStatus.value = 'error';
    }
  }

  /** Loads the selected day. The tasks on screen stay meanwhile. */
  function initPlan(): Promise<void> {
    if (currentOwner()) newestLoad = load();
    return newestLoad;
  }

  function leaveDay(): void {
    _planContext = Symbol();
    _dayRequest = undefined;
    held = { id: 0, stuAllgoal: [] };
    rows.value = [];
    dayStatus.value = 'idle';
  }

  function invalidatePlanRequests(): void {
    leaveDay();
    _taskMutation.value = undefined;
  }

  watch(date, leaveDay, { flush: 'sync' });
  watch(currentOwner, invalidatePlanRequests, { flush: 'sync' });
  onUnload(invalidatePlanRequests);

  const referTo = (task: PlanTask): TaskReference => ({ context: _planContext, task });
  const rowOf = ({ context, task }: TaskReference) =>
    context === _planContext ? rows.value.find((row) => row.task === task) : undefined;
  const isCurrent = (reference: TaskReference) => !!rowOf(reference);

  function isSelectedTaskCurrent(reference: TaskReference): boolean {
    if (!isCurrent(reference)) void toast('任务已更新，请重新打开');
    return isCurrent(reference);
  }

  async function reloadIfShown(planDate: string): Promise<void> {
    if (date.value === planDate && dayStatus.value !== 'idle') await initPlan();
  }

  /** Runs one save at a time and reports its outcome. `write` resolves with false when it has decided not to save. */
  async function runSave(write: () => Promise<boolean>, options: SaveOptions): Promise<boolean> {
    if (_taskMutation.value) {
      void toast('正在保存，请稍候');
      return false;
    }
    const mutation = (_taskMutation.value = Symbol());
    const isMine = () => _taskMutation.value === mutation;
    const planDate = date.value;
    try {
      if (!(await write()) || !isMine()) return false;
      onWritten(planDate);
      if (options.successText) void toast(options.successText, { icon: options.clock ? 'success' : 'none' });
      return true;
    } catch (error) {
      if (!isMine()) return false;
      tellWriteFailure(error, options.failureText ?? updateFailed);
      if (mayHaveArrived(error)) {
        onWritten(planDate);
        await reloadIfShown(planDate);
      }
      return false;
    } finally {
      if (isMine()) _taskMutation.value = undefined;
    }
  }

  async function saveTaskList(tasks: PlanTask[], { clock }: SaveOptions): Promise<true> {
    const [context, planDate, changes] = [_planContext, date.value, changesOfDay()];
    const sentChanges = changes.read();
    const saved = { id: held.id, stuAllgoal: numbered(tasks) };
    await (clock ? saveCheckin : saveDayTasks)(currentOwner(), saved.id, saved.stuAllgoal);
    changes.forget(sentChanges);
    if (context === _planContext) {
      // A load that is still in flight may have read the list before this save.
      _dayRequest = undefined;
      rows.value = [];
      show(saved);
    } else {
      await reloadIfShown(planDate);
    }
    return true;
  }

  /** The service may have merged the task into a plan from another phone, so the day is loaded again. */
  async function createPlan(task: PlanTask): Promise<true> {
    const planDate = date.value;
    await createDayPlan(currentOwner(), newUserPlan(readUser(), planDate, numbered([task])));
    void reloadIfShown(planDate);
    return true;
  }

  function addTask(newTask: PlanTask): Promise<boolean> {
    const task = scheduled(newTask, date.value);
    const options =
      held.id === 0
        ? { successText: '新增成功', failureText: '新增失败，请稍后再试' }
        : { successText: '更新成功' };
    // The create request only appends, so it is also the safe way while the day's list is not known.
    const isListKnown = held.id !== 0 && dayStatus.value === 'ready';
    return runSave(
      () => (isListKnown ? saveTaskList([...allgoal.value, task], options) : createPlan(task)),
      options,
    );
  }

  /** Waits for a running load, and repeats one that has failed. */
  async function bringUpToDate(): Promise<void> {
    if (dayStatus.value === 'error') await initPlan();
    while (dayStatus.value === 'loading') await newestLoad;
  }

  /** Changes or deletes one task and saves the day. Resolves with whether that has succeeded. */
  function saveTask(
    reference: TaskReference,
    change: TaskChange,
    options: SaveOptions = {},
  ): Promise<boolean> {
    return runSave(async () => {
      await bringUpToDate();
      if (dayStatus.value === 'error') {
        tellFailure(loadError, options.failureText ?? updateFailed);
        return false;
      }
      const changed = (task: PlanTask) =>
        task !== reference.task ? [task] : change ? [{ ...task, ...change }] : [];
      return isSelectedTaskCurrent(reference) && saveTaskList(allgoal.value.flatMap(changed), options);
    }, options);
  }

  /** Changes or deletes one task without a request. Returns false, and changes nothing, if the reference is stale. */
  function changeOnDevice(reference: TaskReference, change: TaskChange): boolean {
    const row = rowOf(reference);
    if (!row) return false;
    changesOfDay().add(row.key, change);
    drawRows();
    return true;
  }

  /** Stores a task's focus minutes on the phone. Returns a reference to the changed task, unless the given one is stale. */
  function recordFocus(reference: TaskReference, timecost: number): TaskReference | undefined {
    const key = rowOf(reference)?.key;
    changeOnDevice(reference, { timecost });
    const row = rows.value.find((other) => other.key === key);
    return row && referTo(row.task);
  }

  return {
    dayStatus: computed(() => dayStatus.value),
    failure: computed(() => (dayStatus.value === 'error' ? failure.value : undefined)),
    rows: computed(() => rows.value),
    taskSaving: computed(() => !!_taskMutation.value),
    goalId: () => held.id,
    initPlan,
    referTo,
    isCurrent,
    isSelectedTaskCurrent,
    addTask,
    saveTask,
    changeOnDevice,
    recordFocus,
  };
}
