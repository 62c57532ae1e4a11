/*
 * Plays the supervisor's practice from the choice of a task to the report, against a simulated
 * service and a clock that the tests move. Some tests start from the daily plan, where a finished
 * task must show up, and others open a free practice directly. They follow the answers through the
 * draft, the hand-in and its retry, and the review of wrong answers.
 */
import { studyRecords } from '@server/exam/study/studyData';
import { listen } from '@tests/listen';
import { greeted } from '@tests/greeted';
import { openApp, student, teacher, type App, type AppOptions } from '@tests/openApp';
import { expect, it } from 'vitest';
import { dailyPlanRoute, practiceUrl } from '@/features/supervisor/supervisorPages';
import { pages } from '@/shell';

/**
 * The options are spread last, so a test can replace a default such as the address, but it
 * replaces the whole value.
 */
const open = (options?: AppOptions) =>
  openApp({ at: dailyPlanRoute, signedIn: student, stored: greeted('2026/03/09'), ...options });

/**
 * The type `AiAnswer` makes the practice free: it is handed in through `submitAiQueAnswers` and
 * reported to no day task.
 */
const freePractice = practiceUrl({
  taskType: 'practice_special',
  subject: '数学',
  courseId: 0,
  userOpenid: 'qrv100001',
  selectedExamPoints: ['等差数列'],
  type: 'AiAnswer',
});

