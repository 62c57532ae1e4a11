/*
 * Runs the daily plan page in a simulated app against a sample service, with the clock set to
 * 13:00 on 2026-03-14 unless a test sets another time. Tests of the page tap dates and tasks, let
 * time pass, and then read the screen or the stack of pages. Some replace single answers of the
 * service to delay a plan, to make it fail or to give it chosen tasks. The last three tests need
 * no page and call the functions for grouping, progress and exam figures directly.
 */
import { recordOf } from '@server/exam/papers/mockMarking';
import { paperRecords } from '@server/exam/papers/paperRecords';
import { accounts } from '@server/accounts';
import { papersAround } from '@server/catalogue/exams/papers';
import { listen } from '@tests/listen';
import { greeted } from '@tests/greeted';
import { openApp, student, type AppOptions } from '@tests/openApp';
import { expect, it, vi } from 'vitest';
import { readDayPlanReply, readDayTaskItem } from '@/features/supervisor/dayTask';
import { dailyPlanRoute } from '@/features/supervisor/supervisorPages';
import { pages } from '@/shell';
import { readDate } from '@/utils/dateUtils';
import { buildSubjectList } from '../subjectGroups';
import { examFigures } from './openTask';
import { withProgress } from './useDayPlan';

const open = (options?: AppOptions) =>
  openApp({
    at: dailyPlanRoute,
    signedIn: student,
    now: '2026-03-14 13:00',
    stored: greeted('2026/03/14'),
    ...options,
  });

it('never shows a late response under another date', async () => {
  let arrive = () => {};
  const late = new Promise<Response>((resolve) => {
    arrive = () => resolve(Response.json({ code: 200, data: { dayTask: { taskReview: '周二的计划' } } }));
  });
  // The date ends the address of a plan request, so only the plan of 10 March is held back. An
  // undefined answer leaves the request to the sample service.
  const { screen, tap, pass } = await open({ answer: ({ url }) => (url.endsWith('10') ? late : undefined) });
  await tap(/3月10日/);
  await tap(/3月15日/);
  // The plan of 10 March arrives when 15 March is already on screen. It is kept under its own
  // date, so the page must still show the empty day, with "--" for the unknown number of
  // questions.
  arrive();
  await pass(100);
  expect(screen.queryByText('周二的计划')).toBeNull();
  expect(screen.getByText('当日任务暂未生成哦')).toBeTruthy();
  expect(screen.getByText('刷题数').nextElementSibling?.textContent).toMatch(/--\s*题/);
});

it('moves on from today to the next day at midnight and after a night, but leaves a chosen day open', async () => {
  // The greeting is stored for 15 March, the last day on which the plan moves on, so that no
  // pop-up becomes due on the way. The clock starts 55 seconds before midnight, and the 60 seconds
  // that pass lead to 00:00:05.
  const { screen, tap, pass, shell } = await open({
    now: '2026-03-13 23:59:05',
    stored: greeted('2026/03/15'),
  });
  screen.getByText('3月13日的计划');
  await pass(60_000);
  screen.getByText('3月14日的计划');
  expect(screen.getByRole('button', { current: 'date' }).textContent).toBe('14');

  await shell.push('/pages/my/systemSet/systemSet');
  // Setting the clock runs no timers, as on a phone that slept through the night. The page
  // therefore has to notice the new day when the member comes back to it.
  vi.setSystemTime(readDate('2026-03-15 07:00'));
  await shell.back();
  await pass(0);
  screen.getByText('3月15日的计划');

  await tap(/3月10日/);
  // 17 hours after 07:00 is midnight again. The plan stays at 10 March because the member chose
  // that date, while a plan of today would move on.
  await pass(17 * 3_600_000);
  screen.getByText('3月10日的计划');
});

it('shows a failed day as a failure, with unknown figures and a retry', async () => {
  let isDown = true;
  // `isDown` is read at each request, so the same listener fails the first load and lets the retry
  // through.
  const { answer } = listen('DayTask', () => (isDown ? Response.json({ code: 500 }) : undefined));
  const { screen, tap } = await open({ answer });
  // The text for a day without a plan must not appear here, since after a failure nobody knows
  // whether there is a plan.
  expect(screen.queryByText('当日任务暂未生成哦')).toBeNull();
  expect(screen.getByText('刷题数').nextElementSibling?.textContent).toMatch(/--\s*题/);
  isDown = false;
  await tap('重新加载');
  expect(screen.getByRole('region', { name: '数学' }).textContent).toContain('0/6完成');
});

