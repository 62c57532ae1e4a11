// The planner's requests. Each one is made for an `owner`, and is never sent under another account's login.
import type { Attempt } from '@/api/attempt';
import { flag, isRecord, listOf, number, record, shape, text } from '@/api/read';
import { readPage } from '@/api/pages';
import { planUrl } from '@/api/roots';
import { dataOf, isNewId, service, type ApiReply } from '@/api/service';
import { normalizePlanTask } from './planTaskRules';
import {
  readRecommendedPlan,
  readTaskHistoryEntry,
  readTaskTemplate,
  type TaskHistoryEntry,
} from './taskTemplate';
import { readPlanTasks, readUserPlan, taskKey, type PlanTask, type UserPlan } from './userPlan';
import { readVersionedGoals, type VersionedGoals, type WeekRange } from './weeklyGoals';

const plan = service(planUrl);
const PAGE_SIZE = 14;

const accepted = (reply: ApiReply, accepts: (data: unknown) => boolean) =>
  dataOf(reply, (data) => reply.success && accepts(data));

/** Only null means "nothing planned". A response without data is a failure, so that nothing is saved over the day. */
const isNullOrHasList = (name: string) => (data: unknown) =>
  data === null || Array.isArray(record(data)[name]);

/** A task without an id gets its name and start as one, and keeps it from then on, so that a renamed task is still known. */
const withId = (task: PlanTask): PlanTask => ({ ...task, id: taskKey(task) });

/** A date without a plan has the id 0 and no tasks. */
export const readDayPlan = shape({
  id: number,
  stuAllgoal: (tasks) => readPlanTasks(tasks).map(normalizePlanTask).map(withId),
  version: text,
});
export type DayPlan = ReturnType<typeof readDayPlan>;

export async function fetchDayPlan(owner: string, planDate: string): Promise<DayPlan> {
  const query = { stuOpenid: owner, planDate };
  const reply = await plan.reply('get', '/api/plan/userPlan/getStuThatdayData', query, { owner });
  return readDayPlan(accepted(reply, isNullOrHasList('stuAllgoal')));
}

export async function fetchWeekPlans(owner: string, thatDay: string): Promise<UserPlan[]> {
  const query = { stuOpenid: owner, thatDay };
  const reply = await plan.reply('get', '/api/plan/userPlan/getStuThisWeekData', query, { owner });
  return listOf(readUserPlan)(record(accepted(reply, isNullOrHasList('records'))).records);
}

async function write(
  owner: string,
  name: string,
  body: object,
  accepts: (data: unknown) => boolean,
): Promise<void> {
  accepted(await plan.reply('post', `/api/plan/userPlan/${name}`, body, { owner }), accepts);
}

/** If another phone has made a plan for the date meanwhile, the refusal carries that one. */
export const createDayPlan = (owner: string, day: Omit<UserPlan, 'id'>, attempt?: Attempt) =>
  write(owner, 'add', { ...day, ...attempt }, isNewId);

/** Replaces the plan's whole list. If another phone has changed it since, the refusal carries the newest plan. */
export const saveDayTasks = (owner: string, { id, stuAllgoal, version }: DayPlan, attempt?: Attempt) =>
  write(owner, 'updateByField', { planid: id, stuAllgoal, stuOpenid: owner, version, ...attempt }, Boolean);

/** Like `saveDayTasks`, for a list in which a task has been checked in. */
export const saveCheckin = (owner: string, { id, stuAllgoal, version }: DayPlan) =>
  write(owner, 'updateToClock', { planid: id, stuAllgoal, version }, Boolean);

/** Replaces the student's own plans for these dates, all of them or none. */
export const adoptDayPlans = (owner: string, days: Omit<UserPlan, 'id'>[]) =>
  write(owner, 'addXuebaBatch', days, (data) => Array.isArray(data) && data.length > 0);

/** A week without a record has five empty goals and no version. */
export async function fetchWeeklyGoals(owner: string, week: WeekRange): Promise<VersionedGoals> {
  const path = '/api/plan/userWeeklyGoals/getWeeklyGoalByOpenidAndDate';
  const reply = await plan.reply('get', path, { userOpenid: owner, ...week }, { owner });
  return readVersionedGoals(record(accepted(reply, (data) => data === null || isRecord(data))).goals);
}

/** If another phone has changed the goals since that version, the refusal carries the newest ones. */
export async function saveWeeklyGoals(
  owner: string,
  week: WeekRange,
  { version, ...goals }: VersionedGoals,
): Promise<void> {
  const path = '/api/plan/userWeeklyGoals/saveOrUpdateWeeklyGoal';
  const body = { userOpenid: owner, handleOpenid: owner, ...week, goals, version };
  accepted(await plan.reply('post', path, body, { owner }), isNewId);
}

export const fetchRecommendedPlans = async () =>
  listOf(readRecommendedPlan)(await plan.get('/api/plan/xuebaPlan/listWithStatus'));

export const fetchRecommendedDays = async (id: number) =>
  listOf(shape({ stuAllgoal: readPlanTasks }))(
    await plan.get(`/api/plan/xuebaPlanDetails/getAllByXbplanId/${id}`),
  );

export const fetchTemplates = async (page: number, filter: { taskType: number; taskName: string }) =>
  readPage(await plan.get(`/api/plan/sysTask/page/${page}/${PAGE_SIZE}`, filter), readTaskTemplate);

/** Only the newest entries are ever shown, so this asks for the first page. */
export async function fetchTaskHistory(owner: string, taskName: string): Promise<TaskHistoryEntry[]> {
  const page = await plan.get(
    `/api/plan/stuTaskHis/page/1/${PAGE_SIZE}`,
    { stuOpenid: owner, taskName },
    { owner },
  );
  return readPage(page, readTaskHistoryEntry).records;
}

export const addToTaskHistory = (entry: Omit<TaskHistoryEntry, 'id'>) =>
  plan.post('/api/plan/stuTaskHis/add', entry, { owner: entry.stuOpenid });

export const removeFromTaskHistory = ({ id, stuOpenid }: TaskHistoryEntry) =>
  plan.delete(`/api/plan/stuTaskHis/removeById/${id}`, {}, { owner: stuOpenid, accepts: flag });
