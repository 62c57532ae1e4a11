// The figures over all students: daily counts, recent study times and numbers of questions.
import { isRecord, listOf } from '@/api/read';
import { examUrl, planUrl, systemUrl } from '@/api/roots';
import { service, type Service } from '@/api/service';
import type { DateRange } from '@/features/staff/dateRange';
import { readDailyCounts, readStudentExerciseCount, readStudentStudyTime } from '@/features/staff/staffViews';

const system = service(systemUrl);
const plan = service(planUrl);
const exam = service(examUrl);

/**
 * The root and path are bound once, and the range is passed on each call. Both ends of the range
 * count: the five days from 2026-03-15 to 2026-03-19 are sent as those two dates, and a single day
 * is sent as the same date twice.
 */
const dailyCounts =
  (root: Service, path: string) =>
  async ({ first, last }: DateRange) =>
    readDailyCounts(await root.get(path, { startTime: first, endTime: last }, { accepts: isRecord }));

export const getUserNum = dailyCounts(system, '/api/sys/user/getAddedCount');
export const getTchStuNum = dailyCounts(plan, '/api/plan/connectStuTch/getMatchedCount');

/**
 * No range is sent, so the service alone decides which days the figures cover.
 */
export const fetchStudyTimes = async () =>
  listOf(readStudentStudyTime)(await plan.get('/api/plan/userPlan/getStudyTimeOfTD'));

export const fetchExerciseCounts = async () =>
  listOf(readStudentExerciseCount)(await exam.get('/api/exam/userChapRecord/getInterExerciseData'));
