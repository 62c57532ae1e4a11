// The request with which every activity reports its progress to a task of the supervisor's day plan.
import { planUrl } from '@/api/roots';
import { service } from '@/api/service';
import type { DayTaskRef, DayTaskReport } from './dayTask';

const reportCalls = new Map([
  ['live', 'updateLiveData'],
  ['note', 'updateNoteData'],
  ['weekly_review', 'updateReviewData'],
  ['mock_exam', 'updateExamTaskData'],
]);

/**
 * Sends a task's progress to the plan service. It rejects unless the service has recorded the report. Reports with the
 * same `sessionId` count once, and a report with an `owner` is never sent under another account's login.
 */
export async function reportDayTask(
  { id, sort, taskType }: Pick<DayTaskRef, 'id' | 'sort' | 'taskType'>,
  figures: Omit<DayTaskReport, 'id' | 'sort' | 'taskType'>,
  { sessionId, owner }: { sessionId?: string; owner?: string } = {},
): Promise<void> {
  const path = `/api/aiSupervisor/dayTask/${reportCalls.get(taskType) ?? 'updateQueTaskData'}`;
  const report: DayTaskReport = { id, sort, taskType, ...figures };
  await service(planUrl).post(sessionId ? `${path}?sessionId=${sessionId}` : path, report, {
    owner,
    accepts: (data) => data === true,
  });
}
