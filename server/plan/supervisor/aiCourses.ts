// The courses that the study supervisor can plan with, and their recorded lessons.
import type { SubjectCourse } from '@/features/supervisor/member';
import { formatTime2 } from '@/utils/dateUtils';
import { refuse } from '../../call';
import { logicBank, mathBank, type Bank } from '../../exam/banks/banks';
import { courses } from '../../samples/courses/courses';
import { lessonPoints } from '../../samples/supervisor/lessonPoints';
import { outlines } from '../../samples/courses/outlines';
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

/** After the last lesson, the course begins again. */
export const lessonAfter = ({ lessons }: AiCourse, finished: number): AiLesson | undefined =>
  lessons[finished % lessons.length];

/** A course's live class takes one lesson a day, and is at the same lesson for all members. */
export const liveLessonOn = (course: AiCourse, date: Date, ahead = 0): AiLesson | undefined =>
  lessonAfter(course, daysApart('2000-01-01', formatTime2(date)) + ahead);

/** The lesson that a member should study on that date, or the one that comes `ahead` lessons later. */
export const dueLesson = (course: AiCourse, { mode, lastTaskTag }: SubjectCourse, date: Date, ahead = 0) =>
  mode === 1 ? liveLessonOn(course, date, ahead) : lessonAfter(course, lastTaskTag + ahead);

export const supervisedBanks = [mathBank, logicBank];

export const supervisedBank = (subject: string): Bank =>
  supervisedBanks.find(({ name }) => name === subject) ?? refuse('没有这个科目', 404);
