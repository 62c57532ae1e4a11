// Enrolments in courses, and who may enter a course's classroom.
import { number, text, type Json } from '@/api/read';
import { RESTORABLE } from '@/features/orders/courseItem';
import { DateAddDay, formatTime2 } from '@/utils/dateUtils';
import { isStaff } from '../accounts';
import { attempt } from '../attempts';
import { calls, refuse, refuseRepeat, versioned, type Call } from '../call';
import { knownOpenid } from '../staff/namedAccount';
import { kind, type Stored } from '../records';
import { allCourses, courseById, courses, type Course } from '../catalogue/courses/courses';
import { sampleEnrolments } from '../samples/courses/enrolments';
import { covers } from '../store/offers';
import { orders, type StoredOrder } from '../store/orderRecords';
import { takeDueSteps } from '../store/orderSteps';
import { isRefundable } from '../store/refundSteps';
import { timeText } from '../time';
import { members } from './supervisor/members';
import { dayPlans } from './supervisor/plans';

type Status = '未审核' | '审核通过' | '审核不通过' | '无需审核';

export interface Enrolment extends Stored {
  userOpenid: string;
  courseId: number;
  courseName: string;
  courseImg: string;
  checkStatus: Status;
  createTime: string;
  /** The order that opened the course, also after staff have moved the enrolment to another account than the buyer's. */
  orderSn?: string;
  /** What the state would be without the order. A refund returns to it, and ends an enrolment that has none. */
  statusWithoutOrder?: Status;
  /** The student has taken the course off her list. It is closed until she enrols again, which costs nothing. */
  isOffList?: boolean;
  /** The member of staff who opened the course. */
  handleOpenid?: string;
  handleRemark?: string;
  handleTime?: string;
  /** The attempt in which staff opened the course, until somebody reviews the enrolment again. */
  addedBy?: string;
  /** The enrolment as it was before that attempt. A new one has none. */
  before?: Enrolment;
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
  const own = allCourses
    .filter(({ id }) => [101, 201, 301, 401].includes(id))
    .map((course) => ({
      ...enrolmentIn(course, 'qrv100001', now),
      orderSn: bought.find(({ orderItemDaoList }) => orderItemDaoList[0]?.courseId === course.id)?.orderSn,
    }));
  return [...own, ...sampleEnrolments(now)].map((enrolment, index) => ({ ...enrolment, id: index + 1 }));
});

const isOpen = (status: Status | undefined) => status === '审核通过' || status === '无需审核';

export function isEnrolled(call: Call, userOpenid: string, courseId: number): boolean {
  const known = call.records(enrolments).find({ userOpenid, courseId });
  return !!known && isOpen(known.checkStatus) && !known.isOffList;
}

/** The enrolment that an order has opened, whoever has it now. */
export const openedBy = (call: Call, { orderSn }: StoredOrder, { id }: Course): Enrolment | undefined =>
  call.records(enrolments).find({ courseId: id, orderSn });

/**
 * The student's paid orders for a course, without those whose enrolment staff have moved to another account. Such an order
 * is complete at its payment.
 */
export const paidOrdersFor = (call: Call, userOpenid: string, course: Course): StoredOrder[] =>
  call
    .records(orders)
    .where({ userOpenid, orderStatus: '已完成' })
    .filter((order) => covers(order, course))
    .filter((order) => (openedBy(call, order, course)?.userOpenid ?? userOpenid) === userOpenid);

/** Whether the student would still have the course after a refund of this order. */
export function isOpenWithout(call: Call, order: StoredOrder, course: Course): boolean {
  const opened = openedBy(call, order, course);
  const others = paidOrdersFor(call, opened?.userOpenid ?? order.userOpenid, course);
  return isOpen(opened?.statusWithoutOrder) || others.some(({ id }) => id !== order.id);
}

/**
 * Enrols a student in a course that is free, or that an order has paid for. One that was open before does not depend on
 * this order.
 */
export function enrol(
  call: Call,
  { userOpenid, orderSn }: { userOpenid: string; orderSn?: string },
  course: Course,
): number {
  const records = call.records(enrolments);
  const known = records.find({ userOpenid, courseId: course.id });
  if (!known) return records.add({ ...enrolmentIn(course, userOpenid, call.now), orderSn }).id;
  const opening = { checkStatus: '审核通过' as const, orderSn, statusWithoutOrder: known.checkStatus };
  records.change(known.id, { ...(!isOpen(known.checkStatus) && opening), isOffList: undefined });
  return known.id;
}

/**
 * How a student stands to a course. One that is "owned" is hers without another payment, but not on her list. One that is
 * "waiting" may have been paid outside the store, which staff are still checking.
 */
