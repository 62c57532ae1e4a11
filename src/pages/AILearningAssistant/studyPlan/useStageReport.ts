// The stage and the week on screen. Responses are kept by stage and week, so a late one never shows under another.
import { useLoaded } from '@/api/loaded';
import { useToday } from '@/components/time/useToday';
import { stages } from '@/features/supervisor/member';
import { loadMember } from '@/features/supervisor/memberRecord';
import { toast } from '@/platform/dialogs';
import { DateAddDay, FirstDayInThisWeek, formatTime1, formatTime2 } from '@/utils/dateUtils';
import { computed, ref, watch } from 'vue';
import { fetchStageReport, fetchStageWeek } from './studyPlanApi';

export function useStageReport() {
  const currentStage = ref('');
  /** The past stage on screen. It is undefined while the current stage is shown. */
  const pastStage = ref<string>();
  const weeksBack = ref(0);
  const today = useToday(formatTime1);
  const monday = computed(() => DateAddDay(FirstDayInThisWeek(today.value), -7 * weeksBack.value));

  async function fetchReport(stage: string | undefined) {
    currentStage.value = (await loadMember())?.currentStage ?? '';
    return fetchStageReport(stage);
  }
  const report = useLoaded(fetchReport, '阶段数据加载失败，请重试', { key: () => pastStage.value ?? '' });
  const earlierWeek = useLoaded(fetchStageWeek, '这一周的数据加载失败，请重试', {
    key: () => [pastStage.value, weeksBack.value].join(),
  });
  /** A stage's report brings the running week along. */
  const week = computed(() => (weeksBack.value === 0 ? report : earlierWeek));

  async function selectStage(stage: string): Promise<void> {
    if (!currentStage.value) return;
    if (stages.indexOf(stage) > stages.indexOf(currentStage.value))
      return toast('该阶段尚未开始学习\n暂时没有相关数据哦');
    pastStage.value = stage === currentStage.value ? undefined : stage;
    weeksBack.value = 0;
    await report.load(pastStage.value);
  }

  async function stepWeek(by: -1 | 1): Promise<void> {
    if (weeksBack.value - by < 0) return toast('不能超过当前周');
    weeksBack.value -= by;
    if (weeksBack.value > 0) await earlierWeek.load(formatTime2(monday.value), pastStage.value !== undefined);
  }

  watch(today, () => {
    weeksBack.value = 0;
    return report.retry();
  });

  return { currentStage, pastStage, monday, report, week, selectStage, stepWeek };
}
