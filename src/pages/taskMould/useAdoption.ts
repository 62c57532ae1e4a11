// Adopting a recommended plan, which replaces the student's own days from tomorrow on.
import { currentOwner, readUser } from '@/api/user';
import { tellFailure } from '@/components/actions/checkLogin';
import { useAction } from '@/components/actions/useAction';
import { adoptDayPlans, fetchRecommendedDays } from '@/features/planner/plannerApi';
import { scheduled } from '@/features/planner/scheduled';
import type { RecommendedPlan } from '@/features/planner/taskTemplate';
import { newUserPlan } from '@/features/planner/userPlan';
import { modal, toast } from '@/platform/dialogs';
import { DateAddDay, formatTime1 } from '@/utils/dateUtils';
import { randomId } from '@/utils/randomId';

const failed = '添加失败，请稍后再试';

async function comfrimSelect(plan: RecommendedPlan, owner: string): Promise<void> {
  // Nothing has been written yet, so a missing response is a plain failure here.
  const days = await fetchRecommendedDays(plan.id).catch((failure: unknown) => tellFailure(failure, failed));
  if (!days) return;
  if (days.length === 0) return void toast('该计划暂无任务', { duration: 2000 });
  const now = new Date();
  const plans = days.map(({ stuAllgoal }, index) => {
    const planDate = formatTime1(DateAddDay(now, index + 1));
    return newUserPlan(
      readUser(),
      planDate,
      stuAllgoal.map((task) => scheduled({ ...task, id: randomId() }, planDate)),
    );
  });
  await adoptDayPlans(owner, plans);
  void toast('添加成功', { icon: 'success', duration: 2000 });
}

/** Returns the handler for a tap on a recommended plan. */
export function useAdoption(): (plan: RecommendedPlan) => Promise<void> {
  const { run } = useAction(comfrimSelect, { failed, loading: '计划保存中' });
  return async (plan) => {
    const owner = currentOwner();
    const content = '选择该计划后，从明天起如有自定义计划将被覆盖，是否选择该计划？';
    if (await modal({ title: '温馨提示', content })) await run(plan, owner);
  };
}
