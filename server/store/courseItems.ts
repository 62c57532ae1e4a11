// Courses and packages as a kind of item. A payment enrols the buyer, and a refund ends the enrolments that it opened.
import { isCourseItem } from '@/features/orders/courseItem';
import type { Course } from '../catalogue/courses/courses';
import { refuse } from '../call';
import {
  addUsedCourse,
  enrol,
  enrolments,
  isOpenWithout,
  openedBy,
  paidOrdersFor,
  standingIn,
} from '../plan/enrolment';
import { issueContract, withdrawContract } from '../system/contracts/contractRecords';
import { itemKind } from './itemKinds';
import { coursesIn, coursesOf, offerItemOf } from './offers';
import { orders } from './orderRecords';

itemKind('courses', {
  includes: isCourseItem,

  // An order does not say how it will be paid, so both prices are allowed.
  prices(_, item, { items, hasCoupon }) {
    const { price, marketPrice } = offerItemOf(item)?.offer ?? refuse('该课程已经下架了哦！', 404);
    if (price === 0) refuse('该课程免费，无需购买', 409);
    if (items.length > 1 || item.buyCount !== 1) refuse('课程每次只能购买一份', 400);
    if (hasCoupon) refuse('课程不能使用优惠券', 400);
    return [price, marketPrice];
  },

  describe: (_, item) => offerItemOf(item) ?? {},

  refuseOwned(call, { offer }) {
    const { userOpenid } = call.account;
    const standings = coursesOf(offer).map((course) => standingIn(call, userOpenid, course));
    if (standings.includes('waiting')) refuse('课程还在审核中！', 409);
    if (!standings.includes('none')) refuse('您已拥有该课程，无需重复购买', 409);
  },

  deliver(call, order) {
    for (const course of coursesIn(order)) enrol(call, order, course);
    issueContract(call, order);
  },

  usedPart(call, order) {
    // The refund of another order may have passed its use on to this one only a moment ago.
    const { usedCourses = [] } = call.records(orders).get(order.id) ?? order;
    const isUsed = (course: Course) => usedCourses.includes(course.id) && !isOpenWithout(call, order, course);
    return coursesIn(order).some(isUsed) ? '已观看或下载过试听以外的课时' : undefined;
  },

  takeBack(call, order) {
    const records = call.records(enrolments);
    for (const course of coursesIn(order)) {
      const opened = openedBy(call, order, course);
      if (!opened) continue;
      const [other] = paidOrdersFor(call, opened.userOpenid, course);
      if (other) {
        records.change(opened.id, { orderSn: other.orderSn });
        if (order.usedCourses?.includes(course.id)) addUsedCourse(call, other, course.id);
      } else if (opened.statusWithoutOrder)
        records.change(opened.id, {
          checkStatus: opened.statusWithoutOrder,
          orderSn: undefined,
          statusWithoutOrder: undefined,
        });
      else records.remove(opened.id);
    }
    withdrawContract(call, order);
  },
});
