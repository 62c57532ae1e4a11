// Enrolments in courses, and who may enter a course's classroom.
import { number, text, type Json } from '@/api/read';
import { formatTime2 } from '@/utils/dateUtils';
import { isStaff } from '../accounts';
import { calls, refuse, versioned, type Call } from '../call';
import { knownOpenid } from '../staff/namedAccount';
import { kind, type Stored } from '../records';
import { courseById, courses, type Course } from '../catalogue/courses/courses';
import { sampleEnrolments } from '../samples/courses/enrolments';
import { orders } from '../store/orderRecords';
import { takeDueSteps } from '../store/orderSteps';
import { timeText } from '../time';
import { members } from './supervisor/members';
import { dayPlans } from './supervisor/plans';

/** What opened a course to a student: a paid order, or a member of staff. */
type OpenedBy = { orderSn: string } | { handleOpenid: string };

export interface Enrolment extends Stored {
  userOpenid: string;
  courseId: number;
  courseName: string;
  courseImg: string;
  checkStatus: '未审核' | '审核通过' | '审核不通过' | '无需审核';
  createTime: string;
  /** The order that opened the course. A refund of that order closes it again. */
  orderSn?: string;
  /** The state of the review when the order opened the course. A refund returns to it. */
  statusBefore?: Enrolment['checkStatus'];
  /** The member of staff who opened the course. */
  handleOpenid?: string;
  handleRemark?: string;
  handleTime?: string;
  /** The pictures with which the student proves a payment outside the store. */
  buyVoucher?: string[];
}

function enrolmentIn(course: Course, userOpenid: string, now: Date) {
  return {
    userOpenid,
    courseId: course.id,
    courseName: course.name,
    courseImg: course.courseImg[0]?.url ?? '',
    checkStatus: course.price === 0 ? ('无需审核' as const) : ('审核通过' as const),
    createTime: timeText(now),
  };
}

/** The sample student has a free course, and a paid one for each kind of exam. */
export const enrolments = kind<Enrolment>('enrolment', (now, store) => {
  const bought = store.of(orders).where({ userOpenid: 'qrv100001', orderStatus: '已完成' });
  const own = courses
    .filter(({ id }) => [101, 201, 301, 401].includes(id))
    .map((course) => ({
      ...enrolmentIn(course, 'qrv100001', now),
      orderSn: bought.find(({ orderItemDaoList }) => orderItemDaoList[0]?.courseId === course.id)?.orderSn,
    }));
  return [...own, ...sampleEnrolments(now)].map((enrolment, index) => ({ ...enrolment, id: index + 1 }));
});

export function isEnrolled(call: Call, userOpenid: string, courseId: number): boolean {
  const status = call.records(enrolments).find({ userOpenid, courseId })?.checkStatus;
  return status === '审核通过' || status === '无需审核';
}

/**
 * Opens a course to a student and gives her one enrolment in it. A waiting or refused enrolment is approved. One that is
 * already open stays as it is, so a later refund does not take away what she had before.
 */
export function enrol(call: Call, userOpenid: string, course: Course, by: OpenedBy): Enrolment {
  const records = call.records(enrolments);
  const known = records.find({ userOpenid, courseId: course.id });
  if (known && isEnrolled(call, userOpenid, course.id)) return known;
  const statusBefore = 'orderSn' in by ? known?.checkStatus : undefined;
  const approval = { checkStatus: '审核通过' as const, orderSn: undefined, ...by, statusBefore };
  return (
    (known && records.change(known.id, approval)) ??
    records.add({ ...enrolmentIn(course, userOpenid, call.now), ...approval })
  );
}

/** The enrolments after the store's due steps, which deliver a payment that was never reported and grant refunds. */
export function currentEnrolments(call: Call) {
  takeDueSteps(call);
  return call.records(enrolments);
}

/** The fields that record an approval. The handler and the time are the service's own, whatever the request says. */
export const approval = (call: Call, remark: string) => ({
  checkStatus: '审核通过' as const,
  handleOpenid: call.staff('courseProcess').userOpenid,
  handleRemark: remark.trim(),
  handleTime: timeText(call.now),
});

/** What staff can change in an enrolment, for `refuseOutdated`. */
export const reviewed = ({ userOpenid, handleRemark = '', checkStatus }: Enrolment) =>
  versioned({ userOpenid, handleRemark, checkStatus });

