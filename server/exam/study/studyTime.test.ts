/*
 * Tests how study time is put on days when it reaches the server by several ways: lesson reports,
 * exercises, practices and exams. A report gives a length and an end, which together make a
 * period; periods that overlap must count once, and those that cross midnight are divided. The
 * clock is fixed for each test, because a device may report late or name a time still to come. The
 * sample student already has study time, so those tests compare before and after, while the
 * beginner's figures can be checked directly.
 */
import { list, record } from '@/api/read';
import { readDate } from '@/utils/dateUtils';
import { beforeEach, expect, it } from 'vitest';
import { askingAs, type Ask } from '../../asking';
import { exerciseOf } from '../../catalogue/courses/exercises';
import { createService } from '../../service';
import { logicBank } from '../banks/banks';

/**
 * Read by the service through a function, so a test can set another time after the service was
 * created.
 */
let now: Date;
let student: Ask;
let beginner: Ask;

beforeEach(() => {
  now = readDate('2026-03-09 13:00');
  const service = createService({ now: () => now });
  student = askingAs(service, '13800000001');
  beginner = askingAs(service, '13800000005');
});

/** Reports minutes in lessons that ended at the given time. */
const report = (learnTime: number, endedAt: string) =>
  student('POST /exam/api/exam/studyRecord/add', {
    queNum: 0,
    learnTime,
    endedAt: readDate(endedAt).getTime(),
  });

/** The samples have practised on these days too. */
async function minutesOn(studyDate: string): Promise<unknown> {
  const { data } = await student('GET /exam/api/exam/studyRecord/getByStudyDate', { studyDate });
  // The reply is null for a day without study, which counts as 0 minutes here.
  return (data as { learnTime: number } | null)?.learnTime ?? 0;
}

/** Both take ten minutes. */
const exercise = () =>
  student('POST /plan/api/teach/userLookCourseDetail/addExercise', {
    ...{ courseId: 201, oneMulu: 0, twoMulu: 0, threeMulu: 0 },
    exerciseRecord: {
      isCorrect: 1,
      userAns: exerciseOf(201, '整除与余数').map(({ id }) => ({ queId: id, userAnswer: 'A' })),
      answerResult: { useTime: '10分00秒' },
    },
  });

/** Hands in a practice. Each of its questions was on screen for ten minutes until one of these times. */
function practice(ask = student, ...times: string[]) {
  // Without times there is still one question, but it has no periods, as from a phone that doesn't
  // report them.
  const questions = logicBank.questions.slice(0, times.length || 1).map(({ id }, place) => {
    const to = readDate(times[place] ?? '').getTime();
    // The period is in milliseconds: an end at 12:30 gives 12:20 to 12:30.
    return { id, periods: times[place] ? [[to - 600_000, to]] : [] };
  });
  // Each answer claims 600 seconds as well, the same length as its period. The two describe the
  // same ten minutes and must not be added together.
  return ask('POST /exam/api/exam/practice/submit', {
    sessionId: 'practice',
    answers: questions.map(({ id }) => ({ queId: id, userAnswer: 'A', answerTime: 600 })),
    studied: Object.fromEntries(questions.map(({ id, periods }) => [id, periods])),
  });
}

// In the first two cases lessons cover 12:35 to 12:55 and 12:55 to 13:00, and the ten minutes
// before the hand-in at 13:00 lie within them: 25 in all. In the third the practice ran from 12:20
// to 12:30, outside the lessons, so its 10 minutes are added to 20. The last report there repeats
// time already counted.
it.each([
  ['an exercise once, if the classroom was open', exercise, '2026-03-09 13:00', 25],
  ['any practice once, if the classroom was open', practice, '2026-03-09 13:00', 25],
  [
    'a practice that was put aside for a lesson',
    () => practice(student, '2026-03-09 12:30'),
    '2026-03-09 12:55',
    30,
  ],
])('counts the time of %s', async (_, handIn, endedAt, added) => {
  // The sample student has studied on this day before, so only the difference can be checked.
  const before = Number(await minutesOn('2026-03-09'));
  await report(20, '2026-03-09 12:55');
  expect(await handIn()).toMatchObject({ code: 200 });
  await report(5, endedAt);
  expect(await minutesOn('2026-03-09')).toBe(before + added);
});

