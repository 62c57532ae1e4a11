// One timing of the note task, from its start to its report. Its minutes stay on the phone until the service has them, so
// a timing that a reload has broken off can go on, and a report that found no network is sent again by itself.
import { useLoaded } from '@/api/loaded';
import { number, shape } from '@/api/read';
import { isFinalRefusal, refusalText } from '@/api/refusal';
import { currentOwner } from '@/api/user';
import { useAction } from '@/components/actions/useAction';
import { useKeptForm } from '@/components/form/useKeptForm';
import { useCountUp } from '@/components/time/useCountUp';
import { useWakeLock } from '@/components/time/useWakeLock';
import { keepStudyTime } from '@/features/lessons/studyTime';
import type { DayTaskRef } from '@/features/supervisor/dayTask';
import { keepMember, loadMember } from '@/features/supervisor/memberRecord';
import { reportDayTask } from '@/features/supervisor/reportDayTask';
import { toast } from '@/platform/dialogs';
import { onScreenOff } from '@/platform/screenOff';
import { vibrate } from '@/platform/vibration';
import { onHide, onLoad } from '@/shell';
import { computed, onScopeDispose, ref, watch } from 'vue';

/** The seconds after which the ring is full and the phone vibrates. The timing goes on beyond them. */
export const standardDuration = 1500;

export function useNoteTiming(task: DayTaskRef | undefined) {
  /** Every report of one timing carries the form's `sessionId`, so that the service counts the timing once. */
  const timing = useKeptForm(['note', task?.id, task?.sort], shape({ seconds: number, endedAt: number }));
  const status = ref<'idle' | 'running' | 'paused' | 'completed'>(timing.fields.seconds ? 'paused' : 'idle');
  const keepsAwake = ref(false);
  const clock = useCountUp(timing.fields.seconds);
  const minutes = computed(() => Math.floor(clock.seconds.value / 60));
  const member = useLoaded(loadMember);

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
    timing.discard();
    timing.clear();
  }

  /** `endedAt` is when the last whole minute had passed. */
  async function deliver(ref: DayTaskRef, endedAt: number, sessionId: string): Promise<void> {
    const owner = currentOwner();
    const useTime = minutes.value;
    try {
      await reportDayTask(ref, { useTime, endedAt: endedAt || undefined }, { sessionId });
    } catch (failure) {
      const since = endedAt - 60_000 * useTime;
      if (!isFinalRefusal(failure)) keepStudyTime(owner, since, { ...ref, sessionId }, endedAt);
      throw failure;
    }
  }

  const { run: report, busy: isReporting } = useAction(
    async (ref: DayTaskRef) => {
      await timing.send(({ endedAt, sessionId }) => deliver(ref, endedAt, sessionId));
      const before = member.value.value;
      if (before) keepMember({ noteOrganizeNum: before.noteOrganizeNum + 1 });
      await member.load();
      status.value = 'completed';
    },
    {
      // After a final refusal, such as that of a closed membership, another tap would not help.
      failed: refusalText('提交失败，计时已保留，稍后会自动提交'),
      unconfirmed: '网络异常，计时已保留，联网后会自动提交',
    },
  );

  async function endTimer(): Promise<void> {
    pause();
    keepsAwake.value = false;
    await (task ? report(task) : toast('数据有误,请退出重试'));
  }

  watch(
    minutes,
    (passed) =>
      Object.assign(timing.fields, { seconds: clock.seconds.value, endedAt: passed > 0 ? Date.now() : 0 }),
    { flush: 'sync' },
  );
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
