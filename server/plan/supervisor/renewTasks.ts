// Keeps the open tasks of a stored plan from asking for what the member has done elsewhere since, such as in yesterday's
// plan. They get what comes next, and a practice for which nothing is left is dropped.
import { isQuestionType, type TaskType } from '@/features/supervisor/dayTask';
import { formatTime2 } from '@/utils/dateUtils';
import type { Bank } from '../../exam/banks/banks';
import {
  aiCourseById,
  openLessons,
  recordingsFor,
  supervisedBank,
  type AiCourse,
  type AiLesson,
} from './aiCourses';
import { lessonTask, practiceTask, type SubjectWork } from './courseTasks';
import type { Binding, Member } from './members';
import type { Task } from './plans';

/** What the member has done since the plan was made. */
export interface LaterWork {
  /** The ids of the questions that she has answered. */
  answered: Set<number>;
  workIn: (bank: Bank) => SubjectWork;
  /** The lessons that were planned for her and that she has not finished. */
  missed: AiLesson[];
}

/** The tasks that are about one lesson, and have no sense without it. */
const ofLesson: TaskType[] = ['live', 'practice_match'];

/**
 * What the open lesson tasks turn into when lessons that they name have been finished since, by the number of the lesson
 * that they name now. The lessons that are still open move up, and the next ones follow, as far as there are any.
 */
function lessonsToMove(
  tasks: Task[],
  course: AiCourse,
  bound: Binding,
  date: Date,
  missed: AiLesson[],
): Map<number | undefined, AiLesson | undefined> {
  const named = tasks
    .filter(({ taskType, courseId, result }) => taskType === 'live' && courseId === course.id && !result)
    .map(({ lesson }) => lesson);
  const open = openLessons(course, bound);
  const still = named.flatMap((number) => open.find((lesson) => lesson.number === number) ?? []);
  const now = [...new Set([...still, ...recordingsFor(course, bound, date, missed).lessons])];
  return new Map(
    named.flatMap((number, place) => (now[place]?.number === number ? [] : [[number, now[place]]])),
  );
}

function renewCourse(
  member: Member,
  tasks: Task[],
  date: Date,
  bound: Binding,
  { answered, workIn, missed }: LaterWork,
): Task[] {
  const course = aiCourseById(bound.courseId);
  if (!course) return tasks;
  const moved = lessonsToMove(tasks, course, bound, date, missed);
  const isOvertaken = ({ courseId, taskType, lesson, queIds, result, isOpened }: Task) =>
    courseId === course.id &&
    !result &&
    !isOpened &&
    ((ofLesson.includes(taskType) && moved.has(lesson)) ||
      (taskType !== 'practice_special' && queIds.some((id) => answered.has(id))));
  if (!tasks.some(isOvertaken)) return tasks;

  const day = { ...workIn(supervisedBank(course.subject)), member, course, today: formatTime2(date) };
  const renewed: Task[] = [];
  for (const [index, task] of tasks.entries()) {
    const { taskType } = task;
    const lesson = moved.get(task.lesson) ?? course.lessons[(task.lesson ?? 0) - 1];
    if (!lesson || !isOvertaken(task)) renewed.push(task);
    else if (ofLesson.includes(taskType) && moved.has(task.lesson) && !moved.get(task.lesson)) continue;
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
