// Courses and packages as a kind of item. A payment enrols the buyer, and a refund ends the enrolments that it opened.
import { isCourseItem } from '@/features/orders/courseItem';
import { isPaid, type OrderItem } from '@/features/orders/order';
import { refuse, type Call } from '../call';
import { enrol, enrolments, isEnrolled } from '../plan/enrolment';
import { hasOpenedPaidFilm } from '../plan/videoTokens';
import { startedLessons } from '../plan/watching';
import { lessonsOf } from '../catalogue/courses/catalogues';
import type { Course } from '../catalogue/courses/courses';
import { issueContract, withdrawContract } from '../system/contracts/contractRecords';
import { itemKind } from './itemKinds';
import { coursesIn, covers, offerOf } from './offers';
import { orders, type StoredOrder } from './orderRecords';

const paidOrdersFor = (call: Call, userOpenid: string, course: Course): StoredOrder[] =>
  call
    .records(orders)
    .where({ userOpenid })
    .filter((order) => isPaid(order) && covers(order, course));

const missingCourses = (call: Call, item: OrderItem): Course[] =>
  (offerOf(item)?.courses ?? []).filter(({ id }) => !isEnrolled(call, call.account.userOpenid, id));

/** Whether the buyer has the course through this order alone. She may have taken it off her list since. */
function isOnlyPaidBy(call: Call, { id, userOpenid, orderSn }: StoredOrder, course: Course): boolean {
  const enrolment = call.records(enrolments).find({ userOpenid, courseId: course.id });
  const others = paidOrdersFor(call, userOpenid, course).filter((order) => order.id !== id);
  return others.length === 0 && (!enrolment || enrolment.orderSn === orderSn);
}

function hasUsed(call: Call, userOpenid: string, course: Course): boolean {
  // A running live class needs no token, so only its start is recorded.
  const started = startedLessons(call, userOpenid, course.id);
  return (
    hasOpenedPaidFilm(call, userOpenid, course.id) ||
    lessonsOf(course, call.now).some(
      ({ isTrial, lesson }) => !isTrial && lesson.sectionType === '直播' && started.includes(lesson.name),
    )
  );
}

itemKind('courses', {
  includes: isCourseItem,

  // An order does not say how it will be paid, so both prices are allowed.
  prices(_, item, { items, hasCoupon }) {
    const { price, marketPrice } = offerOf(item) ?? refuse('该课程已经下架了哦！', 404);
    if (price === 0) refuse('该课程免费，无需购买', 409);
    if (items.length > 1 || item.buyCount !== 1) refuse('课程每次只能购买一份', 400);
    if (hasCoupon) refuse('课程不能使用优惠券', 400);
    return [price, marketPrice];
  },

  describe: (_, item) => offerOf(item)?.item ?? {},

  refuseOwned(call, item) {
    const isPaidFor = (course: Course) => paidOrdersFor(call, call.account.userOpenid, course).length > 0;
    if (missingCourses(call, item).every(isPaidFor)) refuse('您已拥有该课程，无需重复购买', 409);
  },

  restore(call, item) {
    const { userOpenid } = call.account;
    const missing = missingCourses(call, item);
    const paid = missing.flatMap((course) => {
      const [order] = paidOrdersFor(call, userOpenid, course);
      return order ? { course, orderSn: order.orderSn } : [];
    });
    if (paid.length === 0 || paid.length < missing.length) return undefined;
    for (const { course, orderSn } of paid) enrol(call, userOpenid, course, { orderSn });
    return '您已购买过该课程，已为您恢复到「我的课程」';
  },

  deliver(call, order) {
    for (const course of coursesIn(order)) enrol(call, order.userOpenid, course, { orderSn: order.orderSn });
    issueContract(call, order);
  },

  usedPart(call, order) {
    const isUsed = (course: Course) =>
      isOnlyPaidBy(call, order, course) && hasUsed(call, order.userOpenid, course);
    return coursesIn(order).some(isUsed) ? '已观看或下载试听以外的课时' : undefined;
  },

  takeBack(call, order) {
    const { userOpenid, orderSn } = order;
    const records = call.records(enrolments);
    for (const course of coursesIn(order)) {
      const opened = records.find({ userOpenid, courseId: course.id, orderSn });
      if (!opened) continue;
      const [other] = paidOrdersFor(call, userOpenid, course);
      if (other) records.change(opened.id, { orderSn: other.orderSn });
      else if (opened.statusBefore)
        records.change(opened.id, {
          checkStatus: opened.statusBefore,
          orderSn: undefined,
          statusBefore: undefined,
        });
      else records.remove(opened.id);
    }
    withdrawContract(call, order);
  },
});
