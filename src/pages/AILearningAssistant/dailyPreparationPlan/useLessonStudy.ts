// Plays the lesson of a task, and reports its study time every 60 s. The video vendor's screens do not tell
// when they close, so the reports go on until the member turns to something else on the daily plan.
import { currentOwner, isOwner } from '@/api/user';
import { beginNavigation } from '@/components/actions/beginNavigation';
import { lessonStarts, liveWords } from '@/features/lessons/lessonStarts';
import { keepStudyTime, sendStudyTime, type StudiedTask } from '@/features/lessons/studyTime';
import { openVideo } from '@/features/lessons/videos';
import type { DayTaskItem } from '@/features/supervisor/dayTask';
import { toast } from '@/platform/dialogs';
import { pages } from '@/shell';
import { readDate } from '@/utils/dateUtils';
import { onScopeDispose } from 'vue';
import { fetchLesson, type TaskLesson } from './dailyPlanApi';

/** Returns what keeps the lesson from being played, as far as that can be seen without a token. */
function lackOf({ videoInfo: { sectionType, videoId, roomId }, endTime }: TaskLesson): string | undefined {
  if (sectionType === '点播') return videoId ? undefined : '视频还未更新，请稍等哦~';
  if (sectionType !== '直播') return '视频信息缺失';
  return roomId && Number.isNaN(readDate(endTime).getTime()) ? '时间格式错误' : undefined;
}

const minute = 60_000;

/** `onMinutes` is called when the service has counted minutes of the lesson that is still running. */
export function useLessonStudy(onMinutes: (lesson: StudiedTask, minutes: number) => void) {
  const { withToken, startLive } = lessonStarts({ unplayable: '播放失败', failed: '请求异常' });
  let running: StudiedTask | undefined;
  let ticker: ReturnType<typeof setInterval> | undefined;

  function finishStudy(): void {
    clearInterval(ticker);
    running = undefined;
  }

  async function reportStudyProgress(lesson: StudiedTask, owner: string): Promise<void> {
    for (const { id, sort, minutes } of await sendStudyTime(owner))
      if (running === lesson && isOwner(owner) && id === lesson.id && sort === lesson.sort)
        onMinutes(lesson, minutes);
  }

  function startStudyTimer(lesson: StudiedTask): void {
    finishStudy();
    running = lesson;
    const owner = currentOwner();
    let since = Date.now();
    ticker = setInterval(() => {
      // The phone suspends its timers while it sleeps, and nobody watches the lesson then.
      since = keepStudyTime(owner, Math.max(since, Date.now() - 1.5 * minute), lesson);
      void reportStudyProgress(lesson, owner);
    }, minute);
  }

  /** The minutes start only when something has opened, so a lesson that cannot be played does not finish its task. */
  async function playVideos(task: DayTaskItem, planId: number): Promise<void> {
    const isWanted = beginNavigation();
    const page = pages().at(-1);
    const lesson = await fetchLesson(task);
    if (!isWanted()) return;
    const lack = lackOf(lesson);
    if (lack) return void toast(lack);
    const { videoInfo, endTime } = lesson;
    const isGranted = await (videoInfo.sectionType === '点播'
      ? withToken(() => openVideo(videoInfo.videoId))
      : startLive({ ...videoInfo, endTime }, liveWords));
    // A token that arrives after the member has left the page is granted, but opens nothing.
    if (isGranted && pages().at(-1) === page) startStudyTimer({ ...task, id: planId, sessionId: '' });
  }

  onScopeDispose(finishStudy);
  return { playVideos, finishStudy };
}
