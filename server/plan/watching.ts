// What a student has watched, in the classroom or from her daily plan: the position in each lesson, and the last lesson.
import { isNearlyOver, reachedWith } from '@/features/lessons/catalogue';
import { DateAddDay, formatTime2 } from '@/utils/dateUtils';
import { calls, refuse, type Call } from '../call';
import { kind, type Stored } from '../records';
import { filmSeconds, lessonsOf, type PlacedLesson, type Position } from '../catalogue/courses/catalogues';
import { courseById, type Course } from '../catalogue/courses/courses';
import { currentEnrolments, isSupervisedIn, mayStudy, mustStudy } from './enrolment';
import { pastMomentIn } from '../sentDates';
import { members } from './supervisor/members';
import { advanceCourse, dayPlans, finishTask, possibleMinutes } from './supervisor/plans';

interface Reached {
  lookTime: number;
  courseTime: number;
  isFinish: number;
}

interface LessonProgress extends Stored, Position, Reached {
  userOpenid: string;
  courseId: number;
  /** In ms. */
  lookedAt: number;
}

interface LookRecord extends Stored {
  userOpenid: string;
  studyDate: string;
  courseId: number;
  courseName: string;
  courseChapter: string;
  courseSection: string;
}

const sample = { userOpenid: 'qrv100001', courseId: 201 };

const lessonProgress = kind<LessonProgress>(
  'lessonProgress',
  (now) =>
    [filmSeconds, 45].map((lookTime, threeMulu) => ({
      id: threeMulu + 1,
      ...sample,
      ...{ oneMulu: 0, twoMulu: 0, threeMulu },
      ...{ lookTime, courseTime: filmSeconds, isFinish: Number(lookTime === filmSeconds) },
      lookedAt: DateAddDay(now, threeMulu - 2).getTime(),
    })),
  ['userOpenid'],
);

const lookRecords = kind<LookRecord>(
  'lookRecord',
  (now) => [
    {
      id: 1,
      ...sample,
      studyDate: formatTime2(now),
      courseName: '管综数学基础班',
      courseChapter: '整数',
      courseSection: '质数与合数',
    },
  ],
  ['userOpenid'],
);

export const sentPosition = ({ number }: Call): Position => ({
  oneMulu: number('oneMulu'),
  twoMulu: number('twoMulu'),
  threeMulu: number('threeMulu'),
});

export const isAt = (one: Position) => (other: Position) =>
  one.oneMulu === other.oneMulu && one.twoMulu === other.twoMulu && one.threeMulu === other.threeMulu;

/** The lesson that was watched last comes first. */
export const progressIn = (call: Call, userOpenid: string, courseId: number) =>
  call
    .records(lessonProgress)
    .where({ userOpenid, courseId })
    .sort((one, other) => other.lookedAt - one.lookedAt);

export function studiedCourse(call: Call) {
  const course = courseById(call.number('courseId')) ?? refuse('课程已下架', 404);
  mustStudy(call, course.id);
  return course;
}

/** Makes this the caller's last lesson, which the 我的 tab offers to continue. */
function recordLastLesson(
  call: Call,
  { id, name }: Course,
  lesson: Pick<LookRecord, 'courseChapter' | 'courseSection'>,
): number {
  const records = call.records(lookRecords);
  const watched = { userOpenid: call.owner(), courseId: id, ...lesson };
  // Each lesson has one record, which is stored anew to become the newest.
  const known = records.find(watched);
  if (known) records.remove(known.id);
  return records.add({ ...watched, courseName: name, studyDate: formatTime2(call.now) }).id;
}

/** Saves how far the caller has got. The lesson becomes her last one, unless she has watched another since. */
function savePosition(
  call: Call,
  course: Course,
  placed: PlacedLesson,
  reached: Reached,
  at: number,
): number {
  const userOpenid = call.owner();
  const { lesson, directory, oneMulu, twoMulu, threeMulu } = placed;
  const records = call.records(lessonProgress);
  const isLatest = records.where({ userOpenid }).every(({ lookedAt }) => lookedAt <= at);
  const known = progressIn(call, userOpenid, course.id).find(isAt(placed));
  // The record is stored anew, so that it becomes the newest of those from the same moment.
  if (known) records.remove(known.id);
  if (isLatest) recordLastLesson(call, course, { courseChapter: directory, courseSection: lesson.name });
  const position = { userOpenid, courseId: course.id, oneMulu, twoMulu, threeMulu };
  return records.add({ ...position, ...reachedWith({ ...reached, lookedAt: at }, known) }).id;
}

