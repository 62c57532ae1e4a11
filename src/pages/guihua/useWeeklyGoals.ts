// The goals of the shown week, and the dialog that edits them.
import { useLoaded } from '@/api/loaded';
import { currentOwner, isSignedIn } from '@/api/user';
import { openLogin } from '@/components/actions/checkLogin';
import { useAction } from '@/components/actions/useAction';
import { fetchWeeklyGoals, saveWeeklyGoals } from '@/features/planner/plannerApi';
import type { WeeklyGoals, WeekRange } from '@/features/planner/weeklyGoals';
import { toast } from '@/platform/dialogs';
import { onBackPress } from '@/shell';
import { computed, shallowRef, watch, type Ref } from 'vue';
import type { FieldUpdate } from './dialogFields';

const loadFailed = '获取周目标失败';

export function useWeeklyGoals(week: Readonly<Ref<WeekRange>>) {
  const goals = useLoaded(() => fetchWeeklyGoals(currentOwner(), week.value), loadFailed);
  const editWeeklyGoals = shallowRef<WeeklyGoals>();

  const load = async () => !!currentOwner() && goals.load();
  const close = () => void (editWeeklyGoals.value = undefined);

  /** A save replaces all five texts, so the dialog opens only once the stored ones are known. */
  async function openWeeklyGoalsPop(): Promise<void> {
    if (!isSignedIn()) return void openLogin();
    if (goals.value.value || (await load())) editWeeklyGoals.value = goals.value.value;
    else if (goals.failure.value) void toast(loadFailed);
  }

  function updateField({ key, value }: FieldUpdate): void {
    editWeeklyGoals.value &&= { ...editWeeklyGoals.value, [key]: value };
  }

  const { run: comfirmWeeklyGoalsPop, busy } = useAction(
    async () => {
      const [owner, edited] = [currentOwner(), editWeeklyGoals.value];
      if (!edited) return;
      await saveWeeklyGoals(owner, week.value, edited);
      if (owner !== currentOwner()) return;
      // The dialog has closed if another week is shown by now.
      if (editWeeklyGoals.value === edited) goals.change(() => edited);
      close();
      void toast('周目标更新成功');
      // This load replaces one that may have read the goals before the save.
      void load();
    },
    { failed: '周目标更新失败，请稍后重试！', loading: '更新中...', recheck: load },
  );

  watch(() => week.value.weekStart, goals.drop, { flush: 'sync' });
  watch([currentOwner, () => week.value.weekStart], close);
  // A busy dialog is locked, which hands the back key to the page.
  onBackPress((from) => from === 'user' && !!editWeeklyGoals.value);

  return {
    weeklyGoals: goals.value,
    /** The plan below the goals already offers the sign-in after an ended login. */
    failure: computed(() => (goals.failure.value?.recovery === 'signIn' ? undefined : goals.failure.value)),
    load,
    openWeeklyGoalsPop,
    /** The props and listeners of `PlanTaskDialog`. */
    props: computed(() => ({
      mode: editWeeklyGoals.value && ('week' as const),
      form: editWeeklyGoals.value,
      weekLabel: `${week.value.weekStart} – ${week.value.weekEnd}`,
      busy: busy.value,
    })),
    listeners: { cancel: close, confirm: comfirmWeeklyGoalsPop, updateField },
  };
}
