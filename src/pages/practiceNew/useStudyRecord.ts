// The figures of the student's day.
import { isSignedIn, readUser } from '@/api/user';
import { RequestGate } from '@/questions/bank/timing';
import { shallowRef } from 'vue';
import { getByStudyDate } from './practiceTabApi';
import { studyRecord } from './studyRecord';

export function useStudyRecord() {
  const doQueRecord = shallowRef(studyRecord({}));
  const gate = new RequestGate();

  async function getStudyAndZuoti(): Promise<void> {
    if (!isSignedIn()) return;
    const ticket = gate.next('day');
    const { userOpenid } = readUser();
    try {
      const day = await getByStudyDate();
      // The user's id was read before the wait, so a reply is dropped if the account has changed
      // since or the ticket is no longer current. An empty reply sets the figures to zero, whereas
      // a failed request leaves the old ones.
      const isAwaited = gate.current('day', ticket) && readUser().userOpenid === userOpenid;
      if (isAwaited) doQueRecord.value = studyRecord(day ?? {});
    } catch (failure) {
      console.info('今日学习记录加载失败', failure);
    }
  }

  return { doQueRecord, getStudyAndZuoti };
}
