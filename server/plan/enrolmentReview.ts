// The staff's review of enrolments, and the lists from which they choose a course. Adding a single enrolment and
// deleting one are in enrolment.ts, because students send the same requests.
import { list, record } from '@/api/read';
import { calls, refuse, type Call, type Handler } from '../call';
import { knownOpenid, searchedOpenid } from '../staff/namedAccount';
import { courses, coursesInPackage, packages } from '../catalogue/courses/courses';
import { addAllApproved, approval, currentEnrolments, reviewed, type Enrolment } from './enrolment';

/** The staff's page names the states by these numbers. A free enrolment needs no review and has none. */
const states = new Map<number, Enrolment['checkStatus']>([
  [1, '未审核'],
  [2, '审核不通过'],
  [3, '审核通过'],
]);

const forReviewers =
  (handler: Handler): Handler =>
  (call) => {
    call.staff('courseProcess');
    return handler(call);
  };

const lastChange = ({ handleTime, createTime }: Enrolment) => handleTime ?? createTime;

/** The enrolment that was handled last comes first, so staff find what they have just approved on page 1. */
function pageOfState(call: Call) {
  const checkStatus = call.number('checkStatus');
  const found = currentEnrolments(call).where({
    userOpenid: searchedOpenid(call),
    checkStatus: states.get(checkStatus) ?? refuse('没有这种审核状态', 400),
  });
  found.sort((one, other) => lastChange(other).localeCompare(lastChange(one)));
  return call.page(found.map((enrolment) => ({ ...enrolment, ...reviewed(enrolment), checkStatus })));
}

function approve(call: Call): true {
  const records = currentEnrolments(call);
  const before = records.get(call.number('id')) ?? refuse('记录不存在', 404);
  call.refuseOutdated(reviewed(before));
  const userOpenid = knownOpenid(call);
  if (userOpenid !== before.userOpenid && records.find({ userOpenid, courseId: before.courseId }))
    refuse('该用户已报名这门课程', 409);
  records.change(before.id, {
    ...approval(call, call.text('handleRemark')),
    userOpenid,
    // This approves a payment outside the store, too, if its proof was waiting or refused when an order opened the course.
    statusWithoutOrder: before.statusWithoutOrder && '审核通过',
  });
  return true;
}

function addPackage(call: Call): true {
  const sent = list(call.body).map(record);
  if (sent.length === 0) refuse('请先选择课程！', 400);
  addAllApproved(call, sent);
  return true;
}

const named = <Offer extends { name: string }>(call: Call, offers: Offer[]) =>
  offers.filter(({ name }) => name.includes(call.text('name').trim()));

export default calls({
  'POST /api/teach/userEntry/pageItems/:page/:size': forReviewers(pageOfState),
  'POST /api/teach/userEntry/addBatch': forReviewers(addPackage),
  'PUT /api/teach/userEntry/updateById': forReviewers(approve),

  // The paid courses come first, because students can claim the free ones themselves.
  'GET /api/teach/courseList/pageItems/:page/:size': forReviewers((call) =>
    call.page(named(call, courses).sort((one, other) => Math.sign(other.price) - Math.sign(one.price))),
  ),

  'GET /api/teach/courseListMultiple/pageByWeb/:page/:size': forReviewers((call) =>
    call.page(
      named(call, packages).map((offer) => ({
        ...offer,
        courseListDaos: coursesInPackage(offer),
      })),
    ),
  ),
});