export function standingIn(
  call: Call,
  userOpenid: string,
  course: Course,
): 'enrolled' | 'owned' | 'waiting' | 'none' {
  if (isEnrolled(call, userOpenid, course.id)) return 'enrolled';
  const status = call.records(enrolments).find({ userOpenid, courseId: course.id })?.checkStatus;
  if (isOpen(status) || paidOrdersFor(call, userOpenid, course).length > 0) return 'owned';
  return status === '未审核' ? 'waiting' : 'none';
}

/** Whether a student sees the course among the others. One that is off sale is shown only to those who have it. */
export const isShownTo = (call: Call, userOpenid: string, course: Course): boolean =>
  courses.includes(course) || standingIn(call, userOpenid, course) !== 'none';

/**
 * Notes on the order behind the caller's enrolment that she goes beyond the free lessons. It is not refunded then. If several
 * orders have paid for the course, one of them is not refunded. A request that would end the buyer's right to a refund is
 * therefore refused, until the app repeats it with her agreement, which names the order. What she may watch without an
 * enrolment is no use of the order.
 */
export function noteUse(call: Call, { courseId, name }: { courseId: number; name: string }): void {
  const { userOpenid } = call.account;
  if (isStaff(call.account) || isSupervisedIn(call, userOpenid, courseId)) return;
  const { orderSn, statusWithoutOrder } = call.records(enrolments).find({ userOpenid, courseId }) ?? {};
  const order = orderSn ? call.records(orders).find({ orderSn }) : undefined;
  const course = courseById(courseId);
  if (!order || !course || order.usedCourses?.includes(courseId)) return;
  const paid = paidOrdersFor(call, userOpenid, course);
  const couldReturnIt = paid.length > 0 && paid.every((one) => isRefundable(call, one));
  addUsedCourse(call, order, courseId);
  const needsAgreement = couldReturnIt && !isOpen(statusWithoutOrder);
  if (!needsAgreement || call.text('endsRefundOf') === order.orderSn) return;
  // The refusal rolls back what was noted just now.
  const bought = paid.map(({ productAttr, payAmount }) => `“${productAttr}”（¥${payAmount}）`).join('和');
  const ended = paid.length > 1 ? `${bought}中的一个` : bought;
  refuse(`“${name}”不是试听课。观看或下载后，${ended}将不能再退款。`, 409, { endsRefundOf: order.orderSn });
}

export function addUsedCourse(call: Call, { id, usedCourses = [] }: StoredOrder, courseId: number): void {
  if (!usedCourses.includes(courseId))
    call.records(orders).change(id, { usedCourses: [...usedCourses, courseId] });
}

/** The enrolments after the store's due steps, which deliver a payment that was never reported and grant refunds. */
export function currentEnrolments(call: Call) {
  takeDueSteps(call);
  return call.records(enrolments);
}

/** Nobody can take back the attempt in which an enrolment was added, once somebody has decided on it again. */
const decided = { addedBy: undefined, before: undefined };

/** The fields that record an approval. The handler and the time are the service's own, whatever the request says. */
export const approval = (call: Call, remark: string) => ({
  checkStatus: '审核通过' as const,
  handleOpenid: call.staff('courseProcess').userOpenid,
  handleRemark: remark.trim(),
  handleTime: timeText(call.now),
  isOffList: undefined,
  ...decided,
});

/** What staff can change in an enrolment, for `refuseOutdated`. */
export const reviewed = ({ userOpenid, handleRemark = '', checkStatus }: Enrolment) =>
  versioned({ userOpenid, handleRemark, checkStatus });

/** A remark is added to the earlier one, which may be a colleague's. */
const withRemark = (earlier: string, remark: string) =>
  earlier.includes(remark) ? earlier : [earlier, remark].filter(Boolean).join('；');

/** Staff open a course to a student. What they open outlasts a refund, also when an order has opened it before. */
function addApproved(call: Call, sent: Json): number {
  call.staff('courseProcess');
  const records = currentEnrolments(call);
  const course = courseById(number(sent.courseId)) ?? refuse('课程已下架');
  const userOpenid = knownOpenid(call, text(sent.userOpenid));
  const known = records.find({ userOpenid, courseId: course.id });
  const remark = withRemark(known?.handleRemark ?? '', text(sent.handleRemark).trim());
  const granted = {
    ...approval(call, remark),
    statusWithoutOrder: known?.orderSn ? ('审核通过' as const) : undefined,
    addedBy: call.submission,
    before: known && { ...known, ...decided },
  };
  if (known) records.change(known.id, granted);
  return known?.id ?? records.add({ ...enrolmentIn(course, userOpenid, call.now), ...granted }).id;
}

