// The ways into a course. `showBtn` is the purchase mode that the course pages are told: true for prices and buttons of
// our own, false for Apple's store.
import { Refusal } from '@/api/refusal';
import { isSignedIn } from '@/api/user';
import { checkLogin, tellFailure } from '@/components/checkLogin';
import { showLoading, toast } from '@/platform/dialogs';
import { push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';
import { beginWay } from './beginWay';
import { claimCourse, isAdmitted } from './homeApi';
import type { Course } from './homeRecords';

type Id = number | string;

const openClassroom = (id: Id) => push(pageUrl('/pages/teach/classroomDetail/classroomDetail', { id }));

export const openCourseDetails = (id: Id, showBtn: boolean) =>
  push(pageUrl('/pages/teach/courseDetails/courseDetails', { id, showBtn: Number(showBtn) }));

export const openCoursePackage = (id: Id, showBtn: boolean) =>
  push(pageUrl('/pages/teach/courseMultipleDetail/courseMultipleDetail', { id, showBtn: Number(showBtn) }));

/** From a card, which knows whether the student is enrolled. */
export async function goCourseDetail({ id, userEntry }: Course, showBtn: boolean): Promise<void> {
  if (!userEntry) await openCourseDetails(id, showBtn);
  else if (checkLogin()) await openClassroom(id);
}

/** Undefined when it could not be checked, which the student has been told: that is no "not enrolled". */
export async function checkAdmitted(courseId: Id): Promise<boolean | undefined> {
  try {
    return await isAdmitted(courseId);
  } catch (failure) {
    tellFailure(failure, `${failure instanceof Refusal ? '暂时' : '网络异常，'}无法确认报名状态，请稍后再试`);
    return undefined;
  }
}

/** From elsewhere: the service is asked. Gives whether a page opened. */
export async function openCourse(id: Id, showBtn: boolean): Promise<boolean> {
  const isWanted = beginWay();
  const admitted = isSignedIn() && (await checkAdmitted(id));
  if (admitted === undefined || !isWanted()) return false;
  return admitted ? openClassroom(id) : openCourseDetails(id, showBtn);
}

/** Enrols the student in a free course; gives whether they are enrolled now. */
export async function freeUpload(course: Course): Promise<boolean> {
  if (!checkLogin()) return false;
  const hideLoading = showLoading('课程领取中...', { mask: true });
  try {
    await claimCourse(course);
    void toast('恭喜您已成功领取该课程，快去学习吧！');
    void openClassroom(course.id);
    return true;
  } catch (failure) {
    tellFailure(
      failure,
      failure instanceof Refusal ? '领取失败，请稍后再试！' : '领取失败，请检查网络后再试',
    );
    return false;
  } finally {
    hideLoading();
  }
}
