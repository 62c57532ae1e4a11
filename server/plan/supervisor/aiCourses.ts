// The courses that the study supervisor can plan with, and their recorded lessons.
import { refuse } from '../../call';
import { logicBank, mathBank, type Bank } from '../../exam/banks/banks';
import { courses } from '../../samples/courses';
import { lessonPoints } from '../../samples/lessonPoints';
import { outlines } from '../../samples/outlines';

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

export const supervisedBanks = [mathBank, logicBank];

export const supervisedBank = (subject: string): Bank =>
  supervisedBanks.find(({ name }) => name === subject) ?? refuse('没有这个科目', 404);
