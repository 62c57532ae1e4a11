/*
 * Tests the page where a tutor reads the exam results and study totals of a student. They choose
 * students and date ranges as a user would, then read the three figures, the sentences and the
 * chart labels from the screen. Several tests delay or fail chosen replies, to prove that nothing
 * on screen belongs to another student or an earlier range. `getByText` and `getByRole` throw
 * unless exactly one element matches, so a bare call is an assertion too.
 */
import { listen } from '@tests/listen';
import { openApp, teacher, type App, type AppOptions } from '@tests/openApp';
import { pickRange } from '@tests/pickRange';
import { screenText } from '@tests/screenText';
import { expect, it } from 'vitest';

const open = (options: AppOptions = {}) =>
  openApp({ at: '/pages/systemBg/userData/userData', signedIn: teacher, ...options });

async function choose({ tap }: App, from: string, to: string) {
  await tap(from);
  await tap(to);
}

const figures = ({ screen }: App) =>
  screen.getAllByRole('definition').map((figure) => figure.textContent.trim());
const onScreen = () => screenText(document.body);

it('sums the finished tasks of a range of days in China', async () => {
  // The amounts are strings with fractions, to show that each is cut to a whole number before it
  // is summed.
  const task = (taskName: string, taskType: number, taskFinishTime: string, finish = true) => ({
    taskName,
    taskType,
    taskFinishTime,
    finish,
    allQuestion: '50.9',
    rightNum: taskFinishTime === '30' ? 29 : 28,
  });
  const data = [
    { stuAllgoal: [task('练习', 1, '60.9'), task('听课', 0, '45'), task('没做', 1, '99', false)] },
    { stuAllgoal: [task('练习', 1, '30')] },
  ];
  const { heard, answer } = listen('getTimePeriodData', () => Response.json({ code: 200, data }));
  const app = await open({ answer });
  // Dashes mean that no totals are loaded, here because no range is chosen yet. Zeros, as in later
  // tests, mean that the loaded period has no finished tasks.
  expect(figures(app)).toEqual(['--分钟', '--道', '--%']);
  await pickRange(app, '03', '04');

  // The end is the midnight after the last day, so the 4th is included by sending the 5th. The
  // offset pins both to midnight in China.
  const [start, end] = ['03', '05'].map((day) => Date.parse(`2026-03-${day}T00:00+08:00`));
  expect(heard).toEqual([`getTimePeriodData stuOpenid=qrv100001 startTime=${start} endTime=${end}`]);
  // Minutes are 60 + 45 + 30 = 135, without the unfinished 99. Questions are 50 + 50 = 100, as the
  // task of type 0 adds none, and 28 + 29 right answers give 57%. The daily average is 135 / 2 =
  // 67.5, rounded to 68 minutes.
  expect(figures(app)).toEqual(['135分钟', '100道', '57%']);
  app.screen.getByText('总计2小时15分钟 日均1小时8分钟');
  app.screen.getByRole('img', { name: '学情数据：练习 90分钟；听课 45分钟' });
});

it('keeps the range for the next student, and words each change of score and rank', async () => {
  const app = await open();
  app.screen.getByText('还没有参加逻辑模拟考试');
  await pickRange(app, '03', '08');
  await choose(app, '林知夏', '陈一鸣');
  app.screen.getByText(/^本次逻辑模考成绩比上次提高了12分，排名比上次提高了\d+名$/);
  app.screen.getByText(/^本次数学模考成绩比上次降低了9分，排名比上次降低了\d+名$/);
  await choose(app, '陈一鸣', '许念安');
  app.screen.getByText('还没有参加考试');
  expect(figures(app)).toEqual(['0分钟', '0道', '0%']);
});

it('shows nothing of one student under the name of another, when responses fail or come late', async () => {
  let network: 'good' | 'slow' | 'broken' = 'good';
  const held: (() => void)[] = [];
  // The type is written out because `answer` refers to `app` inside its own initializer. While the
  // network is good, `answer` returns before touching `app`, which is not yet assigned during
  // opening.
  const app: App = await open({
    answer(request) {
      if (network === 'good') return undefined;
      if (network === 'broken') return Response.json({ code: 500 });
      return new Promise((resolve) => held.push(() => resolve(app.service.fetch(request))));
    },
  });
  await pickRange(app, '03', '08');
  network = 'slow';
  await choose(app, '林知夏', '陈一鸣');
  expect(onScreen()).not.toMatch(/全真模考|总计/);
  network = 'broken';
  await choose(app, '陈一鸣', '许念安');
  // The replies for 陈一鸣 arrive only now, after 许念安 was chosen and her requests failed. They must
  // be dropped and not fill the gap.
  for (const release of held) release();
  await app.pass(100);
  expect(onScreen()).not.toMatch(/周测|总计|还没有参加/);
  expect(figures(app)).toEqual(['--分钟', '--道', '--%']);

  network = 'good';
  for (const retry of app.screen.getAllByRole('button', { name: '重新加载' })) retry.click();
  await app.settle();
  app.screen.getByText('还没有参加考试');
  expect(figures(app)).toEqual(['0分钟', '0道', '0%']);
});

it('drops the figures of the earlier range when the next one fails', async () => {
  // `pop` takes from the end, so the first range gets `undefined`, which leaves the reply to the
  // test service, and the second gets the 500.
  const replies = [Response.json({ code: 500 }), undefined];
  const app = await open({ answer: listen('getTimePeriodData', () => replies.pop()).answer });
  await pickRange(app, '03', '08');
  await pickRange(app, '02', '02');
  expect(figures(app)).toEqual(['--分钟', '--道', '--%']);
  app.screen.getByText('学情数据加载失败，请重试');
});

it('offers the sign-in once when the login has ended, and then goes on with the same student', async () => {
  const replies: Response[] = [];
  const app = await open({ answer: listen('twoTestByOpenid', () => replies.pop()).answer });
  // Queued only after the app has opened, so that the first student loads normally. The list is
  // empty again after this one reply, and the request after the new sign-in succeeds.
  replies.push(Response.json({ code: 28004 }));
  await choose(app, '林知夏', '陈一鸣');
  app.screen.getByRole('button', { name: '重新登录' });
  expect(onScreen()).not.toContain('考试情况');
  await app.switchAccount(teacher);
  app.screen.getByText(/^本次逻辑模考成绩比上次提高了12分/);
});

it('tells a tutor without students so', async () => {
  const { screen } = await open({ signedIn: '13800000006' });
  screen.getByText('选择用户');
  screen.getByText('还没有分配给你的学员');
});
