// Study time runs from the first lesson that is started until the classroom closes, and goes to the service in slices.
import { readUser } from '@/api/user';
import { keepStudyTime, sendStudyTime } from '@/features/lessons/studyTime';
import { storage } from '@/platform/storage';
import { onHide, onLoad, onShow, onUnload } from '@/shell';

const minute = 60_000;

export function useStudyPeriod(owner: () => string) {
  let ticker: ReturnType<typeof setInterval> | undefined;

  /** Sends what has gone by, and opens the next period. */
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
  // A live class covers the classroom for hours without hiding it, and the app may be ended there.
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
