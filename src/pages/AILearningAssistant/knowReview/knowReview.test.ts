/*
 * Follows a weekly review from its daily task to the list of reviews. The tests write a text,
 * submit it and compare the screen with what the service received or stored. They cover a lost
 * reply, the time spent on writing, the week that a late review belongs to, and the paging of the
 * list. The simulated clock is set for each test, because tasks and weeks depend on the date.
 */
import { reviews } from '@server/plan/supervisor/reviews';
import { dailyPlanRoute, supervisorRoute } from '@/features/supervisor/supervisorPages';
import { greeted } from '@tests/greeted';
import { listen } from '@tests/listen';
import { loseReply } from '@tests/loseReply';
import { openApp, student, type App } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { screenText } from '@tests/screenText';
import { expect, it, vi } from 'vitest';

it('keeps the text after a lost response, stores the review once, and shows it in the list', async () => {
  // The type is written out because `app` is used in its own initializer. It is passed inside a
  // function, as it has no value until `openApp` has resolved.
  const app: App = await openApp({
    at: dailyPlanRoute,
    signedIn: student,
    now: '2026-03-15 13:00',
    stored: greeted('2026/03/15'),
    answer: loseReply('updateReviewData', () => app),
  });
  await app.tap('逻辑每周复盘，去学习');
  await app.tap('提交');
  expect(outcome(app)).toBe('请先输入复盘内容哦');
  await app.type('复盘内容', '先画图，再推理');
  // The draft has to survive the reload, since the text is not typed again before it is submitted.
  await app.reload();
  await app.tap('提交');
  await app.screen.findByText(/复盘内容已保留/);
  // The service may already hold the review at this point, so the same submission must not create
  // a second one.
  await app.tap('提交');
  expect(outcome(app)).toBe('提交成功');
  expect(app.screen.queryByRole('textbox')).toBeNull();
  // The number on this entry must be 10; a second copy of the review would raise it.
  await app.tap(/^10\s*复盘记录/);
  await app.tap(/^逻辑-.*2026-03-15/);
  expect(screenText(document.body)).toContain('先画图，再推理');
});

it('counts the minutes until the text was written, also after a night in the background and a reload', async () => {
  const { bodies, answer } = listen('updateReviewData');
  const { tap, type, pass, reload } = await openApp({
    at: dailyPlanRoute,
    signedIn: student,
    now: '2026-03-15 20:00',
    stored: greeted('2026/03/15'),
    answer,
  });
  // Replaces the browser's visibility and sends the event by hand, as the test has no real
  // background.
  const turn = (state: DocumentVisibilityState) => {
    vi.spyOn(document, 'visibilityState', 'get').mockReturnValue(state);
    document.dispatchEvent(new Event('visibilitychange'));
  };
  await tap('逻辑每周复盘，去学习');
  await pass(5 * 60_000);
  await type('复盘内容', '先画图，再推理');
  // Taken right after typing, because this moment ends the writing time and not the later tap on
  // '提交'.
  const endedAt = Date.now();
  turn('hidden');
  await pass(9 * 3600_000);
  turn('visible');
  await reload();
  await tap('提交');
  // Five minutes, not 5 + 540 with the night included. The array also proves that only one request
  // was sent.
  expect(bodies).toMatchObject([{ useTime: 5, endedAt }]);
});

it('is about the week of its task when it is written on Monday, and about the lessons that were heard', async () => {
  // 16 March 2026 is a Monday, so the review still open from Sunday belongs to the week before.
  const app = await openApp({ at: dailyPlanRoute, signedIn: student, now: '2026-03-16 13:00' });
  await app.tap('继续昨日学习');
  await app.tap('逻辑每周复盘，去学习');
  expect(app.screen.getByText('当周学习情况')).toBeTruthy();
  // Sunday's own lesson is still open.
  expect(screenText(document.body)).toMatch(
    /学习时间： \| 285 \| min .* 学习内容： \| 二难推理 \| .* \| 因果倒置与另有他因 \| \[我的复盘\]/,
  );
  await app.type('复盘内容', '先画图，再推理');
  await app.tap('提交');
  // The review is filed under Sunday the 15th, although it is submitted on the 16th.
  const written = { weekDate: '2026-03-15', knowledgePoint: '二难推理' };
  expect(app.service.store.of(reviews).where()[0]).toMatchObject(written);
});

it('lists the reviews beyond the first page', async () => {
  const app = await openApp({
    at: supervisorRoute('knowReviewList'),
    now: '2026-03-11 13:00',
    signedIn: student,
    // Stores every review a second time. The copies leave out the `id`, so they don't claim that
    // of their original.
    records(store) {
      for (const { id, ...review } of store.of(reviews).where()) store.of(reviews).add(review);
    },
  });
  await app.tap('加载更多');
  // A page holds 12 reviews, so the last 6 of these 18 can only come from the second request.
  expect(app.screen.getAllByRole('button', { name: /^(数学|逻辑)-/ })).toHaveLength(18);
});
