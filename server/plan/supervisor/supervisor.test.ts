/*
 * Runs the supervisor from the outside: the tests sign in with a phone number, send requests to a
 * service created in memory, and read the replies. The shared clock `now` starts each test on a
 * Monday at 13:00, and a test moves it forward to reach later days. The usual path is to get the
 * plan of a day, pick a task by its type, load its questions, hand in answers and read the plan
 * again to see what changed. Only the test of the planned hours calls `composePlan` directly.
 */
import { list, record } from '@/api/read';
import {
  isQuestionType,
  readDayPlanReply,
  type DayTask,
  type DayTaskItem,
} from '@/features/supervisor/dayTask';
import { normalizeQuestions, type BankQuestion } from '@/questions/bank/question';
import { DateAddDay, formatTime1, readDate } from '@/utils/dateUtils';
import { sum } from '@/utils/lists';
import { beforeEach, expect, it } from 'vitest';
import { askingAs, type Ask } from '../../asking';
import type { Handler } from '../../call';
import { studyRecords } from '../../exam/study/studyData';
import { paperOf } from '../../catalogue/exams/papers';
import { placementTest } from '../../catalogue/supervisor/placementTest';
import { createService, type Service } from '../../service';
import { aiCourses, liveLessonOn, supervisedBank } from './aiCourses';
import { composePlan } from './composePlan';
import dailyPlan from './dailyPlan';
import { members } from './members';
import { newMember } from './newMember';
import { finishTask } from './plans';

/**
 * The handlers register their paths without the leading `/plan`, as in
 * `/api/aiSupervisor/dayTask/updateLiveData`, so requests need it in front.
 */
const plan = '/plan/api/aiSupervisor';
const exam = '/exam/api/AiSupervisorQue';
/**
 * The service gets a function that reads this variable, so assigning a new date moves its time
 * without losing its data. It must be assigned anew, as the helpers and the service read whatever
 * it holds at the moment of the call.
 */
let now: Date;
let service: Service;
let student: Ask;
let newcomer: Ask;

beforeEach(() => {
  now = readDate('2026-03-09 13:00');
  service = createService({ now: () => now });
  student = askingAs(service, '13800000001');
  newcomer = askingAs(service, '13800000005');
});

/**
 * The default date is read at each call, so after the clock has moved this asks for the new day.
 */
const generate = (ask: Ask, date = now) =>
  ask(`GET ${plan}/dayTask/generateDayTask`, { planDate: formatTime1(date) });
/**
 * Asking for a plan that exists returns the stored one, so this also serves to read the current
 * state of a day after a hand-in.
 */
const planOf = async (ask: Ask, date = now) => readDayPlanReply((await generate(ask, date)).data).dayTask;
/**
 * Keeps the order of the plan, and several tests rely on it to check what a day begins with.
 */
const typesIn = ({ taskList }: DayTask, subject: string) =>
  taskList.filter((task) => task.subject === subject).map(({ taskType }) => taskType);

/**
 * Takes the first task of the type. A day can hold several lessons, so tests that need them all
 * filter the list themselves. Throwing makes a missing task fail with its name.
 */
function taskIn({ taskList }: DayTask, taskType: string): DayTaskItem {
  const task = taskList.find((one) => one.taskType === taskType);
  if (!task) throw new Error(`The plan has no ${taskType}.`);
  return task;
}

/**
 * A task is addressed by the id of its plan and its `sort` within it. The questions come with
 * their right answers, from which `handIn` builds right and wrong ones.
 */
async function questionsOf(ask: Ask, { id }: DayTask, { sort }: DayTaskItem) {
  const { data } = await ask(`POST ${exam}/getAiSupervisorPracticeQuestions`, { id, sort });
  return normalizeQuestions(list(record(data).questions));
}

