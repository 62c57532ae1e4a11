// The staff's requests about memberships of the study supervisor. Every member of staff may send them.
import { attempt, type Attempt } from '../../attempts';
import { calls, refuse, refuseRepeat, type Call } from '../../call';
import { knownOpenid, searchedOpenid } from '../../staff/namedAccount';
import { aiCourseById, aiCourses, type AiCourse } from './aiCourses';
import { memberOf, members, type Member } from './members';
import { bindingOf, newMember } from './newMember';

function namedMember(call: Call): Member {
  call.staff();
  return memberOf(call, call.text('userOpenid').trim()) ?? refuse('该会员不存在', 404);
}

function courseOf(subject: string, courseId: number): AiCourse {
  const course = aiCourseById(courseId);
  return course?.subject === subject ? course : refuse(`该课程不能绑定为${subject}课程`, 400);
}

function pageOfMembers(call: Call) {
  call.staff();
  const isVip = call.has('isVip') ? call.number('isVip') : undefined;
  const found = call
    .records(members)
    .where({ userOpenid: searchedOpenid(call), isVip })
    .filter(({ isDeleted }) => !isDeleted);
  return call.page(
    found.map(({ id, userOpenid, isVip, studyIntensity, createTime }) => ({
      id,
      userOpenid,
      isVip,
      studyIntensity,
      createTime,
    })),
  );
}

/** Answers the new member's id, or 0 when the account has a membership already, even a closed one. */
function addMember(call: Call): number {
  call.staff();
  const userOpenid = knownOpenid(call);
  if (memberOf(call, userOpenid)) return 0;
  const bound = Object.entries({ 数学: 'mathCourseId', 逻辑: 'logicCourseId' })
    .filter(([, field]) => call.has(field))
    .map(([subject, field]) => courseOf(subject, call.number(field)));
  if (bound.length === 0) refuse('至少绑定一个科目课程', 400);
  const former = call.records(members).find({ userOpenid });
  // The staff's list begins with the newest record, so a returning member gets a new one.
  if (former) call.records(members).remove(former.id);
  return call.records(members).add(newMember(userOpenid, bound, call.now, former)).id;
}

/** The member of a corrected retry takes the place of the one that the first try has added. */
function addMemberOnce(call: Call): number {
  const { mathCourseId, logicCourseId } = call.sent;
  const sent = { userOpenid: call.text('userOpenid').trim(), mathCourseId, logicCourseId };
  const id = attempt(call, { kind: 'newMember', sessionId: call.submission, sent }, (earlier) => {
    if (earlier) takeBack(call, earlier);
    return addMember(call) || undefined;
  });
  return id ?? 0;
}

/** A member to whom a colleague has given another course since can only be deleted in the list. */
function takeBack(call: Call, { madeId, sent }: Attempt): void {
  const bound = call.records(members).get(madeId)?.subjectDaos ?? [];
  if (!bound.every(({ courseId }) => Object.values(sent).includes(courseId))) refuseRepeat(madeId);
  endMembership(call, madeId);
}

/** What the member has done belongs to her account, and only the account's deletion removes it. */
const endMembership = (call: Call, id: number): boolean =>
  !!call.records(members).change(id, { isVip: 0, isDeleted: true });

function deleteMember(call: Call): boolean {
  const { id } = namedMember(call);
  if (id !== call.number('supervisorId')) refuse('该会员不存在', 404);
  return endMembership(call, id);
}

/**
 * Binding the same course again keeps its progress. Plans that are already made keep their tasks. `replaces` is the
 * course that the app shows in this subject, or 0, so that nobody unknowingly replaces a colleague's choice.
 */
function bindCourse(call: Call): number {
  const { id, subjectDaos } = namedMember(call);
  const course = courseOf(call.text('subject'), call.number('courseId'));
  if (subjectDaos.some(({ courseId }) => courseId === course.id)) return id;
  const before = subjectDaos.find(({ subject }) => subject === course.subject)?.courseId ?? 0;
  if (call.has('replaces') && call.number('replaces') !== before)
    refuse(`${course.subject}课程已在别处更换，请确认后再修改`, 409);
  const others = subjectDaos.filter(({ subject }) => subject !== course.subject);
  const binding = bindingOf(course);
  call
    .records(members)
    .change(id, { subjectDaos: course.subject === '数学' ? [binding, ...others] : [...others, binding] });
  return id;
}

/** Answers how many bindings were removed. */
function unbindCourse(call: Call): number {
  const { id, subjectDaos } = namedMember(call);
  const left = subjectDaos.filter(({ courseId }) => courseId !== call.number('courseId'));
  call.records(members).change(id, { subjectDaos: left });
  return subjectDaos.length - left.length;
}

const setVip = (isVip: number) => (call: Call) =>
  !!call.records(members).change(namedMember(call).id, { isVip });

export default calls({
  'POST /api/aiSupervisor/user/pageByItems/:page/:size': pageOfMembers,
  'GET /api/aiSupervisor/user/getUserSubjectList': (call) => namedMember(call).subjectDaos,
  'POST /api/aiSupervisor/user/addVip': addMemberOnce,
  'POST /api/aiSupervisor/user/deleteVipUser': deleteMember,
  'POST /api/aiSupervisor/user/addSubjectCourse': bindCourse,
  'GET /api/aiSupervisor/user/deleteSubjectCourse': unbindCourse,
  'GET /api/aiSupervisor/user/removeVipUser': setVip(0),
  'GET /api/aiSupervisor/user/reOpenVip': setVip(1),

  'GET /api/teach/courseList/getAiCourseList': (call) => {
    call.staff();
    return aiCourses.map(({ id, name, subject }) => ({ id, name, courseType: subject }));
  },
});
