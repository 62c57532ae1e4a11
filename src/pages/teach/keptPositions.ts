// The positions that a student has reached in the lessons of a course. A position is stored on the phone as soon as the
// player reports it, and is sent to the service from there, so that neither a lost network nor a killed app loses it.
// Each position carries the time at which it was reached. One that is sent late therefore does not replace what the
// student has watched on another phone since.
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

  /** Returns one position for each lesson. */
  const all = () => readKept(storage.get(key));
  const unsent = () => all().filter(({ isSent }) => !isSent);
  const store = (kept: Kept[]) => (kept.length > 0 ? storage.set(key, kept) : storage.remove(key));

  /** If the lesson has played on while its position was sent, the new position stays unsent. */
  function markSent(sent: Progress): void {
    const isIt = ({ progress }: Kept) =>
      isSamePosition(progress, sent) && progress.lookedAt === sent.lookedAt;
    store(all().map((kept) => (isIt(kept) ? { ...kept, isSent: true } : kept)));
  }

  /** Stops at the first failure, because without a network the other requests would fail too. */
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
    /** Never rejects. Positions that could not be sent are sent by the next call. */
    send: (): Promise<void> => (sending = sending.then(sendAll)),
    latest: (): Progress[] => all().map(({ progress }) => progress),
    /** Drops the positions that the service has, because it returns them itself, with newer ones from other phones. */
    forgetSent: (): void => store(unsent()),
  };
}