/** Answers the first `wrong` questions wrongly, and claims that all answers are right. */
const handIn = (
  ask: Ask,
  { taskTag }: DayTaskItem,
  questions: BankQuestion[],
  { session = 's1', wrong = 1, useTime = 95 } = {},
) =>
  ask(`POST ${exam}/submitAiSupervisorQueAnswers?sessionId=${session}`, {
    taskTag,
    useTime,
    answers: questions.map(({ id, rightAnswer }, index) => ({
      queId: id,
      userAnswer: index >= wrong ? rightAnswer : rightAnswer === 'A' ? 'B' : 'A',
      isCorrect: true,
    })),
  });

it('names only exam points that have questions, in every lesson and in the placement test', () => {
  const named = [
    ...aiCourses.flatMap(({ subject, lessons }) => lessons.map((lesson) => ({ subject, ...lesson }))),
    ...placementTest.mathQue.map(({ examPoints }) => ({ subject: '数学', examPoints: [examPoints] })),
    ...placementTest.logicQue.map(({ examPoints }) => ({ subject: '逻辑', examPoints: [examPoints] })),
  ];
  // A bank question carries one exam point as a string, while a lesson has a list of them, so each
  // point of a lesson is compared on its own.
  const isKnown = (subject: string, point: string) =>
    supervisedBank(subject).questions.some(({ examPoints }) => examPoints === point);
  // Collects the offenders instead of a yes or no, so a failure shows which lesson or test
  // question is wrong. The length check is needed because `every` is true for an empty list.
  expect(
    named.filter(
      ({ subject, examPoints }) => !examPoints.length || !examPoints.every((one) => isKnown(subject, one)),
    ),
  ).toEqual([]);
});

it('serves only active members, and each only their own plan', async () => {
  for (const phone of ['13800000002', '13800000004']) {
    const ask = askingAs(service, phone);
    const replies = await Promise.all([
      generate(ask),
      ask(`GET ${exam}/wrongQuestion/userStat`),
      ask(`POST ${exam}/special/recommendPoints`, { subject: '数学' }),
      ask(`POST ${exam}/submitAiQueAnswers`, { subject: '数学' }),
      ask('POST /system/api/aiSupervisorAgent/learnAssessmentAgent', { templateDao: '{}' }),
    ]);
    // `Promise.all` keeps the order of the requests, so a differing code can be matched to its
    // request.
    expect(replies.map(({ code }) => code)).toEqual([403, 403, 403, 403, 403]);
  }
  const hers = await planOf(student);
  const task = taskIn(hers, 'practice_match');
  // The owner loads the questions and the newcomer hands them in, so the refusal can only come
  // from the hand-in itself.
  expect((await handIn(newcomer, task, await questionsOf(student, hers, task))).code).toBe(403);
  expect((await newcomer(`PUT ${plan}/user/updateById`, { id: 1, nickName: '别人' })).code).toBe(403);
});

it('lets a member write only what onboarding collects', async () => {
  // These fields travel in the same request as two permitted ones, which must still be saved.
  const forged = {
    isVip: 0,
    userOpenid: 'qrv100005',
    currentStage: 'D',
    subjectDaos: [],
    noteOrganizeNum: 9,
  };
  const before = record((await newcomer(`GET ${plan}/user/getOneByUserOpenid`)).data);
  await newcomer(`PUT ${plan}/user/updateById`, {
    id: before.id,
    ...forged,
    nickName: '念安',
    studyIntensity: 2,
  });
  const { data } = await newcomer(`GET ${plan}/user/getOneByUserOpenid`);
  // Compares the whole record, so a forged field that got through would show up here as well as a
  // lost permitted one.
  expect(data).toEqual({ ...before, nickName: '念安', studyIntensity: 2 });
});

it('counts only whole days to the examination in the annual plan, as the stage report does', async () => {
  now = readDate('2026-12-09 13:00');
  const { data } = await askingAs(service, '13800000005')(
    'POST /system/api/aiSupervisorAgent/learnAssessmentAgent',
    { templateDao: { overall_level: '中等潜力型' } },
  );
  // `annualPlanText` rounds down, so any distance from 9 days to just under 10 reads as 9.
  expect(data).toContain('距离初试还有9天');
});

