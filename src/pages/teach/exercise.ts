// The exercise of a lesson: how the classroom opens it, and the record that the service keeps of it.
import { isRecord, list, listOf, number, record, shape, text, type Json } from '@/api/read';
import {
  lessonAddress,
  readPosition,
  type CourseSection,
  type LessonPosition,
} from '@/features/lessons/catalogue';
import { pageUrl } from '@/utils/pageUrl';
import type { Course } from './course';

export const readExerciseRecord = shape({
  /** 1: handed in; 0: a draft. */
  isCorrect: number,
  /** A draft has entries only for the answered questions. */
  userAns: listOf(record),
  answerResult: record,
  /** Changes with every save, from any phone. */
  version: text,
});

/** The entries ({ queId, queType }) that name a lesson's questions. */
export const queListOf = (exerciseList: Json | undefined): Json[] =>
  list(exerciseList?.queList).filter(isRecord);

export const readExerciseParam = shape({
  exerciseList: record,
  exerciseRecord: readExerciseRecord,
  address: (_, whole) => lessonAddress(number(whole.courseId), readPosition(whole)),
});
export type ExerciseParam = ReturnType<typeof readExerciseParam>;

/** Identifies the exercise's draft among the student's drafts on the phone. */
export const exercisePlace = ({ address }: ExerciseParam): string[] =>
  ['lesson', address.courseId, address.oneMulu, address.twoMulu, address.threeMulu].map(String);

function pageFor({ courseType }: Course): PageRoute {
  if (['复试', '面试'].includes(courseType)) return '/pages/teach/answerQueFs/answerQueFs';
  if (['初级会计', '中级会计'].includes(courseType)) return '/pages/teach/answerQueKz/answerQueKz';
  return '/pages/teach/answerQue/answerQue';
}

export const exerciseUrl = (
  course: Course,
  { exerciseList, exerciseRecord }: CourseSection,
  position: LessonPosition,
  userOpenid: string,
): PageUrl =>
  pageUrl(pageFor(course), {
    param: {
      exerciseList: { ...exerciseList, userOpenid },
      exerciseRecord: exerciseRecord ?? null,
      ...lessonAddress(course.id, position),
    },
  });
