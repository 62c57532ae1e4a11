// The student's clock-in record, and the tap that clocks her in.
import { useLoaded } from '@/api/loaded';
import { failureText } from '@/api/refusal';
import { currentOwner, isOwner, readUser } from '@/api/user';
import { checkLogin } from '@/components/actions/checkLogin';
import { tellWriteFailure, useAction } from '@/components/actions/useAction';
import { fetchClockInCount, fetchPunchRecord, savePunchRecord } from '@/features/clockIn/clockInApi';
import {
  afterClockIn,
  clockInDayKey,
  isInClockInWindow,
  outsideWindowText,
} from '@/features/clockIn/punchRecord';
import { modal, toast } from '@/platform/dialogs';
import { computed, ref, watch, type Ref } from 'vue';

const failed = '打卡失败，请稍后再试';
const noClockIns = { points: 0, accrueDays: 0, runningDays: 0, punchTimeStamp: 0 };

/** `today` is the key of the day that the page shows. */
export function useClockIn(today: Readonly<Ref<number>>) {
  const figures = useLoaded(
    async () => (await fetchPunchRecord(currentOwner())) ?? noClockIns,
    '打卡记录加载失败，请重试',
  );
  /** The day of a clock-in that the service has confirmed, in case the figures then fail to load. */
  const confirmedDay = ref<number>();
  watch(currentOwner, () => (confirmedDay.value = undefined));

  const { run, busy } = useAction(
    async (dayKey: number) => {
      const { userOpenid: stuOpenid, nickName: stuName, avatar } = readUser();
      // The record is read again, because its load may have failed or another phone may have changed it.
      const [held, earlier] = await Promise.all([fetchPunchRecord(stuOpenid), fetchClockInCount(dayKey)]);
      try {
        if (held?.punchTimeStamp !== dayKey)
          await savePunchRecord({
            id: held?.id,
            stuOpenid,
            stuName,
            avatar,
            ...afterClockIn(held, dayKey, earlier),
          });
        if (!isOwner(stuOpenid)) return;
        confirmedDay.value = dayKey;
        void toast('打卡成功', { icon: 'success', duration: 2000 });
      } catch (failure) {
        tellWriteFailure(failure, failureText(failure, failed));
      }
      await figures.load();
    },
    // Only the two reads can fail with this text; the write reports its own failure.
    { failed, readOnly: true },
  );

  async function clockIn(): Promise<void> {
    if (!checkLogin()) return;
    const now = new Date();
    if (isInClockInWindow(now)) await run(clockInDayKey(now));
    else
      await modal({
        title: '温馨提示',
        content: outsideWindowText,
        confirmText: '我知道了',
        showCancel: false,
      });
  }

  const isDone = computed(() =>
    [confirmedDay.value, figures.value.value?.punchTimeStamp].includes(today.value),
  );

  return { figures, isDone, busy, clockIn };
}
