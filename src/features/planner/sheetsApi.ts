// The requests that export a week as a spreadsheet and list the exported files.
import { readPage } from '@/api/pages';
import { text } from '@/api/read';
import { planUrl } from '@/api/roots';
import { dataOf, isNewId, service } from '@/api/service';
import { readExportedSheet, sheetAddress, sheetName } from './exportedSheet';
import { planInstant } from './userPlan';
import type { WeekRange } from './weeklyGoals';

const plan = service(planUrl);

export const SHEETS_A_PAGE = 30;

/** Has the service build the spreadsheet. Resolves with the file's key, or with null if the week has no tasks. */
export async function buildSheet(owner: string, { weekStart, weekEnd }: WeekRange): Promise<string | null> {
  const query = {
    stuOpenid: owner,
    startTime: planInstant(weekStart, '00:00:00'),
    endTime: planInstant(weekEnd, '23:59:59'),
  };
  const reply = await plan.reply('get', '/api/plan/userPlan/getStuTaskUrl', query, { owner });
  if (reply.status === 500 || reply.code === 500) return null;
  return text(dataOf(reply, (key) => text(key) !== ''));
}

export async function recordSheet(owner: string, key: string, week: WeekRange): Promise<void> {
  const sheet = { userOpenid: owner, downUrl: sheetAddress(key), name: sheetName(week) };
  const reply = await plan.reply('post', '/api/plan/userDownExcel/add', sheet, { owner });
  dataOf(reply, (id) => reply.success && isNewId(id));
}

export const fetchSheets = async (owner: string, page: number) =>
  readPage(
    await plan.get(`/api/plan/userDownExcel/page/${page}/${SHEETS_A_PAGE}`, { userOpenid: owner }, { owner }),
    readExportedSheet,
  );
