// The planner's day plans. A student has at most one plan for a date, and only she can read or write it here.
import { number, record, text, type Json } from '@/api/read';
import { dayError, isPlanTaskFinished, validatePlanTaskForm } from '@/features/planner/planTaskRules';
import {
  MOST_TASKS,
  newUserPlan,
  readPlanTask,
  taskKey,
  type PlanTask,
  type UserPlan,
} from '@/features/planner/userPlan';
import { DateAddDay, FirstDayInThisWeek, formatTime1 } from '@/utils/dateUtils';
import { attempt, corrected } from '../attempts';
import { calls, refuse, versioned, type Call } from '../call';
import { counted, kind } from '../records';
import { cappedSeconds } from '../limits';
import { sampleUserPlans } from '../samples/planner/planner';
import { validDate } from '../sentDates';
import { secondsPassedOf } from '../time';

export const userPlans = counted(
  kind<UserPlan>('userPlan', sampleUserPlans, [['stuOpenid', 'planDate'], 'planDate']),
);

/**
 * A student's plans from the day of `from` to the day of `to`, both included, in the order of their dates. The caller
 * must check the access right.
 */
export const plansBetween = (call: Call, stuOpenid: string, from: Date, to: Date): UserPlan[] =>
  call.records(userPlans).between({ stuOpenid }, 'planDate', [formatTime1(from), formatTime1(to)]);

/**
 * Finished tasks keep no more minutes than have passed, all together: of the plan's day or, if she is ahead of her plan, of
 * today.
 */
function withPossibleMinutes(tasks: PlanTask[], planDate: string, now: Date): PlanTask[] {
  const [day = ''] = [planDate, formatTime1(now)].sort();
  let left = secondsPassedOf(day, now);
  return tasks.map((task) => {
    if (!isPlanTaskFinished(task)) return task;
    const reported = 60 * number(task.taskFinishTime);
    const seconds = cappedSeconds(reported, left);
    left -= seconds;
    return reported >= 0 && reported - seconds < 1
      ? task
      : { ...task, taskFinishTime: Math.floor(seconds / 60) };
  });
}

/**
 * How many bytes the tasks of one day may have as JSON text, because they keep fields that the app does not know. Even 200
 * tasks that are checked in with a photo each need less.
 */
const largestDay = 150_000;
const sizeOf = (tasks: PlanTask[]): number => Buffer.byteLength(JSON.stringify(tasks));

/** A list that was too long before there was a limit may shrink. */
function validTasks(tasks: PlanTask[], planDate: string, now: Date, held: PlanTask[] = []): PlanTask[] {
  if (tasks.length > MOST_TASKS) refuse(`每天最多安排 ${MOST_TASKS} 项任务`, 400);
  if (sizeOf(tasks) > Math.max(largestDay, sizeOf(held))) refuse('这一天的任务内容过多，请精简后再保存', 413);
  if (!tasks.every(({ taskName }) => taskName.trim())) refuse('请输入计划名称', 400);
  const mistake = dayError(tasks, held);
  if (mistake) refuse(mistake, 400);
  return withPossibleMinutes(tasks, planDate, now);
}

/** What the form for a new task determines. */
const formOf = (task: PlanTask) => {
  const { taskName, taskIcon, taskType, startTime, pushTime, continueTime, questionNum } = task;
  return { taskName, taskIcon, taskType, startTime, pushTime, continueTime, questionNum };
};

/**
 * The tasks of the request. If it adds one, that task has the request's `sessionId` as its id. A retry finds it as it is
 * by now, which may be edited or deleted on another phone.
 */
function sentTasks(call: Call, value: unknown, held: PlanTask[] = []): PlanTask[] {
  if (!Array.isArray(value)) refuse('任务列表有误', 400);
  const tasks = value.map(readPlanTask);
  const sessionId = call.text('sessionId');
  const added = tasks.find(({ id }) => id === sessionId);
  if (!sessionId || !added) return tasks;

  const sent = formOf(added);
  const present = held.find(({ id }) => id === sessionId);
  let form = present && formOf(present);
  attempt(call, { kind: 'planTask', sessionId, sent }, (earlier) => {
    form = form && earlier ? corrected(form, sent, earlier) : sent;
    return 0;
  });
  const settled = form ? [{ ...added, ...form }] : [];
  return tasks.flatMap((task) => (task === added ? settled : [task]));
}

function sentPlan(call: Call, sent: Json): Omit<UserPlan, 'id'> {
  call.mustOwn(text(sent.stuOpenid) || call.account.userOpenid);
  const planDate = formatTime1(validDate(sent.planDate));
  const tasks = sentTasks(call, sent.stuAllgoal);
  return newUserPlan(call.account, planDate, validTasks(tasks, planDate, call.now));
}

/** A plan that another phone has made for the date is sent back, and the app then adds its task to that one. */
function createPlan(call: Call): number {
  const plan = sentPlan(call, call.sent);
  const { stuOpenid, planDate } = plan;
  const held = call.records(userPlans).find({ stuOpenid, planDate });
  if (held) refuse('这一天已有规划，请刷新后重试', 409, { current: versioned(held) });
  return call.records(userPlans).add(plan).id;
}

/** Replaces the tasks of the caller's plan, unless another phone has changed them since she loaded them. */
function saveTasks(call: Call, check: (held: PlanTask[], sent: PlanTask[]) => void = () => {}): boolean {
  const plan = call.records(userPlans).get(call.number('planid')) ?? refuse('记录不存在', 404);
  call.mustOwn(plan.stuOpenid);
  call.refuseOutdated(versioned(plan));
  const tasks = sentTasks(call, call.sent.stuAllgoal, plan.stuAllgoal);
  const stuAllgoal = validTasks(tasks, plan.planDate, call.now, plan.stuAllgoal);
  check(plan.stuAllgoal, stuAllgoal);
  return !!call.records(userPlans).change(plan.id, { stuAllgoal });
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
  'GET /api/plan/userPlan/getStuThatdayData': (call) => {
    const stuOpenid = call.owner('stuOpenid');
    const plan = call.records(userPlans).find({
      stuOpenid,
      planDate: formatTime1(validDate(call.sent.planDate)),
    });
    return plan ? versioned(plan) : null;
  },

  'GET /api/plan/userPlan/getStuThisWeekData': (call) => {
    const monday = FirstDayInThisWeek(validDate(call.sent.thatDay));
    return { records: plansBetween(call, call.owner('stuOpenid'), monday, DateAddDay(monday, 6)) };
  },

  'POST /api/plan/userPlan/add': createPlan,

  'POST /api/plan/userPlan/updateByField': (call) => {
    call.owner('stuOpenid');
    return saveTasks(call);
  },

  'POST /api/plan/userPlan/updateToClock': (call) => saveTasks(call, checkNewCheckins),

  'POST /api/plan/userPlan/addXuebaBatch': (call) => {
    if (!Array.isArray(call.body)) refuse('计划有误', 400);
    return call.body.map(record).map((day) => {
      if (validDate(day.planDate) <= call.now) refuse('推荐计划只能从明天开始', 400);
      const plan = sentPlan(call, day);
      const { stuOpenid, planDate } = plan;
      return call.records(userPlans).put({ stuOpenid, planDate }, plan);
    });
  },
});
