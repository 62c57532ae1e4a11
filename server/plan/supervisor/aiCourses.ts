// The courses that the study supervisor can plan with, and their recorded lessons.
import { DateAddDay, formatTime2 } from '@/utils/dateUtils';
import { refuse } from '../../call';
import { logicBank, mathBank, type Bank } from '../../exam/banks/banks';
import { allCourses } from '../../catalogue/courses/courses';
import { lessonPoints } from '../../catalogue/supervisor/lessonPoints';
import { outlines } from '../../catalogue/courses/outlines';
import type { Binding } from './members';
import type { Task } from './plans';
import { daysApart } from './stages';

export interface AiLesson {
  /** The lesson's place in its course, counted from 1. */
  number: number;
  name: string;
  chapter: string;
  examPoints: string[];
}

export interface AiCourse {
  id: number;
  name: string;
  /** "数学" or "逻辑". */
  subject: string;
  lessons: AiLesson[];
}

function recordedLessons(courseId: number): AiLesson[] {
  const named = (outlines[courseId] ?? []).flatMap(([chapter, , content]) =>
    (typeof content === 'string' ? [content] : Object.values(content))
      .flatMap((names) => names.split('|'))
      .map((name) => ({ name, chapter, examPoints: lessonPoints[courseId]?.[name] ?? [] })),
  );
  return named.map((lesson, index) => ({ ...lesson, number: index + 1 }));
}

export const aiCourses: AiCourse[] = allCourses
  .filter(({ id }) => id in lessonPoints)
  .map(({ id, name, courseType }) => ({ id, name, subject: courseType, lessons: recordedLessons(id) }));

export const aiCourseById = (courseId: number): AiCourse | undefined =>
  aiCourses.find(({ id }) => id === courseId);

/** The lesson of the day for which a task was planned. */
export const lessonOf = ({ courseId = 0, lesson = 0 }: Pick<Task, 'courseId' | 'lesson'>) =>
  aiCourseById(courseId)?.lessons[lesson - 1];

/** A course's live class takes one lesson a day, and is at the same lesson for all members. */
export const liveLessonOn = ({ lessons }: AiCourse, date: Date): AiLesson | undefined =>
  lessons[daysApart('2000-01-01', formatTime2(date)) % lessons.length];

/** The lessons that a member has not finished. When she has finished all, the course begins again. */
export const openLessons = (
  { lessons }: AiCourse,
  { lastTaskTag, finishedAhead = [] }: Binding,
): AiLesson[] =>
  lessons.slice(lastTaskTag % lessons.length).filter(({ number }) => !finishedAhead.includes(number));

/** The lessons in the order in which a member takes them at her own pace. After the last one, the course begins again. */
export const nextLessons = (course: AiCourse, bound: Binding): AiLesson[] => [
  ...openLessons(course, bound),
  ...course.lessons.slice(0, bound.lastTaskTag % course.lessons.length),
];

/** The day's live lesson, for a member who follows the class and has not finished that lesson before. */
export const liveLessonFor = (course: AiCourse, bound: Binding, date: Date): AiLesson | undefined =>
  bound.mode === 1
    ? openLessons(course, bound).find((lesson) => lesson === liveLessonOn(course, date))
    : undefined;

/** The class holds the lessons of these days soon, so a member who follows it gets no recording before. */
const comingDays = [0, 1, 2, 3];

/**
 * The recordings that a member can take on a day, the most important one first. One who follows the live class has to
 * catch up on `missed`, the lessons of earlier plans that she has not finished. At her own pace these are the next ones.
 */
export function recordingsFor(
  course: AiCourse,
  bound: Binding,
  date: Date,
  missed: AiLesson[],
): { lessons: AiLesson[]; toCatchUp: AiLesson[] } {
  if (bound.mode !== 1) return { lessons: nextLessons(course, bound), toCatchUp: [] };
  const coming = comingDays.map((days) => liveLessonOn(course, DateAddDay(date, days)));
  const held = openLessons(course, bound).filter((lesson) => !coming.includes(lesson));
  const toCatchUp = held.filter((lesson) => missed.includes(lesson));
  return { lessons: [...new Set([...toCatchUp, ...held])], toCatchUp };
}

export const supervisedBanks = [mathBank, logicBank];

export const supervisedBank = (subject: string): Bank =>
  supervisedBanks.find(({ name }) => name === subject) ?? refuse('没有这个科目', 404);
