// The requests of the stage report.
import { finite, maybe, record } from '@/api/read';
import { planUrl, systemUrl } from '@/api/roots';
import { service } from '@/api/service';
import { currentOwner } from '@/api/user';
import { boundCourseIds } from '@/features/supervisor/member';
import { readMember } from '@/features/supervisor/memberRecord';
import {
  readStageFigures,
  readStageWeek,
  readWeekPlan,
  type StageReport,
  type StageWeek,
} from '@/features/supervisor/reports';

const ask = (call: string, more: object = {}) =>
  service(planUrl).get(`/api/aiSupervisor/dayTask/stage/${call}`, {
    userOpenid: currentOwner(),
    ...more,
    ...boundCourseIds(readMember()),
  });

/** Fetches the report of a past stage, or without one, of the current stage. */
export async function fetchStageReport(pastStage: string | undefined): Promise<StageReport> {
  const report = await (pastStage
    ? ask('getUserHistoryStageData', { stage: pastStage })
    : ask('getUserCurrentStageData'));
  return { ...readStageFigures(report), ...readStageWeek(report) };
}

/** `weekStart` is a Monday such as "2026-03-09". */
export async function fetchStageWeek(weekStart: string, withSummary: boolean): Promise<StageWeek> {
  if (withSummary) return readStageWeek(await ask('getUserWeekPlanAndSummary', { weekStart }));
  const weekPlan = maybe(readWeekPlan)(await ask('getUserWeekPlan', { weekStart }));
  return { weekPlan, mathWeekSummary: [], logicWeekSummary: [] };
}

/** Resolves with the time at which the examination begins, in ms. */
export async function fetchExamTime(): Promise<number | undefined> {
  const { context } = record(await service(systemUrl).get('/api/school/config/getById/1'));
  return finite(record(context).examTime);
}