it('makes a plan once, only for today, and begins each day with another kind of practice', async () => {
  // A plan for tomorrow is not made early; the reply has no data.
  expect((await generate(newcomer, DateAddDay(now, 1))).data).toBeNull();
  const monday = await planOf(newcomer);
  expect(typesIn(monday, '数学')).toEqual(['live', 'practice_match', 'practice_personal']);
  // Changing the daily hours after the plan exists must leave today as it is. The new setting
  // takes effect in the plans made afterwards.
  await newcomer(`PUT ${plan}/user/updateById`, { id: 3, studyIntensity: 2 });
  expect(await planOf(newcomer)).toEqual(monday);

  // On Tuesday the errors and the review are due first, but a newcomer has no questions for them.
  now = DateAddDay(now, 1);
  expect(typesIn(await planOf(newcomer), '逻辑')).toEqual([
    'live',
    'practice_match',
    'practice_personal',
    'practice_chapter',
    'practice_special',
  ]);
  // Five days after Tuesday is Sunday, when the weekly review is due.
  now = DateAddDay(now, 5);
  expect(typesIn(await planOf(newcomer), '逻辑')).toContain('weekly_review');
});

/**
 * `lastTaskTag` is the number of the last finished lesson, so 0 means that the course starts at
 * its first one. `mode` 1 makes the course follow the live class.
 */
const math = { subject: '数学', courseId: 201, mode: 0, lastTaskTag: 0 };
const logic = { subject: '逻辑', courseId: 203, mode: 0, lastTaskTag: 0 };

it.each([
  ['one course', [math]],
  ['two courses', [math, logic]],
  ['a live class', [{ ...logic, mode: 1 }]],
])('plans the hours that the settings promise every day, with %s', (_, subjectDaos) => {
  const member = { id: 3, ...newMember('qrv100005', [], now) };
  // An empty history: no earlier answers, no errors to correct, no paper sat and no open lessons.
  // The length of a day then depends only on the settings, the course and the date.
  const work = {
    workIn: () => ({ latest: new Map(), uncorrected: [] }),
    hasSat: () => false,
    openLessons: () => [],
  };
  // Composes the plan without storing it, so each of the 21 days is planned from the same
  // untouched member.
  const hoursOn = (days: number, studyIntensity: number) => {
    const { tasks } = composePlan({ ...member, subjectDaos, studyIntensity }, DateAddDay(now, days), work);
    return sum(tasks.map(({ durationMin }) => durationMin)) / 60;
  };
  // Pairs the least hours of a day with the study intensity that promises them. Intensity 1 must
  // give from 3 to 5 hours, intensity 3 from 7 to 9.
  for (const [least, studyIntensity] of [
    [3, 1],
    [5, 2],
    [7, 3],
  ] as const) {
    // Three weeks have a Saturday with each of the three papers.
    const hours = Array.from({ length: 21 }, (_, days) => hoursOn(days, studyIntensity));
    // The shortest and the longest day are checked rather than the average, so no single day may
    // fall outside the range.
    expect(Math.min(...hours)).toBeGreaterThanOrEqual(least);
    expect(Math.max(...hours)).toBeLessThanOrEqual(least + 2);
  }
});