// In the first case the periods are 23:30 to 23:40, 23:40 to 23:50 and 23:52 to 00:02. That gives
// 10 + 10 + 8 minutes on the first day and 2 on the second, while the last question counts on the
// day it ended. A phone without periods puts everything on the day of the hand-in. With a fast
// clock, a period ending at 08:18 still counts in full although it is only 08:10.
it.each([
  ['across midnight', ['2026-03-10 23:40', '2026-03-10 23:50', '2026-03-11 00:02'], [28, 2], [2, 1]],
  [
    'without a network, and the rest next morning',
    ['2026-03-10 21:00', '2026-03-11 08:00'],
    [10, 10],
    [1, 1],
  ],
  ['by a phone that does not say when', [], [0, 10], [0, 1]],
  ['by a phone whose clock is fast', ['2026-03-11 08:08', '2026-03-11 08:18'], [0, 20], [0, 2]],
])('counts a practice that was answered %s on the days of its answers', async (_, at, minutes, questions) => {
  // Only the case across midnight has three times. It is handed in soon after its last answer, the
  // others in the morning.
  now = readDate(at.length === 3 ? '2026-03-11 00:05' : '2026-03-11 08:10');
  await practice(beginner, ...at);
  for (const [place, studyDate] of ['2026-03-10', '2026-03-11'].entries()) {
    const { data } = await beginner('GET /exam/api/exam/studyRecord/getByStudyDate', { studyDate });
    const studied = { learnTime: minutes[place], queNum: questions[place] };
    // The zeros stand in for a day on which nothing was studied, where the reply has no record.
    expect({ learnTime: 0, queNum: 0, ...record(data) }).toMatchObject(studied);
  }
});

it('counts each visit to a practice that is never handed in, also beyond the length of an exam', async () => {
  // Three visits of three hours, from 8:00, 12:00 and 16:00, with an hour between them.
  const visits = [8, 12, 16].map((hour) => {
    const from = readDate(`2026-03-08 ${hour}:00`).getTime();
    return [from, from + 3 * 3_600_000];
  });
  // Each report repeats the earlier visits and adds one. Adding them up blindly would give 3 + 6 +
  // 9 hours; counted once each they make 9 hours, or 540 minutes.
  for (const count of [1, 2, 3]) {
    const studied = { [logicBank.questions[0]?.id ?? 0]: visits.slice(0, count) };
    await beginner('POST /exam/api/exam/studyRecord/add', { queNum: 0, learnTime: 0, studied });
  }
  const asked = { studyDate: '2026-03-08' };
  expect((await beginner('GET /exam/api/exam/studyRecord/getByStudyDate', asked)).data).toMatchObject({
    learnTime: 540,
  });
});

it('counts the time of an exam on its open questions too', async () => {
  // The hand-in needs the keys of the questions and the version of the paper, so the paper is
  // fetched first.
  const { data } = await beginner('GET /exam/api/exam/paperAnswer/questions', { paperId: 1121 });
  const { paper, questions } = record(data);
  // Three questions have 600 seconds each, but only the first has an answer. The result is 30
  // minutes and one question: open questions add time but no count, and the 3600 seconds elapsed
  // are not used as study time.
  await beginner('POST /exam/api/exam/paperAnswer/submit', {
    ...{ sessionId: 'exam', paperId: 1121, version: record(paper).version, elapsedSeconds: 3600 },
    answers: list(questions)
      .map(record)
      .map(({ key }, place) => ({
        key,
        userAnswer: place === 0 ? 'A' : '',
        answerTime: place < 3 ? 600 : 0,
        images: [],
      })),
  });
  const asked = { studyDate: '2026-03-09' };
  expect((await beginner('GET /exam/api/exam/studyRecord/getByStudyDate', asked)).data).toMatchObject({
    learnTime: 30,
    queNum: 1,
  });
});

// Each report is a length in minutes and its end. For two phones the periods 11:30 to 12:00, 11:30
// to 11:50 and 11:50 to 12:10 together cover 40 minutes, not 70. Fifty minutes up to 00:20 are
// split into 30 and 20. An end at 18:00 lies after the current 13:00, and sending it twice must
// still add only 30 minutes.
it.each([
  ['on the day on which it was studied', [[40, '2026-03-08 20:40']], [40, 0]],
  [
    'once, however often it is sent and however much it has grown',
    [
      [30, '2026-03-09 12:00'],
      [30, '2026-03-09 12:00'],
      [45, '2026-03-09 12:15'],
    ],
    [0, 45],
  ],
  [
    'once for two phones',
    [
      [30, '2026-03-09 12:00'],
      [20, '2026-03-09 11:50'],
      [20, '2026-03-09 12:10'],
    ],
    [0, 40],
  ],
  ['on both days when it passes midnight', [[50, '2026-03-09 00:20']], [30, 20]],
  [
    'for no more hours than anybody studies',
    [
      [1440, '2026-03-08 23:59'],
      [300, '2026-03-08 05:00'],
    ],
    [956, 0],
  ],
  [
    'up to now at most',
    [
      [30, '2026-03-09 18:00'],
      [30, '2026-03-09 18:00'],
    ],
    [0, 30],
  ],
] as [string, [number, string][], number[]][])('counts time in lessons %s', async (_, reports, added) => {
  const days = ['2026-03-08', '2026-03-09'];
  const before = await Promise.all(days.map(minutesOn));
  // Sent one after another, because the growing and repeated reports depend on what was stored
  // before them.
  for (const [minutes, endedAt] of reports) await report(minutes, endedAt);
  const after = await Promise.all(days.map(minutesOn));
  // Both days are compared, so time put on the wrong one fails the test even if the sum is right.
  expect(after).toEqual(before.map((minutes, index) => Number(minutes) + Number(added[index])));
});