/** Chooses A for every question, and hands in. */
async function answerAll({ screen, tap, pass }: App) {
  // The total stands behind the slash, so "单选题 1/4" gives 4.
  const count = Number(/\/(\d+)/.exec(screen.getByText(/题 1\//).textContent)?.[1]);
  for (let index = 0; index < count; index += 1) {
    await tap(/^A/);
    await pass(800);
  }
  await tap('提交练习');
  return count;
}

it.each(['配套练习', '个性刷题', '错题速刷', '考点复习', '章节练习', '专项提升'])(
  'finishes the task %s, which then stands in the figures of the day',
  async (label) => {
    const app = await open();
    const { screen, tap } = app;
    const practised = () => parseInt(screen.getByText('刷题数').nextElementSibling?.textContent ?? '');
    const before = practised();
    await tap(`逻辑${label}，去学习`);
    if (label === '章节练习') await tap('进入练习');
    if (label === '专项提升') {
      await tap('开始练习');
      expect(screen.getByText('请先选择一个知识点')).toBeTruthy();
      await tap(/推荐 考点2/);
      // Another batch of points must not drop the one chosen before, or the next tap would be
      // refused like the first.
      await tap('换一批');
      await tap('开始练习');
    }
    const count = await answerAll(app);
    await tap('返回');
    await tap('确定');
    expect(screen.getByRole('button', { name: `逻辑${label}，已完成` })).toBeTruthy();
    expect(practised()).toBe(before + count);
  },
);

it('stores a practice once when the response to its hand-in is lost', async () => {
  let isLost = true;
  const app: App = await open({
    at: freePractice,
    // The request does reach the service, and only its response is replaced by a network error.
    // `app` may be used inside its own initializer because this branch waits for a hand-in, which
    // happens after `open` has returned.
    answer(request) {
      if (!isLost || !request.url.includes('submitAiQueAnswers')) return undefined;
      isLost = false;
      return Promise.resolve(app.service.fetch(request)).then(() =>
        Promise.reject(new TypeError('Failed to fetch')),
      );
    },
  });
  await answerAll(app);
  const card = await app.screen.findByRole('dialog', { name: '答题卡' });
  expect(card.textContent).toContain('提交结果未确认，请重试');
  await app.pass(5000);
  // With the answer card open, the back key goes to the card and does not leave the page. The next
  // hand-in then sends the pending submission under the same session id.
  await app.userBack();
  await app.tap('提交练习');
  expect(app.screen.getByText('练习报告')).toBeTruthy();
  expect(studyRecords(app.service).practices.where({ recordName: 'AI督学（专项提升）' })).toHaveLength(1);
});

it('keeps its answers over a reload and the back key, until the student agrees to lose them', async () => {
  const app = await open({ at: freePractice });
  const { screen, tap, pass, reload, userBack, shell } = app;
  const chosen = () => screen.queryByRole('button', { name: /^B/, pressed: true });
  await tap(/^B/);
  await pass(800);
  await reload();
  await tap('继续练习');
  // The answer to question 1 has moved the page on, and the draft keeps that position, so the
  // choice is one question back.
  await tap('上一题');
  expect(chosen()).toBeTruthy();
  // The back key leaves without giving up the draft. The button "返回" further down asks first, and
  // agreeing there removes it.
  await userBack();
  await shell.push(freePractice);
  await pass(500);
  await tap('继续练习');
  await tap('返回');
  await tap('确定');
  await shell.push(freePractice);
  await pass(500);
  expect([screen.queryByText('继续练习'), chosen()]).toEqual([null, null]);
});

it('moves on once after two quick taps, and hands in no unfinished set', async () => {
  const { screen, tap, pass } = await open({ at: freePractice });
  await tap(/^A/);
  await tap(/^B/);
  // This is long enough for a second move if each tap had started its own, which would show
  // question 3.
  await pass(1500);
  expect(screen.getByText('单选题 2/4')).toBeTruthy();
  await tap('下一题');
  await tap('下一题');
  await tap('提交练习');
  expect(screen.getByText('请先完成所有题目后再交卷')).toBeTruthy();
});

it('reviews only the wrong answers, and hands the report to the chat', async () => {
  // Choosing A throughout is right for questions 2 and 3 only, so the accuracy is 50. Question 1
  // has no exam point and falls under 未知考点, which leaves 数列 with 2 of 3 right, or 66.7%.
  const questions = ['B', 'A', 'A', 'B'].map((rightAnswer, index) => ({
    id: index + 1,
    queType: '单选题',
    selectA: '甲',
    selectB: '乙',
    rightAnswer,
    examPoints: index === 0 ? '' : '数列',
  }));
  const receipt = { total: 4, correctCount: 2 };
  // One reply serves every request: the load reads `questions` from it, and the hand-in reads the
  // two counts.
  const calls = listen('/api/', () => Response.json({ code: 200, data: { questions, ...receipt } }));
  const app = await open({ at: freePractice, answer: calls.answer });
  const { screen, tap } = app;
  await answerAll(app);
  expect(calls.heard.join()).not.toContain('updateQueTaskData');
  expect(screen.getByRole('row', { name: '数列 3道 66.7%' })).toBeTruthy();
  await tap('错题解析');
  // The review holds questions 1 and 4 only, so one step leads from the first to the last.
  await tap('下一题');
  expect(screen.getByText('单选题 4/4')).toBeTruthy();
  await tap('下一题');
  expect(screen.getByText('没有更多错题了')).toBeTruthy();
  await tap('答题卡');
  await tap('请Nerilo点评');
  expect(JSON.parse(pages().at(-1)?.query.param ?? '')).toMatchObject({
    mode: 'taskReview',
    accuracy: 50,
    task_duration: '00分03秒',
    subtopic: '未知考点、数列',
  });
});

it('starts the clock of a chapter task after its preview, and asks for the album', async () => {
  const { screen, tap, pass } = await open({ device: { permissions: { album: 'refused' } } });
  await tap('数学章节练习，去学习');
  await tap('下载图片');
  expect(await screen.findByText('需要授权保存到相册')).toBeTruthy();
  await tap('取消');
  // The preview makes `isOpen` false, so these 30 seconds must not count and only the 2 after it
  // remain.
  await pass(30_000);
  await tap('进入练习');
  await pass(2000);
  expect(screen.getByAltText('用时').parentElement?.textContent).toBe('00:02');
});

it('shows another account nothing of the practice', async () => {
  const { screen, switchAccount, shell, userBack } = await open({ at: freePractice });
  // The account changes while another page covers the practice, so the check has to hold when the
  // student comes back to it.
  await shell.push('/pages/my/privacyAuthManage/privacyAuthManage');
  await switchAccount(teacher);
  await userBack();
  expect(screen.queryByRole('group', { name: '选项' })).toBeNull();
  expect(screen.getByRole('alert').textContent).toBe('登录账号已变化，请返回重新进入');
});