it('asks for nothing again that was done in yesterday’s plan', async () => {
  const yesterday = now;
  const before = await planOf(newcomer);
  // It is Tuesday from here on. Today's plan is made first, while Monday's is still undone, and
  // Monday's tasks are finished afterwards.
  now = DateAddDay(now, 1);
  const morning = await planOf(newcomer);
  // Loading the questions of a task is what begins it, so this helper also changes state when it
  // is called for the first time.
  const idsOf = async (day: DayTask, type: string) =>
    (await questionsOf(newcomer, day, taskIn(day, type))).map(({ id }) => id);
  // She has begun today's chapter practice, which must stay as it is.
  const begun = await idsOf(morning, 'practice_chapter');

  const lesson = taskIn(before, 'live');
  // The lesson has to be opened before its time is reported, because `countLessonTime` accepts no
  // more than the time since it was opened.
  await newcomer(`GET ${plan}/dayTask/getVideoInfoById`, { taskTag: lesson.taskTag });
  // One minute has to pass for the reported `useTime` of 1 to count in full.
  now = new Date(now.getTime() + 60_000);
  await newcomer(`POST ${plan}/dayTask/updateLiveData`, { id: before.id, sort: lesson.sort, useTime: 1 });
  const done: (string | number)[] = [];
  for (const type of ['practice_match', 'practice_personal']) {
    const task = taskIn(before, type);
    const questions = await questionsOf(newcomer, before, task);
    // Each hand-in gets a session of its own, so neither can pass for a repeat of the other.
    await handIn(newcomer, task, questions, { session: type });
    done.push(...questions.map(({ id }) => id));
  }
  const after = await planOf(newcomer);
  // Monday's lesson, today's lesson before the catching up, and today's lesson after it. Finishing
  // the first moves today on to the second lesson of the course.
  expect([lesson, taskIn(morning, 'live'), taskIn(after, 'live')].map(({ taskName }) => taskName)).toEqual([
    '整除与余数',
    '整除与余数',
    '质数与合数',
  ]);
  expect(after.taskReview).toContain('「质数与合数」');
  // The practice that was not begun is renewed with other questions, while the begun one below
  // keeps the same ones in the same order.
  expect((await idsOf(after, 'practice_match')).filter((id) => done.includes(id))).toEqual([]);
  expect(await idsOf(after, 'practice_chapter')).toEqual(begun);
  expect(taskIn(await planOf(newcomer, yesterday), 'live')).toMatchObject({
    taskName: '整除与余数',
    status: 1,
  });
});

it('enters the next stage after four weeks, and stays in the last one', async () => {
  const stageAfter = async (days: number) => {
    // The clock is shared, so the days add up: the calls fall on days 2, 27, 28 and 328. Day 27 is
    // the last of the first stage and day 28 begins the second.
    now = DateAddDay(now, days);
    return (await generate(askingAs(service, '13800000005'))).data;
  };
  expect(await stageAfter(2)).toMatchObject({ newStage: 'A', stageChanged: false });
  expect(await stageAfter(25)).toMatchObject({ newStage: 'A', stageChanged: false });
  expect(await stageAfter(1)).toMatchObject({
    oldStage: 'A',
    newStage: 'B',
    stageChanged: true,
    hasBacklog: true,
  });
  // Far more than four periods of four weeks have gone by, yet the stage stops at D.
  expect(await stageAfter(300)).toMatchObject({ newStage: 'D' });
});

/** Adds a request that finishes a task, so that a test does not depend on how lessons are reported. */
function withFinish() {
  // Calls `finishTask` directly, without the opening and the capped minutes that a lesson report
  // needs.
  const finish: Handler = (call) => finishTask(call, call.number('id'), call.number('sort'), { useTime: 1 });
  // The family's folder gives the requests their `/plan` prefix, so `POST /finish` is reached as
  // `/plan/finish`. The daily plan's own handlers are spread in so that plans can still be made.
  const families = { './plan/test.ts': { default: { ...dailyPlan, 'POST /finish': finish } } };
  // Replaces the service of `beforeEach`, so call this before changing anything in the store. Only
  // `newcomer` is signed in again; `student` still talks to the old service.
  service = createService({ now: () => now, families });
  newcomer = askingAs(service, '13800000005');
  return ({ id }: DayTask, sort = 1) => newcomer('POST /plan/finish', { id, sort });
}

