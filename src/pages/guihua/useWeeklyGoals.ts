// The goals of the shown week, and whether the dialog that edits them is open.
import { useLoaded } from '@/api/loaded';
import { currentOwner, isSignedIn } from '@/api/user';
import { openLogin } from '@/components/actions/checkLogin';
import { fetchWeeklyGoals } from '@/features/planner/plannerApi';
import type { WeekRange } from '@/features/planner/weeklyGoals';
import { toast } from '@/platform/dialogs';
import { computed, ref, watch, type Ref } from 'vue';

const loadFailed = '获取周目标失败';

export function useWeeklyGoals(week: Readonly<Ref<WeekRange>>) {
  const goals = useLoaded(() => fetchWeeklyGoals(currentOwner(), week.value), loadFailed);
  const isEditing = ref(false);

  const load = async () => !!currentOwner() && goals.load();

  /** The dialog opens only once the stored goals are known, because it would otherwise show empty ones. */
  async function openWeeklyGoalsPop(): Promise<void> {
    if (!isSignedIn()) return void openLogin();
    if (goals.value.value || (await load())) isEditing.value = true;
    else if (goals.failure.value) void toast(loadFailed);
  }

  watch(() => week.value.weekStart, goals.drop, { flush: 'sync' });
  watch([currentOwner, () => week.value.weekStart], () => (isEditing.value = false));

  return {
    weeklyGoals: goals.value,
    isEditing,
    /** The plan below the goals already offers the sign-in after an ended login. */
    failure: computed(() => (goals.failure.value?.recovery === 'signIn' ? undefined : goals.failure.value)),
    load,
    openWeeklyGoalsPop,
  };
}
