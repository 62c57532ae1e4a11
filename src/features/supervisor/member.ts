// The member record of the study supervisor, as the app and the service share it.
import { listOf, maybe, number, shape, text } from '@/api/read';

export const readTestReport = shape({
  /** The rates are fractions with two decimals. */
  mathRate: number,
  logicRate: number,
  mathRightNum: number,
  logicRightNum: number,
  /** The times are whole minutes. */
  mathUseTime: number,
  logicUseTime: number,
  /** The positions of the wrong answers, counted from 1 within the subject. */
  mathWrongQues: listOf(number),
  logicWrongQues: listOf(number),
  aiAnalysis: text,
});
export type LearningTestReport = ReturnType<typeof readTestReport>;

const readSubjectCourse = shape({
  subject: text,
  courseId: number,
  /** 0 studies the course from its start, and 1 follows the live course. */
  mode: number,
  /** The number of the lesson that was finished last, counted from 1. It is 0 in a newly bound course. */
  lastTaskTag: number,
});
export type SubjectCourse = ReturnType<typeof readSubjectCourse>;

export const readSupervisorUser = shape({
  id: number,
  userOpenid: text,
  /** 1 is an active membership and 0 a closed one. The text "1" does not count. */
  isVip: (value): number => Number(value === 1),
  createTime: text,
  nickName: text,
  /** 1 is low, 2 medium and 3 high. */
  studyIntensity: number,
  learningTestReport: maybe(readTestReport),
  /** The annual plan is empty until onboarding has finished. */
  aiAnnualPlanning: text,
  /** A letter from A to D. */
  currentStage: text,
  superviseFrequency: number,
  superviseTime: text,
  remindUnfinish: number,
  noteOrganizeNum: number,
  subjectDaos: listOf(readSubjectCourse),
});
export type AISupervisorUser = ReturnType<typeof readSupervisorUser>;

/** The stages of the annual plan, in their order. */
export const stages = ['A', 'B', 'C', 'D'];

/** The names of the study intensities 1, 2 and 3. */
export const intensityLabels = ['低强度', '中强度', '高强度'];

/** With this frequency of the supervisor's notices, the member chooses no time. */
export const thriceDaily = 2;

/** The times of day that a member can choose for the supervisor's notices. */
export const superviseTimes = ['08:00', '14:30', '20:00'];

/** Returns 0 when no course is bound for the subject. */
export const courseIdOf = (member: AISupervisorUser | undefined, subject: string): number =>
  member?.subjectDaos.find((bound) => bound.subject === subject)?.courseId ?? 0;

/** The course ids as the requests about a stage name them. A subject without a course is left out. */
export const boundCourseIds = (member: AISupervisorUser | undefined) => ({
  mathCourseId: courseIdOf(member, '数学') || undefined,
  logicCourseId: courseIdOf(member, '逻辑') || undefined,
});
