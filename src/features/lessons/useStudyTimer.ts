// Measures for how long a student studies: as long as a film plays, also in the background, or she uses the app. Longer
// pauses don't count. The minutes are reported as they pass, because the phone may end the app.
import { followPresence, type Sign } from '@/platform/presence';
import { onScopeDispose } from 'vue';
import { keepStudyTime, sendStudyTime, type StudiedMinutes, type StudiedTask } from './studyTime';

const minute = 60_000;

interface Timing {
  owner: string;
  /** A lesson of the daily plan. The time of a classroom belongs to no task. */
  task?: StudiedTask;
  /** The start of what has not been reported yet, in ms. */
  since: number;
  seenAt: number;
  holdsFor: number;
}

const presentUntil = ({ seenAt, holdsFor }: Timing): number =>
  Date.now() - seenAt > holdsFor ? seenAt : Date.now();

/** `onCounted` is called when the service has counted minutes of tasks while the same timing runs. */
export function useStudyTimer(onCounted: (counted: StudiedMinutes[]) => void = () => {}) {
  let timing: Timing | undefined;
  let unfollow = () => {};

  async function report(reported: Timing): Promise<void> {
    const { owner, task, since } = reported;
    reported.since = keepStudyTime(owner, since, task, presentUntil(reported));
    const counted = await sendStudyTime(owner);
    if (timing === reported) onCounted(counted);
  }

  function follow({ hasFilm, holdsFor }: Sign): void {
    if (!timing) return;
    // A classroom has notes and exercises too. A lesson of the daily plan ends with its film, so that no later one counts.
    if (timing.task && !hasFilm) return unfollow();
    const pause = Date.now() - presentUntil(timing);
    Object.assign(timing, { since: timing.since + pause, seenAt: Date.now(), holdsFor });
    if (Date.now() - timing.since >= minute) void report(timing);
  }

  /** A task gets whole minutes only, so that a lesson which is closed at once is not finished. */
  function stop(): void {
    unfollow();
    if (timing && !timing.task) void report(timing);
    timing = undefined;
  }

  function start(owner: string, task?: StudiedTask): void {
    stop();
    const now = Date.now();
    timing = { owner, task, since: now, seenAt: now, holdsFor: minute };
    unfollow = followPresence(follow);
  }

  onScopeDispose(stop);
  return { start };
}
