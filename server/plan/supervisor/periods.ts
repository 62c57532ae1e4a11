// Spans of days, and the tasks that were planned or finished in them. Days are texts such as "2026-03-09".
import { FirstDayInThisWeek, formatTime2 } from '@/utils/dateUtils';
import type { Call } from '../../call';
import { lessonOf, type AiLesson } from './aiCourses';
import { activeMember } from './members';
import { dayPlans, plansOf, type Task } from './plans';
import { addDays } from './stages';

/** Both days belong to the period. */
export interface Period {
  from: string;
  to: string;
}

export function weekOf(date: Date | string): Period {
  const from = formatTime2(FirstDayInThisWeek(date));
  return { from, to: addDays(from, 6) };
}

/** The tasks in the calling member's plans of the period, whenever they were finished. */
export const tasksIn = (call: Call, { from, to }: Period): Task[] =>
  plansOf(call, from, to).flatMap(({ tasks }) => tasks);

export const ofSubject = (tasks: Task[], subject: string): Task[] =>
  tasks.filter((task) => task.subject === subject);

/** The tasks that a member finished in the month of `day`, whenever they were planned. */
export const finishedInMonth = (call: Call, userOpenid: string, day: string): Task[] =>
  call
    .records(dayPlans)
    .where({ userOpenid })
    .flatMap(({ tasks }) => tasks.filter(({ result }) => result?.day.startsWith(day.slice(0, 7))));

/** A lesson that was planned on several days is listed once. */
export const lessonsIn = (tasks: Task[]): AiLesson[] => [
  ...new Set(tasks.flatMap((task) => (task.taskType === 'live' ? (lessonOf(task) ?? []) : []))),
];

export const finishedLessonsIn = (tasks: Task[]): AiLesson[] =>
  lessonsIn(tasks.filter(({ result }) => result));

type IsWanted = (stage: string) => boolean;

/**
 * Returns a function for the lessons of the calling member's courses that were planned in the wanted stages, by default in
 * all, and that she has not finished since. A course that has begun again plans them a second time. All of her plans are
 * read for this, but only once.
 */
export function openLessonsFinder(call: Call): (isWanted?: IsWanted) => AiLesson[] {
  const { userOpenid, subjectDaos } = activeMember(call);
  const plans = call.records(dayPlans).where({ userOpenid }).reverse();
  const finished = plans
    .flatMap(({ tasks }) => tasks)
    .flatMap((task) => (task.taskType === 'live' && task.result ? { ...task, ...task.result } : []));
  const lastDays = new Map(
    finished.sort((one, other) => one.day.localeCompare(other.day)).map((task) => [lessonOf(task), task.day]),
  );
  const isOpen = (task: Task, planned: string) =>
    subjectDaos.some(({ courseId }) => courseId === task.courseId) &&
    (lastDays.get(lessonOf(task)) ?? '') < planned;
  return (isWanted = () => true) =>
    lessonsIn(
      plans
        .filter(({ stage }) => isWanted(stage))
        .flatMap(({ day, tasks }) => tasks.filter((task) => isOpen(task, day))),
    );
}

export const openLessonsOf = (call: Call, isWanted?: IsWanted): AiLesson[] =>
  openLessonsFinder(call)(isWanted);