it('moves a course on by its finished lessons, and wraps round after the last', async () => {
  const finishLesson = withFinish();
  // The assignment moves the clock and passes the new date on in one step, so each call is a day
  // later than the one before.
  const nextPlan = () => planOf(newcomer, (now = DateAddDay(now, 1)));
  service.store
    .of(members)
    .change(3, { subjectDaos: [{ subject: '逻辑', courseId: 204, mode: 0, lastTaskTag: 5 }] });
  // The elements are awaited one after the other, so these are the plans of two successive days.
  // Nothing was finished in between, so both hold the same lesson.
  const [first, second] = [await nextPlan(), await nextPlan()];
  await finishLesson(second);
  const third = await nextPlan();
  await finishLesson(third);
  // Catching up on the old plan does not set the course back.
  await finishLesson(first);
  // The fourth plan is made here, after the late finish of the first, and must continue from the
  // third.
  const names = [first, second, third, await nextPlan()].map((day) => taskIn(day, 'live').taskName);
  expect(names).toEqual(['多维匹配题', '多维匹配题', '列表法', '假设与归谬']);
});

// The lists start on the third day, which is missed. On the long day both missed lessons return on
// the fourth day behind the new one. On the short day logic catches up on the fourth day with
// 「样本是否有代表性」, and mathematics only on the fifth with 「排列与组合」.
it.each([
  [
    'a short day, on which one course at a time catches up',
    1,
    [math, logic],
    [
      ['排列与组合', '样本是否有代表性'],
      ['古典概型', '建立联系', '样本是否有代表性'],
      ['独立事件', '排列与组合', '否定代入法'],
      ['平均值与方差', '解释看似矛盾的现象'],
    ],
  ],
  [
    'a long day, with lessons that the class held before',
    3,
    [logic],
    [
      ['样本是否有代表性', '三段论'],
      ['建立联系', '三段论', '样本是否有代表性'],
      ['否定代入法'],
      ['解释看似矛盾的现象'],
    ],
  ],
])('follows the live class on %s', async (_, studyIntensity, bound, lessons) => {
  const finish = withFinish();
  const subjectDaos = bound.map((course) => ({ ...course, mode: 1 }));
  service.store.of(members).change(3, { studyIntensity, subjectDaos });
  const days: string[][] = [];
  for (let day = 0; day < 6; day += 1) {
    // Inside the loop `plan` is the plan of the day and hides the path prefix of the same name.
    const plan = await planOf(newcomer);
    const planned = plan.taskList.filter(({ taskType }) => taskType === 'live');
    days.push(planned.map(({ taskName }) => taskName));
    // She studies on every day but the third.
    if (day !== 2) for (const { sort } of planned) await finish(plan, sort);
    now = DateAddDay(now, 1);
  }
  // The first two days are played through but not compared, as they only build up the history.
  expect(days.slice(2)).toEqual(lessons);
});

const mathCourse = aiCourses.find(({ id }) => id === math.courseId);
const mathLessons = mathCourse?.lessons ?? [];
const lastLesson = mathLessons.length;
/**
 * The number of the lesson that the live class holds on Wednesday, two days after the clock's
 * start. Lessons are numbered from 1, so 0 stands for none.
 */
const coming = (mathCourse && liveLessonOn(mathCourse, readDate('2026-03-11'))?.number) ?? 0;

// The last column holds lesson numbers that the weekly review must name as next. After the end of
// a course they go round: with only the last lesson left, they are that one, then 1 and 2. In the
// live case, `finishedAhead` lists every lesson except the coming one, so nothing is left for
// today.
it.each([
  ['no course', [], '你还没有绑定课程，请联系客服绑定。', []],
  [
    'only a lesson that the live class holds soon',
    [
      {
        ...math,
        mode: 1,
        finishedAhead: mathLessons.flatMap(({ number }) => (number === coming ? [] : number)),
      },
    ],
    '今天没有新课，完成其他任务就好。',
    [coming],
  ],
  [
    'a course that is over',
    [{ ...math, lastTaskTag: lastLesson }],
    '《管综数学基础班》听完一遍后，从「整除与余数」开始再听一遍。',
    [1, 2, 3],
  ],
  [
    'the last lesson of a course',
    [{ ...math, lastTaskTag: lastLesson - 1 }],
    '《管综数学基础班》听完一遍后，从「整除与余数」开始再听一遍。',
    [lastLesson, 1, 2],
  ],
])('says what a member does next who has %s', async (_, subjectDaos, said, goals) => {
  // The settings must be stored before the first plan is requested, since a plan that exists no
  // longer follows them.
  service.store.of(members).change(3, { subjectDaos, studyIntensity: 3 });
  expect((await planOf(newcomer)).taskReview).toContain(said);
  const { data } = await newcomer(`GET ${plan}/dayTask/review/weekly`);
  expect(list(record(data).taskItems).map((item) => record(item).taskName)).toEqual(
    goals.map((number) => mathLessons[number - 1]?.name),
  );
});