it('tells the buttons of several lessons apart by the names of the lessons', async () => {
  const lesson = { taskType: 'live', subject: '数学' };
  const taskList = [
    { ...lesson, id: 1, sort: 1, taskName: '质数与合数' },
    { ...lesson, id: 2, sort: 2, taskName: '公约数与公倍数' },
  ];
  const { answer } = listen('DayTask', () => Response.json({ code: 200, data: { dayTask: { taskList } } }));
  const { screen } = await open({ answer });
  screen.getByRole('button', { name: '数学名师课堂，去学习：公约数与公倍数' });
});

it('opens the exam of an exam task, which then knows its task', async () => {
  const { tap } = await open();
  await tap('综合模拟考试，去学习');
  const { route, query } = pages().at(-1) ?? {};
  expect(route).toBe('pages/examList/answerPaper/answerPaper');
  // The task travels to the exam page as JSON text in the query, from which the exam can later be
  // reported to it.
  expect(JSON.parse(query?.taskInfo ?? '')).toMatchObject({ taskType: 'mock_exam', sort: 14 });
});

it('opens the record of a paper that was sat since the plan was made, and finishes its task', async () => {
  const { tap, userBack, service } = await open();
  const sitter = service.store.of(accounts).get(1);
  const paper = papersAround(new Date(), 0).find(({ paperDate }) => paperDate.startsWith('2026-03-11'));
  if (!sitter || !paper) throw new Error('The samples have changed.');
  const given = paper.questions.map((question) => ({ question, letter: 'A', images: [], seconds: 1 }));
  // The record is added after the page has loaded its plan, so the task still looks open there.
  // Only the request for the exam's state, made by the tap, finds that the paper was sat. The
  // letters given do not matter to this test.
  service.store
    .of(paperRecords)
    .add(recordOf({ student: sitter, paper, given, elapsedSeconds: 5700, at: new Date() }));
  await tap('综合模拟考试，去学习');
  expect(pages().at(-1)?.route).toBe('pages/examRecord/paperDetail/paperDetail');
  await userBack();
  await tap('综合模拟考试，已完成');
  // A finished task does not open again, so the plan remains the only page.
  expect(pages()).toHaveLength(1);
});

// The name follows the given order and the list follows `sort`: 英语 comes first in the input and
// names the group, yet the task of 政治 with sort 2 stands before its own with sort 3.
it('puts all other subjects into one group, named after the first of them', () => {
  const tasks = [
    { subject: '数学', sort: 1 },
    { subject: '英语', sort: 3, status: 1 },
    { subject: '政治', sort: 2 },
  ];
  expect(buildSubjectList(tasks.map(readDayTaskItem))).toMatchObject([
    { subjectName: '数学', tag: '学科专练' },
    { subjectName: '英语', tag: '其他', finished: 1, taskList: [{ sort: 2 }, { sort: 3 }] },
  ]);
});

it('adds the progress of a task to the task and to the day', () => {
  const taskList = [{ sort: 1, taskFinishData: { useTime: 2 } }, { sort: 2 }];
  const { dayTask } = readDayPlanReply({ dayTask: { taskList, learningData: { actualDurationMin: 3.6 } } });
  // The task has 2 + 1 = 3 minutes and the day 3.6 + 1 = 4.6. The number of completed tasks is
  // counted anew from the statuses.
  expect(withProgress(dayTask, { sort: 1, status: 1, useTime: 1 })).toMatchObject({
    taskList: [{ status: 1, taskFinishData: { useTime: 3 } }, { status: 0 }],
    learningData: { actualDurationMin: 4.6, completedTaskCount: 1 },
  });
});

it('reads the figures of an older exam record from its time text', () => {
  const result = {
    elapsedSeconds: undefined,
    useTime: '12分30秒',
    answeredNum: undefined,
    allQueNum: 4,
    rightNum: 3,
  };
  // 12 minutes and 30 seconds are 12.5 minutes, rounded to 13. Without `answeredNum` all 4
  // questions count, so 3 right answers give 0.75.
  expect(examFigures(result)).toMatchObject({ useTime: 13, queNum: 4, rightRate: 0.75 });
});
