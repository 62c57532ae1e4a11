// The sample members of the study supervisor: one who has studied for five weeks, a new one, and a closed one.
import { DateAddDay, FirstDayInThisWeek, formatTime2 } from '@/utils/dateUtils';
import { aiCourses } from '../../plan/supervisor/aiCourses';
import type { Member } from '../../plan/supervisor/members';
import { newMember } from '../../plan/supervisor/newMember';
import { daysApart } from '../../plan/supervisor/stages';
import { analysisText, annualPlanText } from '../../plan/supervisor/texts';
import { atTime } from '../../time';
import { furtherStudents } from '../accounts';
import { chance } from '../../chance';
import { placementTest } from '../../catalogue/supervisor/placementTest';

export const studyingMember = 'qrv100001';

const bound = aiCourses.filter(({ id }) => id === 201 || id === 203);

/** The days of the studying member, from her first plan until yesterday. She studied on most, but not yesterday. */
export function sampleDays(now: Date): { date: Date; hasStudied: boolean }[] {
  const first = atTime(DateAddDay(FirstDayInThisWeek(now), -35), 8);
  const length = daysApart(formatTime2(first), formatTime2(now));
  return Array.from({ length }, (_, index) => ({
    date: DateAddDay(first, index),
    hasStudied: index < length - 1 && chance(index + 1, 7) > 0.15,
  }));
}

/** The member's courses after she has finished this many lessons in each. */
export const coursesAfter = (lessonCount: number): Member['subjectDaos'] =>
  bound.map(({ id, subject, lessons }) => ({
    subject,
    courseId: id,
    mode: 0,
    lastTaskTag: lessonCount && ((lessonCount - 1) % lessons.length) + 1,
  }));

function onboarded(userOpenid: string, nickName: string, date: Date): Omit<Member, 'id'> {
  const member = newMember(userOpenid, bound, date);
  const [mathWrongQues, logicWrongQues] = [[4, 5], [3]];
  const pointsAt = (questions: { examPoints: string }[], positions: number[]) =>
    questions.filter((_, index) => positions.includes(index + 1)).map(({ examPoints }) => examPoints);
  const aiAnalysis = analysisText({
    student_time_spent_minutes: 17,
    total_questions: 12,
    math_wrong_count: mathWrongQues.length,
    math_examPointList: pointsAt(placementTest.mathQue, mathWrongQues),
    logic_wrong_count: logicWrongQues.length,
    logic_examPointList: pointsAt(placementTest.logicQue, logicWrongQues),
  });
  const math = { mathRate: 0.67, mathRightNum: 4, mathUseTime: 10, mathWrongQues };
  const logic = { logicRate: 0.83, logicRightNum: 5, logicUseTime: 7, logicWrongQues };
  const levels = {
    overall_level: '中等潜力型',
    math_subject_level: '数学中等潜力',
    logic_subject_level: '逻辑中等潜力',
  };
  return {
    ...member,
    nickName,
    learningTestReport: { ...math, ...logic, aiAnalysis },
    aiAnnualPlanning: annualPlanText(levels, member.subjectDaos, date),
  };
}

/** These members fill the staff's list and have no plans. The first of the further students is no member. */
const furtherMembers = (now: Date) =>
  furtherStudents.slice(1).map(({ userOpenid, registeredDaysAgo }, index) => ({
    ...newMember(
      userOpenid,
      index % 4 === 3 ? bound.slice(0, 1) : bound,
      DateAddDay(now, -registeredDaysAgo),
    ),
    isVip: 1 - (index % 2),
    studyIntensity: 1 + (index % 3),
  }));

export function sampleMembers(now: Date): Member[] {
  const days = sampleDays(now);
  const begun = days[0]?.date ?? now;
  const studiedDays = days.filter(({ hasStudied }) => hasStudied).length;
  const all = [
    {
      ...onboarded(studyingMember, '知夏', begun),
      studyIntensity: 3,
      firstMonday: formatTime2(begun),
      noteOrganizeNum: studiedDays,
      subjectDaos: coursesAfter(studiedDays),
    },
    { ...onboarded('qrv100004', '一鸣', DateAddDay(now, -20)), isVip: 0 },
    newMember('qrv100005', bound, now),
    ...furtherMembers(now),
  ];
  return all.map((member, index) => ({ ...member, id: index + 1 }));
}