/**
 * Staff open one course, or all courses of a package, and get the id of the first enrolment. A refusal of one course rolls
 * the transaction back, so a package is added whole or not at all. The app adds `?sessionId=`, so that a retry after a
 * lost response is stored once. If staff have corrected it, it takes the place of what the first try has added.
 */
export function addAllApproved(call: Call, sent: Json[]): number | undefined {
  const answers = sent.map(({ courseId, userOpenid, handleRemark }) => [courseId, userOpenid, handleRemark]);
  const userOpenid = text(sent[0]?.userOpenid).trim();
  const sessionId = call.submission;
  return attempt(call, { kind: 'enrolment', sessionId, sent: { userOpenid, answers } }, (earlier) => {
    if (earlier) takeBack(call, sessionId, earlier.madeId);
    return sent.map((one) => addApproved(call, one))[0];
  });
}

/** Undoes what an attempt has added. What was reviewed or refunded since can only be corrected in the list. */
function takeBack(call: Call, addedBy: string, firstId: number): void {
  const records = currentEnrolments(call);
  const untouched = records.where({ addedBy }).filter(({ orderSn, before }) => orderSn === before?.orderSn);
  if (records.get(firstId) && !untouched.some(({ id }) => id === firstId)) refuseRepeat(firstId);
  for (const { id, before } of untouched) {
    records.remove(id);
    if (before) records.add(before);
  }
}

/** A student claims a free course, or gets back one that she had taken off her list. */
function claim(call: Call): number {
  const course = courseById(call.number('courseId')) ?? refuse('课程已下架');
  const userOpenid = call.owner();
  takeDueSteps(call);
  const standing = standingIn(call, userOpenid, course);
  if (standing === 'waiting') refuse('课程还在审核中！', 409);
  if (standing === 'none' && !courses.includes(course)) refuse('课程已下架');
  if (standing === 'none' && course.price > 0) refuse('该课程需要购买');
  return enrol(call, paidOrdersFor(call, userOpenid, course)[0] ?? { userOpenid }, course);
}

/** Neither the staff's remark nor the handler's account id, which is also a sign-in name, is meant for the student. */
const forStudent = ({ handleRemark, handleOpenid, addedBy, before, ...enrolment }: Enrolment) => enrolment;

/** The study supervisor's plans can be caught up on for so long, after staff have replaced the course of their lessons. */
const DAYS_TO_CATCH_UP = 7;

/**
 * An active member of the study supervisor studies her bound courses without an enrolment. When staff replace a course,
 * the plans that are already made keep its lessons, so the former course stays open until the last of them is a week old.
 */
export function isSupervisedIn(call: Call, userOpenid: string, courseId: number): boolean {
  const member = call.records(members).find({ userOpenid, isVip: 1 });
  if (!member) return false;
  if (member.subjectDaos.some((bound) => bound.courseId === courseId)) return true;
  const days = Array.from({ length: DAYS_TO_CATCH_UP }, (_, ago) => formatTime2(DateAddDay(call.now, -ago)));
  const plans = days.flatMap((day) => call.records(dayPlans).find({ userOpenid, day }) ?? []);
  return plans.some(({ tasks }) => tasks.some((task) => task.courseId === courseId));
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
    const [userOpenid, courseId] = [call.owner(), call.number('courseId')];
    const found = currentEnrolments(call).find({ userOpenid, courseId });
    const course = courseById(courseId);
    if (course && standingIn(call, userOpenid, course) === 'owned')
      return { userOpenid, courseId, checkStatus: RESTORABLE };
    return found && forStudent(found);
  },

  // Staff ask for an approved enrolment with the state 3.
  'POST /api/teach/userEntry/add': (call) =>
    call.number('checkStatus') === 3 ? addAllApproved(call, [call.sent]) : claim(call),

  'POST /api/teach/userEntry/pageByApp/:page/:size': (call) => {
    const mine = currentEnrolments(call).where({ userOpenid: call.owner() });
    const found = mine.filter(
      ({ courseName, isOffList }) => !isOffList && courseName.includes(call.text('courseName')),
    );
    return call.page(
      found.map((one) => ({ ...forStudent(one), teacherInfo: courseById(one.courseId)?.teacherInfo })),
    );
  },

  // Only the staff's list sends a version. A student takes the course off her own list, which gives up nothing: neither
  // what she has paid nor the vouchers and the remark of a payment outside the store.
  'DELETE /api/teach/userEntry/removeById/:id': (call) => {
    const enrolment = call.owned(enrolments, 'id', 'courseProcess');
    call.refuseOutdated(reviewed(enrolment));
    if (call.has('version')) return call.records(enrolments).remove(enrolment.id);
    return !!call.records(enrolments).change(enrolment.id, { isOffList: true });
  },
});
