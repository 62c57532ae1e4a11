// Starting the lessons of a classroom with the records that go with it, and hearing from the player how far they got.
import { currentOwner, readUser } from '@/api/user';
import { beginNavigation } from '@/components/actions/beginNavigation';
import {
  goListenCourse,
  lessonAddress,
  startSecond,
  updateLookTime,
  type CourseSection,
  type LessonPosition,
  type Progress,
} from '@/features/lessons/catalogue';
import { videoToken } from '@/features/lessons/videos';
import { toast } from '@/platform/dialogs';
import { storage } from '@/platform/storage';
import { push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';
import { watch } from 'vue';
import type { Classroom, Course } from '../course';
import { addUserLookRecord } from '../coursesApi';
import { keptPositions } from '../keptPositions';
import { lessonStarts, liveWords } from '@/features/lessons/lessonStarts';
import type { VideoPlayerParam } from '../videoPlayerParam';
import { useStudyPeriod } from './studyPeriod';

export function useLessons(classroom: () => Classroom | undefined) {
  /** Who started the last lesson. */
  let owner = '';
  const period = useStudyPeriod(() => owner);
  const { withToken, startLive } = lessonStarts();

  function recordStart(course: Course, position: LessonPosition): void {
    period.addStudyRecord();
    owner = currentOwner() || owner;
    addUserLookRecord(owner, course, position).catch((failure: unknown) =>
      console.info('观看记录未能保存', failure),
    );
  }

  async function startVideo(course: Course, videoId: string, position: LessonPosition, lookTime: number) {
    if (!videoId) return toast('视频内容还未上传，请稍等');
    await withToken(async () => {
      const isWanted = beginNavigation();
      storage.set('courseMulu', course.catalogue);
      recordStart(course, position);
      const answer = await videoToken(videoId);
      const { userOpenid: userId, nickName: userName } = readUser();
      const options = { isLandscape: true, supportBackgroundAudio: true, autoplay: true };
      const param: VideoPlayerParam = {
        addDetail: lessonAddress(course.id, position),
        lookTime,
        videoConfig: { videoId, token: answer.token, userId, userName, ...options },
      };
      if (answer.code === 0 && isWanted())
        await push(pageUrl('/pages/teach/videoPlayer/videoPlayer', { param }));
      return answer;
    });
  }

  async function play(course: Course, lesson: CourseSection, position: LessonPosition): Promise<void> {
    const isLive = lesson.sectionType === '直播';
    if (isLive && !lesson.videoId) await startLive(lesson, liveWords, () => recordStart(course, position));
    else if (isLive || lesson.sectionType === '点播')
      await startVideo(course, lesson.videoId, position, startSecond(lesson));
  }

  async function resume({ course, userNewLookRecord }: Classroom): Promise<void> {
    const chosen = goListenCourse(course.catalogue, userNewLookRecord);
    if (typeof chosen === 'string') return toast(chosen);
    const { videoId, lookTime, courseTime } = chosen.lesson;
    // Started at its very end, it would be skipped at once.
    return startVideo(course, videoId, chosen.position, lookTime === courseTime ? 0 : lookTime);
  }

  function updateFormatTime(progress: Progress): void {
    const shown = classroom();
    if (!shown) return;
    updateLookTime(shown.course.catalogue, progress);
    shown.userNewLookRecord = progress;
    // Under the player this page hears of nothing else, and the app may be ended there.
    period.sendIfLong();
  }

  // What was watched without a network, or until the app was killed, is newer than what the service has told.
  watch(classroom, async (loaded) => {
    if (!loaded) return;
    const kept = keptPositions(currentOwner(), loaded.course.id);
    kept.forgetSent();
    kept.latest().forEach(updateFormatTime);
    await kept.send();
  });

  return { play, resume, updateFormatTime };
}
