// What staff may read of the students' day plans.
import { planTotals } from '@/features/staff/planTotals';
import type { StudentStudyTime } from '@/features/staff/staffViews';
import { DateAddDay, formatTime1 } from '@/utils/dateUtils';
import { grouped } from '@/utils/lists';
import { calls, type Call } from '../call';
import { smallestFirst, namedStudent, studentAccounts } from '../staff/monitoring';
import { tutoredStudent } from './tutorLinks';
import { plansBetween, userPlans } from './userPlans';

/** The period includes its start and excludes its end. */
function plansOfPeriod(call: Call) {
  const stuOpenid = tutoredStudent(call, 'stuOpenid');
  return plansBetween(
    call,
    stuOpenid,
    new Date(call.number('startTime')),
    new Date(call.number('endTime') - 1),
  );
}

/** The minutes that each student has checked in today and on the two days before. */
function recentStudyTimes(call: Call): StudentStudyTime[] {
  call.staff('userData');
  const plans = [0, 1, 2].flatMap((daysAgo) =>
    call.records(userPlans).where({ planDate: formatTime1(DateAddDay(call.now, -daysAgo)) }),
  );
  const byStudent = new Map(grouped(plans, ({ stuOpenid }) => stuOpenid));
  const rows = studentAccounts(call).map((account) => ({
    ...namedStudent(account),
    studyTime: planTotals(byStudent.get(account.userOpenid) ?? []).minutes,
  }));
  return smallestFirst(rows, ({ studyTime }) => studyTime);
}

export default calls({
  'GET /api/plan/userPlan/getTimePeriodData': plansOfPeriod,
  'GET /api/plan/userPlan/getStudyTimeOfTD': recentStudyTimes,
});
