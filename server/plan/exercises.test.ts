/*
 * Sends hand-ins and drafts to a fresh service and checks which are stored, which are refused and
 * which earlier record survives. Requests go through `save`, and `kept` then reads the store
 * directly. The sample data already holds a draft for `lesson`, which the first accepted save
 * removes, so the expected lists rest on it. The last test makes no request and compares the
 * sample exercises with the catalogue.
 */
import { beforeEach, expect, it } from 'vitest';
import { askingAs, type Ask } from '../asking';
import { lessonsOf } from '../catalogue/courses/catalogues';
import { courses } from '../catalogue/courses/courses';
import { examPoints, exerciseOf } from '../catalogue/courses/exercises';
import { createService, type Service } from '../service';
import { lessonExercises } from './exercises';

const now = new Date('2026-03-09T13:00+08:00');
const lesson = { userOpenid: 'qrv100001', courseId: 201, oneMulu: 0, twoMulu: 0, threeMulu: 0 };
/**
 * Gives every question the same letter, so A and B cover the same questions, while `slice(1)`
 * leaves one out.
 */
const answers = (userAnswer: string) =>
  exerciseOf(201, '整除与余数').map(({ id }) => ({ queId: id, userAnswer }));
let service: Service;
let student: Ask;

beforeEach(() => {
  service = createService({ now: () => now });
  student = askingAs(service, '13800000001');
});

/**
 * `other` comes last, so it can replace parts of `lesson`. The time counts as 60 * 2 + 0 = 120
 * seconds.
 */
const save = (isCorrect: number, userAns: object[], other = {}) =>
  student('POST /plan/api/teach/userLookCourseDetail/addExercise', {
    ...lesson,
    exerciseRecord: { isCorrect, userAns, answerResult: { useTime: '02分00秒' } },
    ...other,
  });

const kept = () => service.store.of(lessonExercises).where(lesson);

it('keeps the first hand-in over a late draft and over other answers, and tells their phone so', async () => {
  await save(1, answers('A'));
  const handedIn = { exerciseRecord: { isCorrect: 1, userAns: answers('A') } };
  for (const isCorrect of [0, 1])
    expect(await save(isCorrect, answers('B'))).toMatchObject({ code: 409, data: { stored: handedIn } });
  expect(kept()).toMatchObject([handedIn]);
});

it('lets only a hand-in follow one of other questions', async () => {
  const earlier = { ...lesson, isCorrect: 1, exerciseRecord: { userAns: answers('A').slice(1) } };
  service.store.of(lessonExercises).add(earlier);
  await save(0, answers('B'));
  // The newest record comes first, so `earlier` stands before the sample draft, which is still
  // stored.
  expect(kept()[0]).toMatchObject(earlier);
  await save(1, answers('B'));
  // The hand-in removes the draft but keeps the earlier hand-in behind it.
  expect(kept()).toMatchObject([{ exerciseRecord: { userAns: answers('B') } }, earlier]);
});

it.each([
  ['for other questions', answers('A').slice(1), {}, 409],
  ['in another name', answers('A'), { userOpenid: 'qrv100002' }, 403],
  ['in a course that is not the student’s', answers('A'), { courseId: 204 }, 403],
  ['for a lesson without an exercise', answers('A'), { threeMulu: 1 }, 404],
])('refuses a hand-in %s', async (_, userAns, other, code) => {
  expect(await save(1, userAns, other)).toMatchObject({ code });
});

it('has a lesson, and questions of its kind of exam, for every sample exercise', () => {
  for (const course of courses) {
    const names = lessonsOf(course, now).map(({ lesson }) => lesson.name);
    for (const name of Object.keys(examPoints[course.id] ?? {})) {
      const isFirstExam = exerciseOf(course.id, name).map(({ subject }) =>
        /^(数学|逻辑|写作)$/.test(subject),
      );
      expect(names).toContain(name);
      // The set merges equal results, so an exercise of mixed kinds gives two values and an empty
      // one gives none. Both fail.
      expect([...new Set(isFirstExam)], name).toEqual([course.id < 300]);
    }
  }
});
