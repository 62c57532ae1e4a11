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

/** The record of a membership that is opened now. Its member has not been through onboarding. */
export const newMember = (userOpenid: string, bound: AiCourse[], now: Date): Omit<Member, 'id'> => ({
  userOpenid,
  isVip: 1,
  createTime: timeText(now),
  nickName: '',
  studyIntensity: 1,
  learningTestReport: undefined,
  aiAnnualPlanning: '',
  superviseFrequency: 1,
  superviseTime: '20:00',
  remindUnfinish: 1,
  noteOrganizeNum: 0,
  subjectDaos: bound.map(bindingOf),
});
