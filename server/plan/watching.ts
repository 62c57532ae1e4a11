// What a student has watched: the position in each lesson, and the lesson that was started last.
import { reachedWith } from '@/features/lessons/catalogue';
import { DateAddDay, formatTime2 } from '@/utils/dateUtils';
import { calls, refuse, type Call } from '../call';
import { kind, type Stored } from '../records';
import { lessonsOf, type Position } from '../samples/courses/catalogues';
import { courseById, type Course } from '../samples/courses/courses';
import { currentEnrolments, isSupervisedIn, mayStudy, mustStudy } from './enrolment';

interface LessonProgress extends Stored, Position {
  userOpenid: string;
  courseId: number;
  lookTime: number;
  courseTime: number;
  isFinish: number;
  /** In ms. Records of earlier versions lack it. */
  lookedAt?: number;
}

interface LookRecord extends Stored {
  userOpenid: string;
  studyDate: string;
  courseId: number;
  courseName: string;
  courseChapter: string;
  courseSection: string;
  schedule: number;
}

const sample = { userOpenid: 'qrv100001', courseId: 201 };

const lessonProgress = kind<LessonProgress>(
  'lessonProgress',
  (now) =>
    [120, 45].map((lookTime, threeMulu) => ({
      id: threeMulu + 1,
      ...sample,
      ...{ oneMulu: 0, twoMulu: 0, threeMulu },
      ...{ lookTime, courseTime: 120, isFinish: Number(lookTime === 120) },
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
      schedule: 0.08,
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
    .map((progress) => ({ lookedAt: 0, ...progress }))
    .sort((one, other) => other.lookedAt - one.lookedAt);

export function studiedCourse(call: Call) {
  const course = courseById(call.number('courseId')) ?? refuse('课程已下架', 404);
  mustStudy(call, course.id);
  return course;
}

/** Makes this the caller's last lesson, which the 我的 tab offers to continue. */
export function recordLastLesson(
  call: Call,
  { id, name }: Course,
  lesson: Pick<LookRecord, 'courseChapter' | 'courseSection' | 'schedule'>,
): number {
  const [userOpenid, studyDate] = [call.owner(), formatTime2(call.now)];
  return call.records(lookRecords).add({ userOpenid, studyDate, courseId: id, courseName: name, ...lesson })
    .id;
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
  return newest && { courseId: newest.courseId, courseName: newest.courseName, schedule: 0 };
}

export default calls({
  'POST /api/teach/userLookCourseDetail/add': (call) => {
    const { number } = call;
    const userOpenid = call.owner();
    const course = studiedCourse(call);
    const position = sentPosition(call);
    const [lookTime, courseTime] = [number('lookTime'), number('courseTime')];
    if (!lessonsOf(course, call.now).some(isAt(position))) refuse('课时不存在', 404);
    if (courseTime <= 0 || lookTime < 0 || lookTime > courseTime) refuse('播放进度有误', 400);

    // A phone sends a position late if it had no network. A fast clock must not make it later than it can be.
    const now = call.now.getTime();
    const lookedAt = call.has('lookedAt') ? Math.min(number('lookedAt'), now) : now;
    const progress = { lookTime, courseTime, isFinish: number('isFinish'), lookedAt };
    const known = progressIn(call, userOpenid, course.id).find(isAt(position));
    const records = call.records(lessonProgress);
    // The record is stored anew, so that it becomes the newest of those from the same moment.
    if (known) records.remove(known.id);
    return records.add({ userOpenid, courseId: course.id, ...position, ...reachedWith(progress, known) }).id;
  },

  'POST /api/teach/userLookRecord/add': (call) => {
    const course = studiedCourse(call);
    return recordLastLesson(call, course, {
      courseChapter: call.text('courseChapter'),
      courseSection: call.text('courseSection'),
      schedule: Math.min(1, Math.max(0, call.number('schedule'))),
    });
  },

  'GET /api/teach/userLookRecord/getByUserOpenid/:userOpenid': (call) => {
    const userOpenid = call.owner();
    const last = courseToGoOnWith(call, userOpenid);
    return last && { ...last, isSupervised: isSupervisedIn(call, userOpenid, last.courseId) };
  },
});
