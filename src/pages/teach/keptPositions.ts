// How far a student has got in the lessons of a course lies on the phone as soon as it is measured, and goes to the service
// from there: neither a lost network nor a killed app loses it.
import { flag, listOf, record } from '@/api/read';
import { isFinalRefusal } from '@/api/refusal';
import { isOwner } from '@/api/user';
import { isSamePosition, readProgress, type Progress } from '@/features/lessons/catalogue';
import { storage } from '@/platform/storage';
import { updateUserLookDetails } from './coursesApi';

interface Kept {
  progress: Progress;
  isSent: boolean;
}

const readKept = listOf((value): Kept => ({
  progress: readProgress(record(value).progress),
  isSent: flag(record(value).isSent),
}));

export function keptPositions(owner: string, courseId: number) {
  const key = `qrv:lesson-positions:${JSON.stringify([owner, courseId])}` as const;
  let sending = Promise.resolve();

  /** One a lesson, the latest last. */
  const all = () => readKept(storage.get(key));
  const unsent = () => all().filter(({ isSent }) => !isSent);
  const store = (kept: Kept[]) => (kept.length > 0 ? storage.set(key, kept) : storage.remove(key));

  /** A lesson that has played on meanwhile is still to be sent. */
  function markSent(sent: Progress): void {
    const isIt = ({ progress }: Kept) =>
      isSamePosition(progress, sent) && progress.lookTime === sent.lookTime;
    store(all().map((kept) => (isIt(kept) ? { ...kept, isSent: true } : kept)));
  }

  /** In their order, and none past one that failed: the service takes the last that it gets for the latest. */
  async function sendAll(): Promise<void> {
    for (const { progress } of unsent()) {
      if (!isOwner(owner)) return;
      try {
        await updateUserLookDetails(owner, courseId, progress);
      } catch (failure) {
        console.info('播放进度未能保存', failure);
        if (!isFinalRefusal(failure)) return;
      }
      markSent(progress);
    }
  }

  return {
    keep(progress: Progress): void {
      const others = all().filter((kept) => !isSamePosition(kept.progress, progress));
      store([...others, { progress, isSent: false }]);
    },
    /** Never rejects: what did not get through goes with the next. */
    send: (): Promise<void> => (sending = sending.then(sendAll)),
    latest: (): Progress[] => all().map(({ progress }) => progress),
    /** The service tells the rest itself, with what was watched on other phones since. */
    forgetSent: (): void => store(unsent()),
  };
}