it('counts a practice once everywhere, without its report and when it is sent twice', async () => {
  const day = await planOf(newcomer);
  const task = taskIn(day, 'practice_match');
  const questions = await questionsOf(newcomer, day, task);
  // The phone has already reported its time, when the member left it before the hand-in.
  const studied = { 1: [[now.getTime() - 95_000, now.getTime()]] };
  // This span covers the same 95 seconds that the hand-in reports next. Counted twice they would
  // make 190 seconds, or 3 minutes, instead of the 2 expected below.
  await newcomer('POST /exam/api/exam/studyRecord/add', { queNum: 0, learnTime: 0, studied });
  const first = await handIn(newcomer, task, questions);
  // One of three answers is wrong although all claim to be right, so 2 shows that the service
  // marks them itself.
  expect(first.data).toMatchObject({ total: 3, correctCount: 2 });
  // The same session sent again gets the same reply, and the figures below show that it added
  // nothing.
  expect(await handIn(newcomer, task, questions)).toEqual(first);

  // 95 seconds are 1.6 minutes, shown as 2 for the day, and 2 of 3 right answers are 66.7 percent.
  const figures = { actualDurationMin: 2, correctRate: 66.7, practiceCount: 3, completedTaskCount: 1 };
  expect((await planOf(newcomer)).learningData).toEqual(figures);
  expect((await newcomer('GET /exam/api/exam/userDoqueRecord/page/1/10')).data).toMatchObject({
    records: [{ recordName: 'AI督学（配套练习）', useTime: 95 }],
  });
  const tree = await newcomer('GET /exam/api/exam/queType/app/getCsChapterQueBuild', { subject: '数学' });
  expect(tree.data).toMatchObject({ newAnswer: { chapter: '算术', queNo: 3 } });
  // The supervisor's error book and the general one must both hold the one wrong question, with a
  // count of 1.
  const books = [`${exam}/wrongQuestion`, '/exam/api/exam/userPracticeError'].map((book) =>
    newcomer(`POST ${book}/pageByItems/1/10`, { subject: '数学' }),
  );
  expect(await Promise.all(books)).toMatchObject([
    { data: { records: [{ queId: questions[0]?.id, wrongCount: 1 }] } },
    { data: { records: [{ id: questions[0]?.id, errorNum: 1 }] } },
  ]);

  // Neither the report nor a second phone's better result changes the finished task, but its answers count for the day.
  const finished = taskIn(await planOf(newcomer), 'practice_match');
  expect(finished.taskFinishData).toEqual({ useTime: 1.6 });
  // The claimed 99 minutes and 9 questions are ignored: the handler only answers whether the task
  // has a result.
  await newcomer(`POST ${plan}/dayTask/updateQueTaskData`, {
    id: day.id,
    sort: task.sort,
    useTime: 99,
    queNum: 9,
  });
  await handIn(newcomer, task, questions, { session: 's2', wrong: 0 });
  const { taskList, learningData } = await planOf(newcomer);
  expect(taskList).toContainEqual(finished);
  // All six answers count as practice, but the rate takes the latest answer to each question. That
  // gives 3 of 3, where counting all six would give 5 of 6, or 83.3.
  expect(learningData).toEqual({ ...figures, correctRate: 100, practiceCount: 6 });
});

