// A student's plan for one date, and its tasks, as the app and the service both use them.
import { isRecord, list, listOf, number, record, shape, text, withRest } from '@/api/read';
import { readDate } from '@/utils/dateUtils';
import { sum } from '@/utils/lists';

export const MOST_TASKS = 200;

/** The app saves counts and minutes as numbers, but the back end may also hold them as typed texts. */
export const typed = (value: unknown) =>
  typeof value === 'number' || typeof value === 'string' ? value : undefined;

/** The minutes of each focus session, by the session's id. */
type FocusMinutes = Record<string, number>;

export const readFocus = (value: unknown): FocusMinutes =>
  Object.fromEntries(Object.entries(record(value)).map(([session, minutes]) => [session, number(minutes)]));

const readTask = shape({
  /** The id of the attempt to add the task. Tasks that the app has not added may have none. */
  id: typed,
  taskName: text,
  /** The planned start, such as "08:30". */
  startTime: text,
  /** The planned minutes. */
  continueTime: typed,
  /** An index into `planTaskTypes`. */
  taskType: typed,
  finish: (value) => (typeof value === 'boolean' ? value : typed(value)),
  taskIcon: typed,
  /** The minutes that the focus timer has counted, in all sessions together. */
  timecost: typed,
  /** The sessions whose minutes are in `timecost`. */
  focus: (value) => (isRecord(value) ? readFocus(value) : undefined),
  /** The planned number of questions. */
  questionNum: typed,
  /** The planned start as a timestamp. A task in which it is 0 cannot be checked in. */
  pushTime: typed,
  /** The phone's push id. The value "rw" marks a task whose edits stay on the phone until the day's next save. */
  cid: typed,
  /** The minutes spent, the questions done and the right answers, as entered at the check-in. */
  taskFinishTime: typed,
  allQuestion: typed,
  rightNum: typed,
  taskImgList: (value) => (Array.isArray(value) ? listOf(text)(value) : undefined),
  /** The task's position in its day. */
  indexs: typed,
});

type TaskFields = ReturnType<typeof readTask>;
export type PlanTask = Pick<TaskFields, 'taskName' | 'startTime'> & Partial<TaskFields>;

/** A day's list is always saved whole, so fields that the app does not know are kept. */
export const readPlanTask: (value: unknown) => PlanTask = withRest(readTask);

export const readPlanTasks = (value: unknown): PlanTask[] => list(value).filter(isRecord).map(readPlanTask);

export const readUserPlan = shape({
  id: number,
  /** A date such as "2026/03/09". */
  planDate: text,
  stuAllgoal: readPlanTasks,
  stuOpenid: text,
  stuName: text,
  /** The teacher who made the plan. The texts are empty and `tchPlaned` is 0 when the student made it. */
  tchName: text,
  tchOpenid: text,
  tchPlaned: number,
  timeStamp: number,
});
export type UserPlan = ReturnType<typeof readUserPlan>;

/** The timestamp of a time of day ("08:30") on a date, in China. */
export const planInstant = (planDate: string, time: string): number =>
  readDate(`${planDate} ${time}`).getTime();

export function newUserPlan(
  student: { userOpenid: string; nickName: string },
  planDate: string,
  stuAllgoal: PlanTask[],
): Omit<UserPlan, 'id'> {
  return {
    planDate,
    stuAllgoal,
    stuOpenid: student.userOpenid,
    stuName: student.nickName,
    tchName: '',
    tchOpenid: '',
    tchPlaned: 0,
    // Six minutes past midnight is what the back end expects; it does not mean six o'clock.
    timeStamp: planInstant(planDate, '00:06'),
  };
}

/** Tells the tasks of one day apart. The name and the start stand in for a missing id. */
export const taskKey = ({ id, taskName, startTime }: PlanTask): string =>
  text(id) || `${startTime} ${taskName}`;

/**
 * Adds the minutes of focus sessions to a task, as far as it does not have them yet. So a save whose response was lost
 * counts them once, and the sessions of two phones add up.
 */
export function withFocus(task: PlanTask, sessions: FocusMinutes): PlanTask {
  const focus = { ...task.focus, ...sessions };
  const added = sum(Object.values(focus)) - sum(Object.values(task.focus ?? {}));
  return added > 0 ? { ...task, focus, timecost: number(task.timecost) + added } : task;
}

export const numbered = (tasks: PlanTask[]): PlanTask[] => tasks.map((task, indexs) => ({ ...task, indexs }));
