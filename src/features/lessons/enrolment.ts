// Opens a course: its classroom for an enrolled student, and its details page for everyone else. `showBtn` is the
// purchase mode with which the details page starts: true for our own prices, false for those of Apple's store.
import { record, text } from '@/api/read';
import { Refusal } from '@/api/refusal';
import { planUrl } from '@/api/roots';
import { isNewId, service } from '@/api/service';
import { isSignedIn, readUser } from '@/api/user';
import { toast } from '@/platform/dialogs';
import { push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';
import { beginNavigation } from '@/components/actions/beginNavigation';
import { tellFailure } from '@/components/actions/checkLogin';
import { useAction } from '@/components/actions/useAction';

type Id = number | string;

const plan = service(planUrl);

export const openClassroom = (id: Id) =>
  push(pageUrl('/pages/teach/classroomDetail/classroomDetail', { id }));

export const openCourseDetails = (id: Id, showBtn?: boolean) =>
  push(
    pageUrl('/pages/teach/courseDetails/courseDetails', {
      id,
      showBtn: showBtn === undefined ? undefined : Number(showBtn),
    }),
  );

export const openCoursePackage = (id: Id, showBtn: boolean) =>
  push(pageUrl('/pages/teach/courseMultipleDetail/courseMultipleDetail', { id, showBtn: Number(showBtn) }));

/** The `checkStatus` of the signed-in student's enrolment, or an empty text if she has none. */
export async function fetchEnrolmentStatus(courseId: Id): Promise<string> {
  const asked = { courseId, userOpenid: readUser().userOpenid };
  const entry = await plan.get('/api/teach/userEntry/getUserRecord', asked, { indicator: true });
  return text(record(entry).checkStatus);
}

export const uncheckedText = (failure: unknown): string =>
  `${failure instanceof Refusal ? '暂时' : '网络异常，'}无法确认报名状态，请稍后再试`;

/** Resolves with undefined, after a toast, if the check has failed. Callers must not treat that as "not enrolled". */
export async function checkAdmitted(courseId: Id): Promise<boolean | undefined> {
  try {
    return ['审核通过', '无需审核'].includes(await fetchEnrolmentStatus(courseId));
  } catch (failure) {
    tellFailure(failure, uncheckedText(failure));
    return undefined;
  }
}

/** Checks the enrolment and opens the matching page. Resolves with whether a page opened. */
export async function enterCourse(id: Id, showBtn?: boolean): Promise<boolean> {
  const isWanted = beginNavigation();
  const admitted = isSignedIn() && (await checkAdmitted(id));
  if (admitted === undefined || !isWanted()) return false;
  return admitted ? openClassroom(id) : openCourseDetails(id, showBtn);
}

interface FreeCourse {
  id: number;
  name: string;
  /** The address of its first picture. */
  courseImg: string;
}

/** Enrols the signed-in student in a course that costs her nothing: a free one, or one that she has paid for before. */
export function enrol(course: { courseId: number; courseName?: string; courseImg?: string }) {
  const { userOpenid } = readUser();
  const entry = { ...course, userOpenid, checkStatus: 0 };
  return plan.post('/api/teach/userEntry/add', entry, { owner: userOpenid, accepts: isNewId });
}

/** Enrols the signed-in student in a free course and opens its classroom. Resolves with true if that succeeded. */
export const { run: claimCourse } = useAction(
  async ({ id, name, courseImg }: FreeCourse) => {
    const isWanted = beginNavigation();
    await enrol({ courseId: id, courseName: name, courseImg });
    void toast('恭喜您已成功领取该课程，快去学习吧！');
    if (isWanted()) void openClassroom(id);
    return true;
  },
  {
    loading: '课程领取中...',
    failed: (failure) =>
      failure instanceof Refusal ? '领取失败，请稍后再试！' : '领取失败，请检查网络后再试',
  },
);