it('counts every minute of a practice that ends after midnight, and for the next day’s practices no more than have passed', async () => {
  const practise = async (day: DayTask, task: DayTaskItem, useTime: number) =>
    handIn(newcomer, task, await questionsOf(newcomer, day, task), { session: task.taskTag, useTime });
  // Adds up the minutes of the finished tasks; an unfinished one has no finish data and counts as
  // 0.
  const minutesOn = async (date: Date) =>
    sum((await planOf(newcomer, date)).taskList.map(({ taskFinishData }) => taskFinishData?.useTime ?? 0));
  const [before, monday] = [now, await planOf(newcomer)];
  // Ten minutes into Tuesday, 1234 seconds reach back before midnight. All of them, 20.6 minutes,
  // belong to Monday.
  now = readDate('2026-03-10 00:10');
  await practise(monday, taskIn(monday, 'practice_match'), 1234);
  expect(await minutesOn(before)).toBe(20.6);

  const tuesday = await planOf(newcomer);
  const [first, ...others] = tuesday.taskList.filter(({ taskType }) => isQuestionType(taskType));
  if (first) await practise(tuesday, first, 95);
  expect(await minutesOn(now)).toBe(1.6);
  // Only 60 minutes of Tuesday have passed. Each remaining practice claims four hours, yet
  // together with the first 1.6 minutes the day may not exceed 60.
  now = readDate('2026-03-10 01:00');
  for (const task of others) await practise(tuesday, task, 14_400);
  expect(await minutesOn(now)).toBe(60);
});

it('refuses answers that leave out or repeat a question of the task, and keeps nothing of them', async () => {
  const day = await planOf(newcomer);
  const task = taskIn(day, 'practice_match');
  const questions = await questionsOf(newcomer, day, task);
  expect((await handIn(newcomer, task, questions.slice(1))).code).toBe(409);
  // Drops the first question and doubles the last, so the number of answers is right and only the
  // comparison of the questions can reveal it.
  const repeated = [...questions.slice(1), ...questions.slice(-1)];
  expect((await handIn(newcomer, task, repeated)).code).toBe(409);
  expect((await handIn(newcomer, taskIn(day, 'note'), questions)).code).toBe(404);
  // Read from the store directly, to show that the refused requests left no answers behind.
  expect(studyRecords(service).answers.where({ userOpenid: 'qrv100005' })).toEqual([]);
});

it('puts a point missed in the placement test first until it is practised again, asks most about it, and wraps the batches round', async () => {
  // Answers every question on this point correctly, so without the placement test the point would
  // count as mastered.
  const answers = supervisedBank('数学')
    .questions.filter(({ examPoints }) => examPoints === '古典概率')
    .map(({ id, rightAnswer }) => ({ queId: id, userAnswer: rightAnswer }));
  const practise = (session: string) =>
    newcomer(`POST ${exam}/submitAiQueAnswers?sessionId=${session}`, { subject: '数学', answers });
  const batch = async (batchIndex: number) =>
    list(
      record((await newcomer(`POST ${exam}/special/recommendPoints`, { subject: '数学', batchIndex })).data)
        .points,
    );
  await practise('before the test');
  now = DateAddDay(now, 3);
  // The missed question belongs to the point practised above. The miss is newer than those right
  // answers, so the mastery falls to 0, while the three days still count from the practice.
  await newcomer(`PUT ${plan}/user/updateById`, { id: 3, learningTestReport: { mathWrongQues: [5] } });
  expect((await batch(0))[0]).toEqual({
    examPointName: '古典概率',
    masteryRate: 0,
    daysSinceLastPractice: 3,
  });
  // An index equal to the number of exam points lies past the last batch and must lead back to the
  // first.
  expect(await batch(Object.keys(supervisedBank('数学').examPoints).length)).toEqual(await batch(0));
  service.store.of(members).change(3, { studyIntensity: 3 });
  const day = await planOf(newcomer);
  const task = taskIn(day, 'practice_personal');
  expect(task.taskName).toMatch(/^古典概率/);
  // Of five questions three go to the missed point and two to the other. Sorting leaves their
  // order in the task open.
  const asked = (await questionsOf(newcomer, day, task)).map(({ examPoints }) => examPoints);
  // She has never missed the other point, of which the bank has more questions.
  expect(asked.toSorted()).toEqual(['古典概率', '古典概率', '古典概率', '绝对值', '绝对值']);

  // The same right answers now come after the test, so they outweigh the miss and the point leaves
  // the first batch.
  await practise('after the test');
  expect(await batch(0)).not.toContainEqual(expect.objectContaining({ examPointName: '古典概率' }));
});

