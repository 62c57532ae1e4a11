// Starts the lessons of a classroom, records each start, and learns from the player how far the student has watched.
import { currentOwner, readUser } from '@/api/user';
import { beginNavigation } from '@/components/actions/beginNavigation';
import {
  flatSections,
  goListenCourse,
  isOutdated,
  lessonAddress,
  startSecond,
  updateLookTime,
  type CourseSection,
  type LessonPosition,
  type PlacedLesson,
  type Progress,
} from '@/features/lessons/catalogue';
import { sendStudyTime } from '@/features/lessons/studyTime';
import { useStudyTimer } from '@/features/lessons/useStudyTimer';
import { videoToken } from '@/features/lessons/videos';
import { toast } from '@/platform/dialogs';
import { storage } from '@/platform/storage';
import { onLoad, onShow, push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';
import { watch } from 'vue';
import type { Classroom, Course } from '../course';
import { addUserLookRecord, fetchClassroom } from '../coursesApi';
import { keptPositions } from '../keptPositions';
import { lessonStarts, liveWords } from '@/features/lessons/lessonStarts';
import type { VideoPlayerParam } from '../videoPlayerParam';

/**
 * `play` starts a chosen lesson and `resume` picks one from the last record. Both run videos
 * through `startVideo`, and a start is recorded only after a token was granted or `startLive`
 * reported success. Progress from the player, the service and the phone all goes through
 * `takeOver`.
 */
export function useLessons(classroom: () => Classroom | undefined) {
  /** The account that started the last lesson. */
  let owner = '';
  const study = useStudyTimer();
  const { withToken, startLive } = lessonStarts();

  function recordStart(course: Course, position: LessonPosition): void {
    // If `currentOwner()` gives nothing, the account of the previous start is kept for the study
    // time and the record.
    owner = currentOwner() || owner;
    study.start(owner);
    addUserLookRecord(owner, course, position).catch((failure: unknown) =>
      console.info('观看记录未能保存', failure),
    );
  }

  function takeOver(shown: Classroom, progress: Progress): void {
    updateLookTime(shown.course.catalogue, progress);
    // The record of the last watched lesson changes only for progress that is not outdated, so
    // `catchUp` can pass lessons in catalogue order without the last one in the list winning.
    if (!isOutdated(progress, shown.userNewLookRecord)) shown.userNewLookRecord = progress;
  }

  /** Takes over what another phone has played since this page was loaded. A lesson does not wait long for that. */
  async function catchUp(): Promise<void> {
    const shown = classroom();
    if (!shown) return;
    // A failure or a wait of more than 3 seconds gives undefined and so an empty list, and the
    // lesson starts from the progress the page already has.
    const newest = await fetchClassroom(String(shown.course.id), { timeout: 3000 }).catch(() => undefined);
    const lessons = newest ? flatSections(newest.course.catalogue) : [];
    for (const { lesson, position } of lessons)
      if (lesson.lookedAt > 0) takeOver(shown, { ...lesson, ...position });
  }

  onLoad(() => sendStudyTime(readUser().userOpenid));
  onShow(catchUp);

  async function startVideo(
    course: Course,
    { lesson, position }: Pick<PlacedLesson, 'lesson' | 'position'>,
    startOf: (lesson: CourseSection) => number,
  ) {
    const { videoId } = lesson;
    if (!videoId) return toast('视频内容还未上传，请稍等');
    await withToken(async () => {
      const isWanted = beginNavigation();
      // The token and the newer progress are fetched side by side. `startOf` reads the lesson only
      // after both, so that it can see a position that `catchUp` has just taken over.
      const [answer] = await Promise.all([videoToken(videoId), catchUp()]);
      // A refused token goes back to `withToken`. When the start is no longer wanted, nothing is
      // recorded and no page opens.
      if (answer?.code !== 0 || !isWanted()) return answer;
      recordStart(course, position);
      storage.set('courseMulu', course.catalogue);
      const { userOpenid: userId, nickName: userName } = readUser();
      const options = { isLandscape: true, supportBackgroundAudio: true, autoplay: true };
      const param: VideoPlayerParam = {
        addDetail: lessonAddress(course.id, position),
        lookTime: startOf(lesson),
        videoConfig: { videoId, token: answer.token, userId, userName, ...options },
      };
      await push(pageUrl('/pages/teach/videoPlayer/videoPlayer', { param }));
      return answer;
    });
  }

  // A live lesson without a video opens the live class. One that has a video plays like a recorded
  // lesson, and any other section type does nothing.
  async function play(course: Course, lesson: CourseSection, position: LessonPosition): Promise<void> {
    const isLive = lesson.sectionType === '直播';
    if (isLive && !lesson.videoId) {
      if (await startLive(lesson, liveWords)) recordStart(course, position);
    } else if (isLive || lesson.sectionType === '点播')
      await startVideo(course, { lesson, position }, startSecond);
  }

  // A string from `goListenCourse` is a message to show in place of a lesson. With a length of
  // 1800, a position of 1800 restarts at 0, while 1200 continues at 1200.
  async function resume({ course, userNewLookRecord }: Classroom): Promise<void> {
    const chosen = goListenCourse(course.catalogue, userNewLookRecord);
    if (typeof chosen === 'string') return toast(chosen);
    // A lesson that started at its very end would be skipped at once.
    return startVideo(course, chosen, ({ lookTime, courseTime }) => (lookTime === courseTime ? 0 : lookTime));
  }

  function updateFormatTime(progress: Progress): void {
    const shown = classroom();
    if (shown) takeOver(shown, progress);
  }

  // After the student has watched without a network, or after the app was killed, the positions on the phone are newer
  // than the service's.
  watch(classroom, async (loaded) => {
    // Runs when another classroom object is loaded, not when progress changes inside it. The kept
    // positions are shown before they are sent, so the page does not wait for the network.
    if (!loaded) return;
    const kept = keptPositions(currentOwner(), loaded.course.id);
    kept.forgetSent();
    kept.latest().forEach(updateFormatTime);
    await kept.send();
  });

  return { play, resume, updateFormatTime };
}
