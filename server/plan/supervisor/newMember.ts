// The starting values of a new supervisor membership. The staff's requests and the samples share them.
import type { SubjectCourse } from '@/features/supervisor/member';
import { timeText } from '../../time';
import type { AiCourse } from './aiCourses';
import type { Member } from './members';

/** A newly bound course starts at its first lesson. */
export const bindingOf = ({ id, subject }: AiCourse): SubjectCourse => ({
  subject,
  courseId: id,
  mode: 0,
  lastTaskTag: 0,
});

/**
 * The record of a membership that is opened now. A member who had none before has not been through onboarding. One who
 * had one goes on where she was. Her place in a course that is not bound again stays as well, because staff may have
 * chosen another course by mistake.
 */
export function newMember(
  userOpenid: string,
  bound: AiCourse[],
  now: Date,
  former?: Member,
): Omit<Member, 'id'> {
  const known = [...(former?.subjectDaos ?? []), ...(former?.unboundCourses ?? [])];
  return {
    nickName: '',
    studyIntensity: 1,
    learningTestReport: undefined,
    aiAnnualPlanning: '',
    superviseFrequency: 1,
    superviseTime: '20:00',
    remindUnfinish: 1,
    noteOrganizeNum: 0,
    ...former,
    userOpenid,
    isVip: 1,
    isDeleted: undefined,
    createTime: timeText(now),
    subjectDaos: bound.map(
      (course) => known.find(({ courseId }) => courseId === course.id) ?? bindingOf(course),
    ),
    unboundCourses: known.filter(({ courseId }) => !bound.some(({ id }) => id === courseId)),
  };
}