it('recommends no exam point for a special practice whose questions the member has just got wrong', async () => {
  const first = async () => {
    const { data } = await newcomer(`POST ${exam}/special/recommendPoints`, { subject: '数学' });
    return record(list(record(data).points)[0]).examPointName;
  };
  const point = await first();
  // Gets every question on the recommended point wrong, so a low mastery alone would put it first
  // again.
  const answers = supervisedBank('数学')
    .questions.filter(({ examPoints }) => examPoints === point)
    .map(({ id, rightAnswer }) => ({ queId: id, userAnswer: rightAnswer === 'A' ? 'B' : 'A' }));
  await newcomer(`POST ${exam}/submitAiQueAnswers?sessionId=s1`, { subject: '数学', answers });
  expect(await first()).not.toBe(point);
  // The pause is over after two days, and the weak point returns to the first place.
  now = DateAddDay(now, 2);
  expect(await first()).toBe(point);
});

it('finishes the exam of an earlier day from the member’s own record of the paper', async () => {
  // The Saturday before the clock's Monday, for which the sample student already has a plan.
  const saturday = DateAddDay(now, -2);
  const day = await planOf(student, saturday);
  const { sort, paperId } = taskIn(day, 'mock_exam');
  const paper = paperOf(paperId);
  expect(paper?.paperDate).toBe('2026-03-04 19:00:00');
  const report = () => student(`POST ${plan}/dayTask/updateExamTaskData`, { id: day.id, sort, useTime: 999 });
  // The report alone finishes nothing: without a record of the paper the handler replies 404.
  expect((await report()).code).toBe(404);

  const answers = paper?.questions.map(({ key, rightAnswer }) => ({ key, userAnswer: rightAnswer }));
  await student('POST /exam/api/exam/paperAnswer/submit', {
    paperId,
    version: 1,
    elapsedSeconds: 750,
    answers,
  });
  expect((await report()).data).toBe(true);
  // The figures come from the record: 750 seconds are 12.5 minutes, rounded to 13, and the 999 of
  // the report is dropped.
  expect(taskIn(await planOf(student, saturday), 'mock_exam')).toMatchObject({
    status: 1,
    questionCount: answers?.length,
    taskFinishData: { useTime: 13 },
  });
});

it('plans no exam on Saturday whose paper the member has sat on Wednesday', async () => {
  now = readDate('2026-03-14 09:00');
  // The newcomer's plan only serves to find out which paper this Saturday has. The student's own
  // plan must not be requested before the paper is handed in, or it would be made with the exam.
  const { paperId } = taskIn(await planOf(newcomer), 'mock_exam');
  const answers = paperOf(paperId)?.questions.map(({ key }) => ({ key, userAnswer: 'A' }));
  const sent = { paperId, version: 1, elapsedSeconds: 750, answers };
  await student('POST /exam/api/exam/paperAnswer/submit', sent);
  // Of the tasks for the whole examination only the note is left.
  expect(typesIn(await planOf(student), '综合')).toEqual(['note']);
});

it('gives the sample student five weeks of plans, with yesterday left open', async () => {
  expect((await generate(student)).data).toMatchObject({ newStage: 'B', hasBacklog: true });
  expect((await planOf(student, DateAddDay(now, -1))).learningData.completedTaskCount).toBe(0);
  expect((await planOf(student, DateAddDay(now, -35))).taskList).not.toEqual([]);
  // Day 35 back is the first with a plan, and the day before it has none, which fixes the length
  // at exactly five weeks.
  expect((await generate(student, DateAddDay(now, -36))).data).toBeNull();
});
