// Study time runs from the first lesson that is started until the classroom closes, and goes to the service in slices.
import { lacksLogin } from '@/api/refusal';
import { readUser } from '@/api/user';
import { isOffline } from '@/platform/device';
import { storage } from '@/platform/storage';
import { onHide, onLoad, onUnload } from '@/shell';
import { addStudyTime } from '../coursesApi';

const minute = 60_000;
/** The service is told tenths of a minute. */
const step = minute / 10;

const keyOf = (owner: string) => `qrv:study-time:${JSON.stringify([owner])}` as const;

const keepSteps = (owner: string, steps: number) =>
  storage.set(keyOf(owner), (storage.get(keyOf(owner)) ?? 0) + steps);

/** Time waits on the phone for a network and a login. What may have reached the service is not sent again. */
async function sendKept(owner: string): Promise<void> {
  if ((await isOffline()) || readUser().userOpenid !== owner) return;
  const steps = storage.get(keyOf(owner));
  if (!steps) return;
  storage.remove(keyOf(owner));
  try {
    await addStudyTime(owner, steps / 10);
  } catch (failure) {
    console.info('学习时长未能记录', failure);
    if (lacksLogin(failure)) keepSteps(owner, steps);
  }
}

export function useStudyPeriod(owner: () => string) {
  /** Sends what has gone by, and opens the next period. What rounding leaves over goes into that one. */
  function addStudyRecord(): void {
    const start = storage.get('coursePlayStartTime') ?? Date.now();
    const steps = Math.max(0, Math.round((Date.now() - start) / step));
    storage.set('coursePlayStartTime', start + steps * step);
    if (steps === 0) return;
    keepSteps(owner(), steps);
    void sendKept(owner());
  }

  function sendAfter(least: number): void {
    const start = storage.get('coursePlayStartTime');
    if (start !== undefined && Date.now() - start > least) addStudyRecord();
  }

  const sendIfLong = () => sendAfter(minute);

  onLoad(async () => {
    storage.remove('coursePlayStartTime');
    await sendKept(readUser().userOpenid);
  });
  onHide(sendIfLong);
  onUnload(() => sendAfter(0));

  return { addStudyRecord, sendIfLong };
}