/** The vendor's own player, in which the daily plan shows a lesson, tells no position. The time there moves it on. */
export function watchOn(call: Call, courseId: number, lessonNumber: number, seconds: number): void {
  const course = courseById(courseId);
  const placed = course && lessonsOf(course, call.now)[lessonNumber - 1];
  if (!placed) return;
  const known = progressIn(call, call.owner(), courseId).find(isAt(placed));
  const courseTime = known?.courseTime ?? filmSeconds;
  const lookTime = Math.min(courseTime, (known?.lookTime ?? 0) + seconds);
  savePosition(call, course, placed, { lookTime, courseTime, isFinish: 0 }, pastMomentIn(call, 'endedAt'));
}

const isWatched = (reached?: Reached) =>
  reached !== undefined && (reached.isFinish === 1 || isNearlyOver(reached));

/**
 * The share of a course's lessons that the student has begun, from 0 to 1. Watching can only raise it, in whatever order she
 * takes the lessons. Live classes have no position, so their starts count.
 */
function begunShare(call: Call, userOpenid: string, courseId: number): number {
  const course = courseById(courseId);
  const lessons = course ? lessonsOf(course, call.now) : [];
  const watched = progressIn(call, userOpenid, courseId);
  const started = new Set(
    call
      .records(lookRecords)
      .where({ userOpenid, courseId })
      .map(({ courseChapter, courseSection }) => `${courseChapter} ${courseSection}`),
  );
  const begun = lessons.filter(
    (placed) => started.has(`${placed.directory} ${placed.lesson.name}`) || watched.some(isAt(placed)),
  );
  return Math.round((100 * begun.length) / (lessons.length || 1)) / 100;
}

/**
 * Tells the supervisor of a lesson that was watched in the classroom. Its open tasks are finished, where its minutes count
 * once, and later plans don't ask for it.
 */
function finishLesson(call: Call, course: Course, placed: PlacedLesson, seconds: number): void {
  const userOpenid = call.owner();
  if (!call.records(members).find({ userOpenid, isVip: 1 })) return;
  const watched = { courseId: course.id, lesson: lessonsOf(course, call.now).findIndex(isAt(placed)) + 1 };
  const open = call
    .records(dayPlans)
    .where({ userOpenid })
    .flatMap(({ id, tasks }) => tasks.map((task) => ({ id, ...task })))
    .filter(({ taskType, result }) => taskType === 'live' && !result)
    .filter(({ courseId, lesson }) => courseId === watched.courseId && lesson === watched.lesson);
  const minutes = possibleMinutes(call, seconds);
  for (const [index, { id, sort }] of open.entries())
    finishTask(call, id, sort, { useTime: index === 0 ? minutes : 0 });
  const known = progressIn(call, userOpenid, course.id).find(isAt(placed));
  if (open.length === 0 && !isWatched(known)) advanceCourse(call, watched);
}

/**
 * The course that the student watched last, of those that are still open to her. Before her first lesson it is her newest
 * course, so that a student who has just paid is not told that she has none.
 */
function courseToGoOnWith(call: Call, userOpenid: string) {
  const enrolled = currentEnrolments(call).where({ userOpenid });
  const isOpen = ({ courseId }: { courseId: number }) => mayStudy(call, courseId);
  const watched = call.records(lookRecords).where({ userOpenid }).find(isOpen);
  if (watched) return watched;
  const newest = enrolled.find(isOpen);
  return newest && { courseId: newest.courseId, courseName: newest.courseName };
}

export default calls({
  'POST /api/teach/userLookCourseDetail/add': (call) => {
    const course = studiedCourse(call);
    const [lookTime, courseTime] = [call.number('lookTime'), call.number('courseTime')];
    const placed = lessonsOf(course, call.now).find(isAt(sentPosition(call))) ?? refuse('课时不存在', 404);
    if (courseTime <= 0 || lookTime < 0 || lookTime > courseTime) refuse('播放进度有误', 400);

    const reached = { lookTime, courseTime, isFinish: call.number('isFinish') };
    if (isWatched(reached)) finishLesson(call, course, placed, courseTime);
    return savePosition(call, course, placed, reached, pastMomentIn(call, 'lookedAt'));
  },

  'POST /api/teach/userLookRecord/add': (call) => {
    const course = studiedCourse(call);
    const [courseChapter, courseSection] = [call.text('courseChapter'), call.text('courseSection')];
    return recordLastLesson(call, course, { courseChapter, courseSection });
  },

  'GET /api/teach/userLookRecord/getByUserOpenid/:userOpenid': (call) => {
    const userOpenid = call.owner();
    const last = courseToGoOnWith(call, userOpenid);
    if (!last) return undefined;
    const { courseId } = last;
    const schedule = begunShare(call, userOpenid, courseId);
    return { ...last, schedule, isSupervised: isSupervisedIn(call, userOpenid, courseId) };
  },
});
