// A tutor's students, and the summaries of one student's exams and plans.
import { listOf, maybe } from '@/api/read';
import { examUrl, planUrl } from '@/api/roots';
import { dataOf, service } from '@/api/service';
import { currentOwner } from '@/api/user';
import { readUserPlan } from '@/features/planner/userPlan';
import type { DateRange } from '@/features/staff/dateRange';
import { planTotals } from '@/features/staff/planTotals';
import { readNamedStudent, readRecentPaperErrors, readStudentExamTrend } from '@/features/staff/staffViews';
import { DateAddDay, daysBetween, readDate } from '@/utils/dateUtils';

const plan = service(planUrl);
const exam = service(examUrl);

export async function fetchStudents() {
  const path = `/api/plan/connectStuTch/getStusByTchOpenid/${encodeURIComponent(currentOwner())}`;
  return listOf(readNamedStudent)(await plan.get(path, {}, { accepts: Array.isArray }));
}

/** A response that carries a list counts as a success, whatever its code. */
export async function fetchRecentErrors(userOpenid: string) {
  const reply = await exam.reply('get', '/api/exam/userTest/twoTestByOpenid', { userOpenid });
  return listOf(readRecentPaperErrors)(Array.isArray(reply.data) ? reply.data : dataOf(reply));
}

/** Resolves with undefined when the student has sat no exam in that subject. */
export async function fetchTrend(userOpenid: string, paperName: string) {
  const data = await exam.get('/api/exam/userTest/getStuTestData', { paperName, userOpenid });
  return maybe(readStudentExamTrend)(data);
}

export async function fetchStudyTotals(stuOpenid: string, { first, last }: DateRange) {
  // The service excludes the end, so the period ends at the midnight after the last day.
  const [start, end] = [readDate(first), DateAddDay(readDate(last), 1)];
  const period = { stuOpenid, startTime: start.getTime(), endTime: end.getTime() };
  const plans = listOf(readUserPlan)(await plan.get('/api/plan/userPlan/getTimePeriodData', period));
  return { ...planTotals(plans), days: daysBetween(start, end) };
}
