// Measures the study time from the start of the first lesson until the classroom closes, and reports it in periods.
import { readUser } from '@/api/user';
import { keepStudyTime, sendStudyTime } from '@/features/lessons/studyTime';
import { storage } from '@/platform/storage';
import { onHide, onLoad, onShow, onUnload } from '@/shell';

const minute = 60_000;

export function useStudyPeriod(owner: () => string) {
  let ticker: ReturnType<typeof setInterval> | undefined;

  /** Reports the time since the last report, and begins the next period. */
  function addStudyRecord(): void {
    const start = storage.get('coursePlayStartTime') ?? Date.now();
    storage.set('coursePlayStartTime', keepStudyTime(owner(), start));
    void sendStudyTime(owner());
  }

  function sendAfter(least: number): void {
    const start = storage.get('coursePlayStartTime');
    if (start !== undefined && Date.now() - start > least) addStudyRecord();
  }

  const sendIfLong = () => sendAfter(minute);

  onLoad(() => {
    storage.remove('coursePlayStartTime');
    return sendStudyTime(readUser().userOpenid);
  });
  // A live class covers the classroom for hours without hiding it, and the phone may end the app in the meantime.
  onShow(() => (ticker = setInterval(sendIfLong, minute)));
  onHide(() => {
    clearInterval(ticker);
    sendIfLong();
  });
  onUnload(() => {
    clearInterval(ticker);
    sendAfter(0);
  });

  return { addStudyRecord, sendIfLong };
}
