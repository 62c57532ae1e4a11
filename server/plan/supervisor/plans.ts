// The stored day plans of the members, and how their tasks are finished. A period's figures are summed from its tasks.
import { isQuestionType, type LearningData, type TaskType } from '@/features/supervisor/dayTask';
import { toTenths } from '@/questions/bank/figures';
import { formatTime2 } from '@/utils/dateUtils';
import { sum } from '@/utils/lists';
import { refuse, type Call } from '../../call';
import { cappedSeconds } from '../../limits';
import { kind, type Stored } from '../../records';
import { samplePlans } from '../../samples/supervisor/supervisorPlans';
import { secondsPassedOf } from '../../time';
import { aiCourseById, nextLessons } from './aiCourses';
import { activeMember, members } from './members';
import { addDays, daysApart } from './stages';

interface TaskResult {
  /** In minutes. */
  useTime: number;
  queNum?: number;
  rightNum?: number;
  /** The id of the practice, or of the exam's record. */
  doqueRecordId?: number;
}

export interface Task {
  sort: number;
  taskType: TaskType;
  subject: string;
  taskName: string;
  durationMin: number;
  courseId?: number;
  /** The number of the day's lesson in that course. */
  lesson?: number;
  /** The lesson is played as a live class, and not as its recorded video. */
  followsLive?: boolean;
  /** When the member first opened the lesson, in ms. */
  openedAt?: number;
  /** The lesson was planned in an earlier stage, and has been open since. */
  isOverdue?: boolean;
  queIds: number[];
  /** The phone has received the questions, so they must stay the same until they are answered. */
  isOpened?: boolean;
  paperId?: number;
  /** A task with a result is finished. `day` is the day on which that happened, which may be after the plan's day. */
  result?: TaskResult & { day: string };
}

export interface DayPlan extends Stored {
  userOpenid: string;
  /** A text such as "2026-03-09". */
  day: string;
  stage: string;
  /** The plans of a new stage name the stage that has ended, until the member has fetched its summary. */
  finishedStage?: string;
  taskReview: string;
  tasks: Task[];
}

export const dayPlans = kind<DayPlan>(
  'aiDayPlan',
  (now, store) => samplePlans(now, store, store.of(members).where()),
  [['userOpenid', 'day']],
);

/** The calling member's plans from one day to another, both included, with the oldest first. */
export function plansOf(call: Call, from: string, to: string): DayPlan[] {
  const { userOpenid } = activeMember(call);
  const days = Array.from({ length: Math.max(0, daysApart(from, to) + 1) }, (_, place) =>
    addDays(from, place),
  );
  return days.flatMap((day) => call.records(dayPlans).find({ userOpenid, day }) ?? []);
}

/** Finds a task of the calling member. A task that has none of the given `types` is refused. */
export function taskOf(call: Call, planId: number, sort: number, types: readonly TaskType[]): Task {
  const task = ownPlan(call, planId).tasks.find((one) => one.sort === sort);
  return task && types.includes(task.taskType) ? task : refuse('任务不存在', 404);
}

function ownPlan(call: Call, planId: number): DayPlan {
  const { userOpenid } = activeMember(call);
  const plan = call.records(dayPlans).get(planId) ?? refuse('任务不存在', 404);
  return plan.userOpenid === userOpenid ? plan : refuse('没有权限', 403);
}

/** The tag that the app passes back when it has no other way to name a task. */
export const taskTagOf = (planId: number, sort: number): string => `${planId}-${sort}`;

export function readTaskTag(taskTag: string): [planId: number, sort: number] {
  const [planId = 0, sort = 0] = /^\d+-\d+$/.test(taskTag) ? taskTag.split('-').map(Number) : [];
  return [planId, sort];
}

/** Remembers that the member has opened a task of hers. */
export function markOpened(
  call: Call,
  planId: number,
  sort: number,
  opened: Pick<Task, 'isOpened' | 'openedAt'>,
): void {
  const { tasks } = ownPlan(call, planId);
  const marked = tasks.map((task) => (task.sort === sort ? { ...opened, ...task } : task));
  call.records(dayPlans).change(planId, { tasks: marked });
}