/** A remark is added to the earlier one, which may be a colleague's. */
const withRemark = (earlier: string, remark: string) =>
  earlier.includes(remark) ? earlier : [earlier, remark].filter(Boolean).join('；');

/** Staff open a course to a student. An enrolment that she has already is approved, and its id is the answer. */
function addApproved(call: Call, sent: Json): number {
  const handleOpenid = call.staff('courseProcess').userOpenid;
  const records = currentEnrolments(call);
  const course = courseById(number(sent.courseId)) ?? refuse('课程已下架');
  const { id, handleRemark = '' } = enrol(call, knownOpenid(call, text(sent.userOpenid)), course, {
    handleOpenid,
  });
  records.change(id, approval(call, withRemark(handleRemark, text(sent.handleRemark).trim())));
  return id;
}

/**
 * Staff open one course, or all courses of a package, and get the ids of the enrolments. A refusal of one course rolls
 * the transaction back, so a package is added whole or not at all. The app adds `?sessionId=`, so that a retry after a
 * lost response is stored once.
 */
export function addAllApproved(call: Call, sent: Json[]): number[] {
  const answers = sent.map(({ courseId, userOpenid, handleRemark }) => [courseId, userOpenid, handleRemark]);
  return call.once(() => sent.map((one) => addApproved(call, one)), answers);
}

/** A student claims a free course. This approves no enrolment that is waiting or was refused. */
function claim(call: Call): number {
  const course = courseById(call.number('courseId')) ?? refuse('课程已下架');
  const userOpenid = call.owner();
  const known = call.records(enrolments).find({ userOpenid, courseId: course.id });
  if (known) return known.id;
  if (course.price > 0) refuse('该课程需要购买');
  return call.records(enrolments).add(enrolmentIn(course, userOpenid, call.now)).id;
}

/** Neither the staff's remark nor the handler's account id, which is also a sign-in name, is meant for the student. */
const forStudent = ({ handleRemark, handleOpenid, ...enrolment }: Enrolment) => enrolment;

/**
 * An active member of the study supervisor studies her bound courses without an enrolment. When staff replace a course,
 * today's plan keeps its lesson, so the former course stays open until that day ends.
 */
export function isSupervisedIn(call: Call, userOpenid: string, courseId: number): boolean {
  const member = call.records(members).find({ userOpenid, isVip: 1 });
  if (!member) return false;
  if (member.subjectDaos.some((bound) => bound.courseId === courseId)) return true;
  const today = call.records(dayPlans).find({ userOpenid, day: formatTime2(call.now) });
  return !!today?.tasks.some((task) => task.courseId === courseId);
}

/** Whether the caller is enrolled in the course, is supervised in it, or is of the staff. */
export const mayStudy = (call: Call, courseId: number): boolean =>
  isStaff(call.account) ||
  isEnrolled(call, call.account.userOpenid, courseId) ||
  isSupervisedIn(call, call.account.userOpenid, courseId);

/** Refuses a caller who may not study the course, also when its refund has only just fallen due. */
export function mustStudy(call: Call, courseId: number): void {
  takeDueSteps(call);
  if (!mayStudy(call, courseId)) refuse('您还未报名该课程，请先报名', 403);
}

export default calls({
  'GET /api/teach/userEntry/getUserRecord': (call) => {
    const found = currentEnrolments(call).find({
      userOpenid: call.owner(),
      courseId: call.number('courseId'),
    });
    return found && forStudent(found);
  },

  // Staff ask for an approved enrolment with the state 3.
  'POST /api/teach/userEntry/add': (call) =>
    call.number('checkStatus') === 3 ? addAllApproved(call, [call.sent])[0] : claim(call),

  'POST /api/teach/userEntry/pageByApp/:page/:size': (call) => {
    const mine = currentEnrolments(call).where({ userOpenid: call.owner() });
    const found = mine.filter(({ courseName }) => courseName.includes(call.text('courseName')));
    return call.page(
      found.map((one) => ({ ...forStudent(one), teacherInfo: courseById(one.courseId)?.teacherInfo })),
    );
  },

  'DELETE /api/teach/userEntry/removeById/:id': (call) => {
    const enrolment = call.owned(enrolments, 'id', 'courseProcess');
    call.refuseOutdated(reviewed(enrolment));
    return call.records(enrolments).remove(enrolment.id);
  },
});
