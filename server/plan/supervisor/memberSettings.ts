// What a member may change on her own record: the results of her onboarding, and her settings. The notice settings are
// only stored, because no notices are sent.
import { number } from '@/api/read';
import { readTestReport, superviseTimes, thriceDaily } from '@/features/supervisor/member';
import { readDate } from '@/utils/dateUtils';
import { calls, refuse, type Call } from '../../call';
import { studyRecords } from '../../exam/study/studyData';
import { dayIn } from '../../sentDates';
import { aiCourseById, liveLessonOn } from './aiCourses';
import { activeMember, members, sentMember, type Member } from './members';

/**
 * The sent `id` only confirms the record and never selects it: the member comes from the caller's
 * account, and a different id is refused with 403.
 */
function ownRecord(call: Call): Member {
  const member = activeMember(call);
  return call.number('id') === member.id ? member : refuse('没有权限', 403);
}

/** Reads a field that must have one of the allowed values. A field that was not sent keeps its `present` value. */
function choice<Value>(call: Call, name: string, allowed: readonly Value[], present: Value): Value {
  if (!call.has(name)) return present;
  // Options are compared as text, but the typed option is returned, so "2" gives the number 2.
  // `??` lets the valid options 0 and '' through, which `||` would refuse.
  return allowed.find((value) => String(value) === call.text(name)) ?? refuse('没有这个选项', 400);
}

const intensities = [1, 2, 3];
const longestNickName = 30;

function keepOnboarding(call: Call): true {
  const { id, studyIntensity } = ownRecord(call);
  // Spreading `false` adds nothing, so a field that was not sent stays out of the change.
  // `answersBeforeTest` is stored together with the report because `pointsIn` compares answer ids
  // with it: at 40, answer 41 clears a missed point and answer 40 does not.
  call.records(members).change(id, {
    studyIntensity: choice(call, 'studyIntensity', intensities, studyIntensity),
    ...(call.has('nickName') && { nickName: call.text('nickName').slice(0, longestNickName) }),
    ...(call.has('learningTestReport') && {
      learningTestReport: readTestReport(call.record('learningTestReport')),
      answersBeforeTest: studyRecords(call).answers.find({})?.id,
    }),
    ...(call.has('aiAnnualPlanning') && { aiAnnualPlanning: call.text('aiAnnualPlanning') }),
  });
  return true;
}

function keepSettings(call: Call) {
  const member = ownRecord(call);
  const settings = {
    studyIntensity: choice(call, 'studyIntensity', intensities, member.studyIntensity),
    remindUnfinish: choice(call, 'remindUnfinish', [0, 1], member.remindUnfinish),
    superviseFrequency: choice(call, 'superviseFrequency', [1, 2, 3], member.superviseFrequency),
    superviseTime: choice(call, 'superviseTime', ['', ...superviseTimes], member.superviseTime),
  };
  const hasNoTime = settings.superviseTime === '';
  const isAboutNotices = call.has('superviseFrequency') || call.has('superviseTime');
  // An empty time and the frequency `thriceDaily` must occur together or not at all. The merged
  // values are compared, so sending `thriceDaily` alone while "20:00" is stored gives 409.
  // Requests that touch neither field skip this check.
  if (isAboutNotices && hasNoTime !== (settings.superviseFrequency === thriceDaily))
    refuse('督学通知已在别处修改，请重新选择', 409);
  call.records(members).change(member.id, settings);
  return sentMember({ ...member, ...settings }, call.now);
}

function keepMode(call: Call): true {
  const { id, subjectDaos } = ownRecord(call);
  // One sent mode goes to every bound course; without it, each binding keeps its own.
  const changed = subjectDaos.map((bound) => ({ ...bound, mode: choice(call, 'mode', [0, 1], bound.mode) }));
  call.records(members).change(id, { subjectDaos: changed });
  return true;
}

function latestLive(call: Call) {
  // Called only for its refusal of callers without an active membership.
  activeMember(call);
  const date = readDate(dayIn(call, 'currentTime'));
  // Unknown course ids drop out, while a known course without a live lesson on that date stays,
  // with `taskName` undefined.
  return call
    .list('courseIds')
    .flatMap((courseId) => aiCourseById(number(courseId)) ?? [])
    .map((course) => ({ subject: course.subject, taskName: liveLessonOn(course, date)?.name }));
}

export default calls({
  'PUT /api/aiSupervisor/user/updateById': keepOnboarding,
  'POST /api/aiSupervisor/user/updateByIdToUser': keepSettings,
  'GET /api/aiSupervisor/user/updateUserCourseMode': keepMode,
  'GET /api/aiSupervisor/dayTask/aiCourse/latestLive': latestLive,
});
