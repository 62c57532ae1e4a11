// The planner's day plans. A student has at most one plan for a date, and only she can read or write it here.
import { record, text, type Json } from '@/api/read';
import { isPlanTaskFinished, validatePlanTaskForm } from '@/features/planner/planTaskRules';
import {
  MOST_TASKS,
  newUserPlan,
  numbered,
  readPlanTask,
  taskKey,
  type PlanTask,
  type UserPlan,
} from '@/features/planner/userPlan';
import { DateAddDay, FirstDayInThisWeek, formatTime1 } from '@/utils/dateUtils';
import { calls, refuse, type Call } from '../call';
import { kind } from '../records';
import { sampleUserPlans } from '../samples/planner/planner';
import { validDate } from '../sentDates';

export const userPlans = kind<UserPlan>('userPlan', sampleUserPlans, [['stuOpenid', 'planDate']]);

/**
 * A student's plans from the day of `from` to the day of `to`, both included, in the order of their dates. The caller
 * must check the access right.
 */
export function plansBetween(call: Call, stuOpenid: string, from: Date, to: Date): UserPlan[] {
  const [first, last] = [formatTime1(from), formatTime1(to)];
  return call
    .records(userPlans)
    .where({ stuOpenid })
    .filter(({ planDate }) => planDate >= first && planDate <= last)
    .toSorted((one, other) => one.planDate.localeCompare(other.planDate));
}

function validTasks(value: unknown): PlanTask[] {
  if (!Array.isArray(value)) refuse('任务列表有误', 400);
  if (value.length > MOST_TASKS) refuse(`每天最多安排 ${MOST_TASKS} 项任务`, 400);
  const tasks = value.map(readPlanTask);
  return tasks.every(({ taskName }) => taskName.trim()) ? tasks : refuse('请输入计划名称', 400);
}

/** Creates the caller's plan for the sent date. If the date has a plan already, `merge` decides on its new tasks. */
function putPlan(
  call: Call,
  sent: Json,
  merge: (held: PlanTask[], sent: PlanTask[]) => PlanTask[],
): UserPlan {
  const { userOpenid } = call.account;
  call.mustOwn(text(sent.stuOpenid) || userOpenid);
  const planDate = formatTime1(validDate(sent.planDate));
  const tasks = validTasks(sent.stuAllgoal);
  const plans = call.records(userPlans);
  const held = plans.find({ stuOpenid: userOpenid, planDate });
  if (!held) return plans.add(newUserPlan(call.account, planDate, tasks));
  const stuAllgoal = validTasks(merge(held.stuAllgoal, tasks));
  plans.change(held.id, { stuAllgoal });
  return { ...held, stuAllgoal };
}

/** A request that arrives twice adds nothing the second time, and two phones that start one day both keep their task. */
function appendMissing(held: PlanTask[], sent: PlanTask[]): PlanTask[] {
  const known = new Set(held.map(taskKey));
  return numbered([...held, ...sent.filter((task) => !known.has(taskKey(task)))]);
}

function ownPlan(call: Call): UserPlan {
  const plan = call.records(userPlans).get(call.number('planid')) ?? refuse('记录不存在', 404);
  call.mustOwn(plan.stuOpenid);
  return plan;
}

/** Refuses the list if a task that it newly marks as finished has invalid minutes or counts. */
function checkNewCheckins(held: PlanTask[], sent: PlanTask[]): void {
  const finishedBefore = new Set(held.filter(isPlanTaskFinished).map(taskKey));
  for (const task of sent.filter(isPlanTaskFinished)) {
    const mistake = validatePlanTaskForm('checkin', task, task);
    if (mistake && !finishedBefore.has(taskKey(task))) refuse(mistake, 400);
  }
}

export default calls({
  'GET /api/plan/userPlan/getStuThatdayData': (call) =>
    call.records(userPlans).find({
      stuOpenid: call.owner('stuOpenid'),
      planDate: formatTime1(validDate(call.sent.planDate)),
    }) ?? null,

  'GET /api/plan/userPlan/getStuThisWeekData': (call) => {
    const monday = FirstDayInThisWeek(validDate(call.sent.thatDay));
    return { records: plansBetween(call, call.owner('stuOpenid'), monday, DateAddDay(monday, 6)) };
  },

  'POST /api/plan/userPlan/add': (call) => putPlan(call, call.sent, appendMissing).id,

  // The request carries no version, so the last save wins.
  'POST /api/plan/userPlan/updateByField': (call) => {
    call.owner('stuOpenid');
    return !!call
      .records(userPlans)
      .change(ownPlan(call).id, { stuAllgoal: validTasks(call.sent.stuAllgoal) });
  },

  'POST /api/plan/userPlan/updateToClock': (call) => {
    const plan = ownPlan(call);
    const stuAllgoal = validTasks(call.sent.stuAllgoal);
    checkNewCheckins(plan.stuAllgoal, stuAllgoal);
    return !!call.records(userPlans).change(plan.id, { stuAllgoal });
  },

  'POST /api/plan/userPlan/addXuebaBatch': (call) => {
    if (!Array.isArray(call.body)) refuse('计划有误', 400);
    return call.body.map(record).map((day) => {
      if (validDate(day.planDate) <= call.now) refuse('推荐计划只能从明天开始', 400);
      return putPlan(call, day, (_, sent) => sent);
    });
  },
});
