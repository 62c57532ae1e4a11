// Plays the lesson of a task, and reports a minute of study for it every 60 s. The video vendor's screens do not tell
// when they close, so the reports go on until the member turns to something else on the daily plan.
import { currentOwner, isOwner } from '@/api/user';
import { beginNavigation } from '@/components/actions/beginNavigation';
import { lessonStarts, liveWords } from '@/features/lessons/lessonStarts';
import { openVideo } from '@/features/lessons/videos';
import type { DayTaskItem, DayTaskRef } from '@/features/supervisor/dayTask';
import { reportDayTask } from '@/features/supervisor/reportDayTask';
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

/** `onMinute` is called for each minute that the service has counted while its lesson is still the running one. */
export function useLessonStudy(onMinute: (lesson: DayTaskRef) => void) {
  const { withToken, startLive } = lessonStarts({ unplayable: '播放失败', failed: '请求异常' });
  let running: DayTaskRef | undefined;
  let ticker: ReturnType<typeof setInterval> | undefined;

  function finishStudy(): void {
    clearInterval(ticker);
    running = undefined;
  }

  async function reportStudyProgress(lesson: DayTaskRef, owner: string): Promise<void> {
    try {
      await reportDayTask(lesson, { useTime: 1, subject: lesson.subject }, { owner });
      if (running === lesson && isOwner(owner)) onMinute(lesson);
    } catch {
      console.info('A minute of the lesson was not counted.');
    }
  }

  function startStudyTimer(lesson: DayTaskRef): void {
    finishStudy();
    running = lesson;
    const owner = currentOwner();
    ticker = setInterval(() => void reportStudyProgress(lesson, owner), 60_000);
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
    if (isGranted && pages().at(-1) === page)
      startStudyTimer({ id: planId, sort: task.sort, taskType: task.taskType, subject: task.subject });
  }

  onScopeDispose(finishStudy);
  return { playVideos, finishStudy };
}
