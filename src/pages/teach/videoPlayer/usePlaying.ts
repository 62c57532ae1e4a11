// Plays the lessons of a course. Each starts where the student left it, the next one follows by itself, and the
// positions are saved.
import { beginNavigation } from '@/components/actions/beginNavigation';
import {
  expandTo,
  flatSections,
  getSectionByIndices,
  isOutdated,
  isSamePosition,
  nextVideo,
  readPosition,
  startSecond,
  updateLookTime,
  type Catalogue,
  type CourseSection,
  type LessonPosition,
  type Progress,
} from '@/features/lessons/catalogue';
import { useStudyTimer } from '@/features/lessons/useStudyTimer';
import { videoToken } from '@/features/lessons/videos';
import { toast } from '@/platform/dialogs';
import type { PlayerStatus } from '@/platform/player/vendor';
import { callMember, onHide, onUnload, pageBelow, replaceArguments } from '@/shell';
import { shallowRef } from 'vue';
import { keptPositions } from '../keptPositions';
import { lessonStarts } from '@/features/lessons/lessonStarts';
import type { VideoPlayerParam } from '../videoPlayerParam';

interface PlayerView {
  setupOnlineVideo: (videoId: string, token: string) => void;
  seekTo: (seconds: number) => void;
}

/** The time in ms between two saves. If the app is killed, the service misses no more than this. */
const savesEvery = 30_000;

const isWorthKeeping = (progress: Progress | undefined): progress is Progress =>
  progress !== undefined && progress.lookTime > 0 && progress.courseTime > 0;

export function usePlaying(param: VideoPlayerParam, catalogue: Catalogue, view: () => PlayerView | null) {
  const classroom = pageBelow();
  const { withToken } = lessonStarts();
  const position = shallowRef(readPosition(param.addDetail));
  const owner = param.videoConfig.userId;
  const kept = keptPositions(owner, param.addDetail.courseId);
  const isNews = (progress: Progress) =>
    !isOutdated(progress, getSectionByIndices(catalogue, progress)?.lesson);
  /**
   * If there is no classroom below, the page was reloaded. Its address and its catalogue are then as old as the start
   * of the lesson, and the phone may know newer positions.
   */
  const newer = classroom ? [] : kept.latest().filter(isNews);
  for (const progress of newer) updateLookTime(catalogue, progress);
  const reached = newer.find((one) => isSamePosition(one, position.value));
  let lookOldTime = reached?.lookTime ?? param.lookTime;
  /** When the latest position was reached. Even if the phone's clock is slow, the next position must count as later. */
  let lookedAt = Math.max(...flatSections(catalogue).map(({ lesson }) => lesson.lookedAt));
  /** The last report of the lesson on screen. It names its lesson, so it can't be saved under another one. */
  let reported: Progress | undefined;
  let savedAt = Date.now();

  function save(): void {
    savedAt = Date.now();
    void kept.send();
    if (!isWorthKeeping(reported)) return;
    updateLookTime(catalogue, reported);
    callMember(classroom, 'updateFormatTime', reported);
  }

  function onPlayingTimeChange({ currentTime, duration }: { currentTime: number; duration: number }): void {
    if (currentTime === reported?.lookTime && duration === reported.courseTime) return;
    lookedAt = Math.max(Date.now(), lookedAt + 1);
    reported = { ...position.value, lookTime: currentTime, courseTime: duration, isFinish: 0, lookedAt };
    if (isWorthKeeping(reported)) kept.keep(reported);
    if (Date.now() - savedAt >= savesEvery) save();
  }

  async function switchTo(lesson: CourseSection, next: LessonPosition): Promise<void> {
    if (!lesson.videoId) return toast('视频ID还未上传，请稍等');
    await withToken(async () => {
      const isWanted = beginNavigation();
      const answer = await videoToken(lesson.videoId);
      if (answer?.code !== 0 || !isWanted()) return answer;
      save();
      reported = undefined;
      position.value = next;
      expandTo(catalogue, next);
      lookOldTime = startSecond(lesson);
      view()?.setupOnlineVideo(lesson.videoId, answer.token);
      const playing: VideoPlayerParam = {
        addDetail: { ...next, courseId: param.addDetail.courseId },
        lookTime: lookOldTime,
        videoConfig: { ...param.videoConfig, videoId: lesson.videoId, token: answer.token },
      };
      await replaceArguments({ param: playing });
      return answer;
    });
  }

  async function nextVideoPlay(): Promise<void> {
    // The lesson is saved first, because it is over even if the next one does not start.
    save();
    const next = nextVideo(catalogue, position.value);
    await (next ? switchTo(next.lesson, next.position) : toast('暂无新的课程可以播放了'));
  }

  async function onPlayerStatus({ playerStatus }: { playerStatus: PlayerStatus }): Promise<void> {
    if (playerStatus === 'STATE_PREPARED') view()?.seekTo(lookOldTime);
    else await nextVideoPlay();
  }

  const skip = (seconds: number) => reported && view()?.seekTo(Math.max(0, reported.lookTime + seconds));

  expandTo(catalogue, position.value);
  // The classroom below the player measures the study time. After a reload there is none.
  if (!classroom) useStudyTimer().start(owner);
  onHide(save);
  onUnload(save);

  return { position, switchTo, skip, onPlayingTimeChange, onPlayerStatus };
}