/**
 * The minutes that a phone reports for a task of today, as far as they can have passed: all tasks that were finished today
 * together have taken no longer than the day has lasted.
 */
export function possibleMinutes(call: Call, reportedSeconds: number): number {
  const today = formatTime2(call.now);
  const finished = call
    .records(dayPlans)
    .where({ userOpenid: call.owner() })
    .flatMap(({ tasks }) => tasks.flatMap(({ result }) => (result?.day === today ? result.useTime : [])));
  const left = secondsPassedOf(today, call.now) - 60 * sum(finished);
  return Math.round(cappedSeconds(cappedSeconds(reportedSeconds), left) / 60);
}

/**
 * The seconds that a phone reports for a practice, as far as they can have passed: all practices of a plan together have taken
 * no longer than its day has lasted. One that went on after midnight belongs to the plan of the day before.
 */
export function possibleSeconds(call: Call, planId: number, reported: number): number {
  const { day, tasks } = ownPlan(call, planId);
  const practised = tasks.map(({ taskType, result }) => (isQuestionType(taskType) && result?.useTime) || 0);
  return cappedSeconds(reported, secondsPassedOf(day, call.now) - 60 * sum(practised));
}

/**
 * Finishes a task of the calling member on the day on which she worked on it, by default today. A task that is finished
 * already keeps its first result.
 */
export function finishTask(
  call: Call,
  planId: number,
  sort: number,
  result: TaskResult,
  day = formatTime2(call.now),
): void {
  const { tasks } = ownPlan(call, planId);
  const task = tasks.find((one) => one.sort === sort) ?? refuse('任务不存在', 404);
  if (task.result) return;
  task.result = { ...result, day };
  call.records(dayPlans).change(planId, { tasks });
  if (task.taskType === 'live') advanceCourse(call, task);
}

/** A lesson before the next one changes nothing, so that catching up on an old plan does not set the course back. */
export function advanceCourse(
  call: Call,
  { courseId = 0, lesson = 0 }: Pick<Task, 'courseId' | 'lesson'>,
): void {
  const { id, subjectDaos } = activeMember(call);
  const course = aiCourseById(courseId);
  const bound = subjectDaos.find((one) => one.courseId === courseId);
  const next = course && bound && nextLessons(course, bound)[0];
  if (!next || lesson < next.number) return;
  const finished = [...(bound.finishedAhead ?? []), lesson];
  bound.lastTaskTag = next.number - 1;
  while (finished.includes(bound.lastTaskTag + 1)) bound.lastTaskTag += 1;
  bound.finishedAhead = finished.filter((number) => number > bound.lastTaskTag);
  call.records(members).change(id, { subjectDaos });
}

interface Figures extends Omit<LearningData, 'correctRate'> {
  /** It is undefined as long as no question has been answered. */
  correctRate: number | undefined;
  /** How many tasks there are to finish. */
  taskCount: number;
}

/** Sums the results of the tasks of a period. */
export function figuresOf(tasks: Task[]): Figures {
  const results = tasks.flatMap(({ result }) => result ?? []);
  // A lesson that stood in several plans and was watched once is finished in all of them, but is one task of the period.
  const watched = tasks.flatMap(({ taskType, courseId, lesson, result }) =>
    taskType === 'live' && result ? `${courseId} ${lesson} ${result.day}` : [],
  );
  const repeated = watched.length - new Set(watched).size;
  const practiceCount = sum(results.map(({ queNum = 0 }) => queNum));
  const rightCount = sum(results.map(({ rightNum = 0 }) => rightNum));
  return {
    actualDurationMin: Math.round(sum(results.map(({ useTime }) => useTime))),
    correctRate: practiceCount > 0 ? toTenths((100 * rightCount) / practiceCount) : undefined,
    practiceCount,
    completedTaskCount: results.length - repeated,
    taskCount: tasks.length - repeated,
  };
}
