// How far a student has got in the lessons of a course lies on the phone as soon as it is measured, and goes to the service
// from there: neither a lost network nor a killed app loses it. Each position says when it was reached, so one that is sent
// late does not replace what the student has watched on another phone since.
import { flag, listOf, record } from '@/api/read';
import { isFinalRefusal } from '@/api/refusal';
import { isOwner } from '@/api/user';
import { isSamePosition, reachedWith, readProgress, type Progress } from '@/features/lessons/catalogue';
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

  /** One a lesson. */
  const all = () => readKept(storage.get(key));
  const unsent = () => all().filter(({ isSent }) => !isSent);
  const store = (kept: Kept[]) => (kept.length > 0 ? storage.set(key, kept) : storage.remove(key));

  /** A lesson that has played on meanwhile is still to be sent. */
  function markSent(sent: Progress): void {
    const isIt = ({ progress }: Kept) =>
      isSamePosition(progress, sent) && progress.lookedAt === sent.lookedAt;
    store(all().map((kept) => (isIt(kept) ? { ...kept, isSent: true } : kept)));
  }

  /** Stops at the first failure: without a network, the others would fail as well. */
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
      const isSame = (kept: Kept) => isSamePosition(kept.progress, progress);
      const before = all().find(isSame)?.progress;
      const others = all().filter((kept) => !isSame(kept));
      store([...others, { progress: { ...progress, ...reachedWith(progress, before) }, isSent: false }]);
    },
    /** Never rejects: what did not get through goes with the next. */
    send: (): Promise<void> => (sending = sending.then(sendAll)),
    latest: (): Progress[] => all().map(({ progress }) => progress),
    /** The service tells the rest itself, with what was watched on other phones since. */
    forgetSent: (): void => store(unsent()),
  };
}
