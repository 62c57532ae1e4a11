// The requests of the check-in calendar and the rankings.
import { from, listOf, number, shape, text } from '@/api/read';
import { planUrl } from '@/api/roots';
import { service } from '@/api/service';
import { currentOwner } from '@/api/user';
import { readMonthCheckIn, type MonthCheckIn } from '@/features/supervisor/reports';

const plan = service(planUrl);

/** `today` is a date in the month that is asked for, such as "2026/03/09". */
export async function fetchMonthCheckIn(today: string): Promise<MonthCheckIn> {
  const path = '/api/aiSupervisor/punchData/getCurrentMonthContinueDays';
  return readMonthCheckIn(await plan.get(path, { userOpenid: currentOwner(), today }));
}

export const rankings = {
  学习时长: { call: 'studyTime', field: 'studyTimeMin', unit: '分钟' },
  完成任务数: { call: 'finishTask', field: 'finishTaskCount', unit: '个' },
};
export type RankingName = keyof typeof rankings;

export async function fetchRanking(name: RankingName) {
  const { call, field } = rankings[name];
  const readRows = listOf(shape({ nickName: text, figure: from(field, number) }));
  return readRows(await plan.get(`/api/aiSupervisor/rank/${call}`, {}, { accepts: Array.isArray }));
}
