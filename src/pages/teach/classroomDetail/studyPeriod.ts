// Study time runs from the first lesson that is started until the classroom closes, and goes to the service in slices.
import { isSignedIn } from '@/api/user';
import { storage } from '@/platform/storage';
import { onHide, onLoad, onUnload } from '@/shell';
import { addStudyTime } from '../coursesApi';

const minute = 60_000;
/** The service is told tenths of a minute. */
const step = minute / 10;

export function useStudyPeriod(owner: () => string) {
  /** Sends what has gone by, and opens the next period. What rounding leaves over goes into that one. */
  function addStudyRecord(): void {
    const start = storage.get('coursePlayStartTime') ?? Date.now();
    // Without a login the time runs on until the student is back.
    const steps = isSignedIn() ? Math.max(0, Math.round((Date.now() - start) / step)) : 0;
    storage.set('coursePlayStartTime', start + steps * step);
    if (steps === 0) return;
    addStudyTime(owner(), steps / 10).catch((failure: unknown) => console.info('学习时长未能记录', failure));
  }

  function sendAfter(least: number): void {
    const start = storage.get('coursePlayStartTime');
    if (start !== undefined && Date.now() - start > least) addStudyRecord();
  }

  const sendIfLong = () => sendAfter(minute);

  onLoad(() => storage.remove('coursePlayStartTime'));
  onHide(sendIfLong);
  onUnload(() => sendAfter(0));

  return { addStudyRecord, sendIfLong };
}
