// Keeps the open tasks of a stored plan from asking for what the member has done elsewhere since, such as in yesterday's
// plan. They get what comes next, and a practice for which nothing is left is dropped.
import { isQuestionType } from '@/features/supervisor/dayTask';
import { formatTime2 } from '@/utils/dateUtils';
import type { Bank } from '../../exam/banks/banks';
import { aiCourseById, nextLessons, supervisedBank, type AiCourse, type AiLesson } from './aiCourses';
import { lessonTask, practiceTask, type SubjectWork } from './courseTasks';
import type { Binding, Member } from './members';
import type { Task } from './plans';

/** What the member has done since the plan was made. */
export interface LaterWork {
  /** The ids of the questions that she has answered. */
  answered: Set<number>;
  workIn: (bank: Bank) => SubjectWork;
}

/** The next lessons for the open lesson tasks that have fallen behind, by the number of the lesson that they name. */
function lessonsToMove(tasks: Task[], course: AiCourse, bound: Binding): Map<number | undefined, AiLesson> {
  const lessons = tasks.filter(({ taskType, courseId }) => taskType === 'live' && courseId === course.id);
  const live = lessons.filter(({ followsLive }) => followsLive).map(({ lesson }) => lesson);
  const next = nextLessons(course, bound).filter(({ number }) => !live.includes(number));
  const open = lessons.filter(({ followsLive, result }) => !followsLive && !result);
  return new Map(
    open.flatMap(({ lesson }, place) =>
      next.slice(place, place + 1).flatMap((now) => (now.number === lesson ? [] : [[lesson, now]])),
    ),
  );
}

function renewCourse(
  member: Member,
  tasks: Task[],
  date: Date,
  bound: Binding,
  { answered, workIn }: LaterWork,
): Task[] {
  const course = aiCourseById(bound.courseId);
  if (!course) return tasks;
  const moved = lessonsToMove(tasks, course, bound);
  const isOvertaken = ({ courseId, taskType, lesson, queIds, result, isOpened }: Task) =>
    courseId === course.id &&
    !result &&
    !isOpened &&
    ((['live', 'practice_match'].includes(taskType) && moved.has(lesson)) ||
      (taskType !== 'practice_special' && queIds.some((id) => answered.has(id))));
  if (!tasks.some(isOvertaken)) return tasks;

  const day = { ...workIn(supervisedBank(course.subject)), member, course, today: formatTime2(date) };
  const renewed: Task[] = [];
  for (const [index, task] of tasks.entries()) {
    const { taskType } = task;
    const lesson = moved.get(task.lesson) ?? course.lessons[(task.lesson ?? 0) - 1];
    if (!lesson || !isOvertaken(task)) renewed.push(task);
    else if (!isQuestionType(taskType)) renewed.push({ ...task, ...lessonTask(course, lesson) });
    else {
      const next = practiceTask(day, taskType, lesson, [...renewed, ...tasks.slice(index + 1)]);
      if (next) renewed.push({ ...task, ...next });
    }
  }
  return renewed;
}

export const renewTasks = (member: Member, tasks: Task[], date: Date, later: LaterWork): Task[] =>
  member.subjectDaos.reduce((all, bound) => renewCourse(member, all, date, bound, later), tasks);
