// The courses that the study supervisor can plan with, and their recorded lessons.
import { formatTime2 } from '@/utils/dateUtils';
import { refuse } from '../../call';
import { logicBank, mathBank, type Bank } from '../../exam/banks/banks';
import { courses } from '../../catalogue/courses/courses';
import { lessonPoints } from '../../catalogue/supervisor/lessonPoints';
import { outlines } from '../../catalogue/courses/outlines';
import type { Binding } from './members';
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

export const aiCourses: AiCourse[] = courses
  .filter(({ id }) => id in lessonPoints)
  .map(({ id, name, courseType }) => ({ id, name, subject: courseType, lessons: recordedLessons(id) }));

export const aiCourseById = (courseId: number): AiCourse | undefined =>
  aiCourses.find(({ id }) => id === courseId);

/** A course's live class takes one lesson a day, and is at the same lesson for all members. */
export const liveLessonOn = ({ lessons }: AiCourse, date: Date): AiLesson | undefined =>
  lessons[daysApart('2000-01-01', formatTime2(date)) % lessons.length];

/** The lessons in the order in which a member takes them at her own pace. After the last one, the course begins again. */
export const nextLessons = (
  { lessons }: AiCourse,
  { lastTaskTag, finishedAhead = [] }: Binding,
): AiLesson[] =>
  [...lessons.slice(lastTaskTag), ...lessons.slice(0, lastTaskTag)].filter(
    ({ number }) => !finishedAhead.includes(number),
  );

export const supervisedBanks = [mathBank, logicBank];

export const supervisedBank = (subject: string): Bank =>
  supervisedBanks.find(({ name }) => name === subject) ?? refuse('没有这个科目', 404);
