// Plays the lesson of a task. Its study ends with its film.
import { currentOwner } from '@/api/user';
import { beginNavigation } from '@/components/actions/beginNavigation';
import { lessonStarts, liveWords } from '@/features/lessons/lessonStarts';
import type { StudiedMinutes } from '@/features/lessons/studyTime';
import { useStudyTimer } from '@/features/lessons/useStudyTimer';
import { openVideo } from '@/features/lessons/videos';
import type { DayTaskItem } from '@/features/supervisor/dayTask';
import { toast } from '@/platform/dialogs';
import { readDate } from '@/utils/dateUtils';
import { fetchLesson, type TaskLesson } from './dailyPlanApi';

/** Returns what keeps the lesson from being played, as far as that can be seen without a token. */
function lackOf({ videoInfo: { sectionType, videoId, roomId }, endTime }: TaskLesson): string | undefined {
  if (sectionType === '点播') return videoId ? undefined : '视频还未更新，请稍等哦~';
  if (sectionType !== '直播') return '视频信息缺失';
  return roomId && Number.isNaN(readDate(endTime).getTime()) ? '时间格式错误' : undefined;
}

/** `onCounted` is called when the service has counted minutes while the lesson is running. */
export function useLessonStudy(onCounted: (counted: StudiedMinutes[]) => void) {
  const { withToken, startLive } = lessonStarts({ unplayable: '播放失败', failed: '请求异常' });
  const { start } = useStudyTimer(onCounted);

  /** The minutes start only when something has opened, so a lesson that cannot be played does not finish its task. */
  async function playVideos(task: DayTaskItem, planId: number): Promise<void> {
    const isWanted = beginNavigation();
    const lesson = await fetchLesson(task);
    if (!isWanted()) return;
    const lack = lackOf(lesson);
    if (lack) return void toast(lack);
    const { videoInfo, endTime } = lesson;
    const hasOpened = await (videoInfo.sectionType === '点播'
      ? withToken(() => openVideo(videoInfo.videoId))
      : startLive({ ...videoInfo, endTime }, liveWords));
    if (hasOpened) start(currentOwner(), { ...task, id: planId, sessionId: '' });
  }

  return playVideos;
}
