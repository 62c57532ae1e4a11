// One timing of the note task, from its start to its report.
import { useLoaded } from '@/api/loaded';
import { refusalText } from '@/api/refusal';
import { useAction } from '@/components/actions/useAction';
import { useCountUp } from '@/components/time/useCountUp';
import { useWakeLock } from '@/components/time/useWakeLock';
import type { DayTaskRef } from '@/features/supervisor/dayTask';
import { keepMember, loadMember } from '@/features/supervisor/memberRecord';
import { reportDayTask } from '@/features/supervisor/reportDayTask';
import { toast } from '@/platform/dialogs';
import { onScreenOff } from '@/platform/screenOff';
import { vibrate } from '@/platform/vibration';
import { onHide, onLoad } from '@/shell';
import { randomId } from '@/utils/randomId';
import { computed, onScopeDispose, ref, watch } from 'vue';

/** The seconds after which the ring is full and the phone vibrates. The timing goes on beyond them. */
export const standardDuration = 1500;

export function useNoteTiming(task: () => DayTaskRef | undefined) {
  const status = ref<'idle' | 'running' | 'paused' | 'completed'>('idle');
  const keepsAwake = ref(false);
  const clock = useCountUp();
  const minutes = computed(() => Math.floor(clock.seconds.value / 60));
  const member = useLoaded(loadMember);
  /** Every report of one timing carries the same id, so that the service counts the timing once. */
  let sessionId = randomId();

  function run(): void {
    status.value = 'running';
    keepsAwake.value = true;
    clock.start();
  }

  function pause(): void {
    if (status.value !== 'running') return;
    status.value = 'paused';
    clock.pause();
  }

  function reset(): void {
    status.value = 'idle';
    keepsAwake.value = false;
    clock.reset();
    sessionId = randomId();
  }

  const { run: report, busy: isReporting } = useAction(
    async (ref: DayTaskRef) => {
      await reportDayTask(ref, { useTime: minutes.value }, { sessionId });
      const before = member.value.value;
      if (before) keepMember({ noteOrganizeNum: before.noteOrganizeNum + 1 });
      await member.load();
      status.value = 'completed';
    },
    {
      // After a final refusal, such as that of a closed membership, another tap would not help.
      failed: refusalText('提交失败，计时已保留，请再点一次“结束”'),
      unconfirmed: '网络异常，计时已保留，请再点一次“结束”',
    },
  );

  async function endTimer(): Promise<void> {
    pause();
    keepsAwake.value = false;
    const ref = task();
    await (ref ? report(ref) : toast('数据有误,请退出重试'));
  }

  watch(
    () => clock.seconds.value >= standardDuration,
    (isReached) => isReached && vibrate(500, 400),
  );
  useWakeLock(() => keepsAwake.value);
  onScopeDispose(onScreenOff(() => void (status.value === 'running' && endTimer())));
  onLoad(() => member.load());
  onHide(pause);

  const count = computed(() => member.value.value?.noteOrganizeNum);
  return { status, seconds: clock.seconds, minutes, count, isReporting, run, pause, reset, endTimer };
}
