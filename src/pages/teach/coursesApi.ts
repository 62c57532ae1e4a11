// The requests of the course pages.
import { readPage } from '@/api/pages';
import { flag, isRecord } from '@/api/read';
import { CannotOpen, Refusal } from '@/api/refusal';
import { planUrl } from '@/api/roots';
import { isNewId, service } from '@/api/service';
import { isSignedIn, readUser } from '@/api/user';
import {
  getSectionByIndices,
  lessonAddress,
  scheduleOf,
  type LessonPosition,
  type Progress,
} from '@/features/lessons/catalogue';
import { formatTime2 } from '@/utils/dateUtils';
import {
  readClassroom,
  readCourse,
  readEnrolment,
  readListedCourse,
  type Classroom,
  type Course,
} from './course';

/**
 * For requests that must also work signed out, such as opening a course page; the others go
 * through `plan`.
 */
const openPlan = service(planUrl, { login: false });
const plan = service(planUrl);

export const pageSizes = { category: 10, free: 8, mine: 15 };

export async function fetchCourse(id: string): Promise<Course> {
  // Stops an empty id before it reaches the path.
  if (!id) throw new CannotOpen('课程参数无效，请返回重新进入');
  const path = `/api/noToken/courseList/getById/${encodeURIComponent(id)}`;
  // A visitor without a login still gets the course, just without a user to look up an enrolment
  // for.
  const userOpenid = isSignedIn() ? readUser().userOpenid : '';
  return readCourse(await openPlan.get(path, { userOpenid }, { accepts: isRecord }));
}

/** `timeout` is in ms. */
export async function fetchClassroom(id: string, { timeout }: { timeout?: number } = {}): Promise<Classroom> {
  const { userOpenid } = readUser();
  const data = await plan.get('/api/teach/courseList/getUserCourseById', { id, userOpenid }, { timeout });
  // The request succeeded but brought no record, which is reported as a course taken off sale and
  // not as an empty classroom.
  if (!isRecord(data)) throw new Refusal('该课程已经下架了哦！', { code: 200 });
  return readClassroom(data);
}

export async function fetchCategoryCourses(page: number, asked: { name: string; largeCategory: string }) {
  const path = `/api/teach/courseList/pageByLargeCategory/${page}/${pageSizes.category}`;
  return readPage(await plan.get(path, asked), readListedCourse);
}

export async function fetchFreeCourses(page: number, courseType: string) {
  const path = `/api/teach/courseList/pageByFree/${page}/${pageSizes.free}`;
  // Needs the user's id, unlike the category list, so that the server can tell which free courses
  // she has claimed.
  return readPage(await plan.get(path, { courseType, userOpenid: readUser().userOpenid }), readListedCourse);
}

export async function fetchEnrolments(page: number, courseName: string) {
  const path = `/api/teach/userEntry/pageByApp/${page}/${pageSizes.mine}`;
  return readPage(await plan.post(path, { userOpenid: readUser().userOpenid, courseName }), readEnrolment);
}

/**
 * The data must pass `flag`: a reply of `false` makes the removal fail although its code is 200.
 */
export const removeEnrolment = (id: number) =>
  plan.delete(`/api/teach/userEntry/removeById/${id}`, {}, { accepts: flag, indicator: true });

/** Reports which lesson the student has started. */
export function addUserLookRecord(owner: string, { id, name, catalogue }: Course, position: LessonPosition) {
  // A position that matches no lesson leaves `group` and `lesson` undefined, so the record goes
  // out without chapter and section names instead of throwing.
  const { group, lesson } = getSectionByIndices(catalogue, position) ?? {};
  const watched = {
    nickName: readUser().nickName,
    userOpenid: owner,
    studyDate: formatTime2(new Date()),
    courseId: id,
    courseName: name,
    courseChapter: group?.directory,
    courseSection: lesson?.name,
    schedule: scheduleOf(catalogue, position),
  };
  // `owner` is passed in by the caller and also given to the service, so the record stays tied to
  // that account and not to whoever is signed in by now.
  return plan.post('/api/teach/userLookRecord/add', watched, { owner });
}

/** Saves the position in a lesson. */
export function updateUserLookDetails(owner: string, courseId: number, progress: Progress) {
  // The order of the spreads matters: `progress` wins over the lesson's address, and `owner` comes
  // last so that neither can replace the user.
  const saved = { ...lessonAddress(courseId, progress), ...progress, userOpenid: owner };
  // Counts as saved only when the reply passes `isNewId`.
  return plan.post('/api/teach/userLookCourseDetail/add', saved, { owner, accepts: isNewId });
}
