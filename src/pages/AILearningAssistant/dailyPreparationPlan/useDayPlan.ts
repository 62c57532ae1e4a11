// The plan that the daily plan shows. Plans are kept by their date, so a late response never shows under another date.
import { useLoaded } from '@/api/loaded';
import type { DayPlanReply, DayTask } from '@/features/supervisor/dayTask';
import { toTenths } from '@/questions/bank/figures';
import { computed, ref } from 'vue';
import { buildSubjectList } from '../subjectGroups';
import { fetchDayPlan } from './dailyPlanApi';

interface TaskProgress {
  sort: number;
  status: number;
  /** The minutes to add. */
  useTime: number;
}

/** Returns a copy of the plan in which the task and the day's figures include this progress. */
export function withProgress(plan: DayTask, { sort, status, useTime }: TaskProgress): DayTask {
  const taskList = plan.taskList.map((task) =>
    task.sort === sort
      ? { ...task, status, taskFinishData: { useTime: (task.taskFinishData?.useTime ?? 0) + useTime } }
      : task,
  );
  const learningData = {
    ...plan.learningData,
    actualDurationMin: toTenths(plan.learningData.actualDurationMin + useTime),
    completedTaskCount: taskList.filter((task) => task.status === 1).length,
  };
  return { ...plan, taskList, learningData };
}

/** `onPlan` is called each time the plan of the date on screen has arrived. */
export function useDayPlan(today: string, onPlan: (reply: DayPlanReply, date: string) => void) {
  /** The date of the plan on screen. After a swipe of the week strip, another date is highlighted there. */
  const planDate = ref(today);
  const { shown, value, failure, load, change } = useLoaded(fetchDayPlan, '计划加载失败，请重试', {
    key: () => planDate.value,
  });
  const plan = computed(() => value.value?.dayTask);

  async function getDayPlanData(date: string): Promise<void> {
    planDate.value = date;
    const hasArrived = await load(date);
    if (hasArrived && date === planDate.value && value.value) onPlan(value.value, date);
  }

  /** Shows progress that the service has recorded for the plan on screen, without loading the plan again. */
  function updateTaskInSubjectList(progress: TaskProgress): void {
    const planId = plan.value?.id;
    change((reply) =>
      reply && reply.dayTask.id === planId
        ? { ...reply, dayTask: withProgress(reply.dayTask, progress) }
        : reply,
    );
  }

  return {
    planDate,
    plan,
    subjectList: computed(() => buildSubjectList(plan.value?.taskList ?? [])),
    shown,
    failure,
    retry: () => getDayPlanData(planDate.value),
    getDayPlanData,
    updateTaskInSubjectList,
  };
}
