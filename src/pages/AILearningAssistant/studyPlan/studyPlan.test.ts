/*
 * These tests cover the study plan page and the pure figures behind it. Two helpers are checked
 * directly with numbers, and the rest opens the app on 15 March 2026, a Sunday, so the running
 * week is 9 to 15 March. Replies are delayed or cut down to show that the page neither mixes weeks
 * nor draws figures it does not have.
 */
import { dailyPlanRoute, supervisorRoute } from '@/features/supervisor/supervisorPages';
import { greeted } from '@tests/greeted';
import { listen } from '@tests/listen';
import { openApp, student, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { screenText } from '@tests/screenText';
import { expect, it } from 'vitest';
import { countDownText, formatRate } from './stageFigures';

const open = (options?: AppOptions) =>
  openApp({ at: supervisorRoute('studyPlan'), signedIn: student, now: '2026-03-15 13:00', ...options });
const onScreen = () => screenText(document.body);

it('reads rates as percentages or fractions, and pads the countdown', () => {
  // 65 is above 1 and becomes 0.65, while 1 counts as a fraction and fills the ring. 150 becomes
  // 1.5 and is cut to 1.
  expect([65, 0.65, 1, 150].map(formatRate)).toEqual([0.65, 0.65, 1, 1]);
  // With `now` at 0, 7.5 days are rounded down to 7 and padded, and an examination two days past
  // gives zero.
  expect([7.5, -2, 123].map((days) => countDownText(days * 86_400_000, 0))).toEqual(['07', '00', '123']);
});

it('refuses the future, and never shows a late week under another one', async () => {
  let arrive = () => {};
  const late = new Promise<Response>((resolve) => {
    arrive = () => resolve(Response.json({ code: 200, data: { totalTaskCount: 777 } }));
  });
  // Just the week before the running one is held back. The second step back asks for 23 February,
  // which is answered at once.
  const app = await open({ answer: ({ url }) => (url.includes('weekStart=2026-03-02') ? late : undefined) });
  await app.tap('下一周');
  expect(outcome(app)).toBe('不能超过当前周');
  await app.tap('C阶段');
  expect(outcome(app)).toContain('该阶段尚未开始学习');
  await app.tap('上一周');
  await app.tap('上一周');
  arrive();
  await app.pass(100);
  expect(onScreen()).toMatch(/2月23日 —— 3月1日.*任务完成数/);
  expect(onScreen()).not.toContain('/777');
  // Choosing a stage sets the week back to the running one, so the range is 9 to 15 March again.
  await app.tap('A阶段');
  expect(onScreen()).toMatch(/A阶段安排了.*阶段学科数据.*3月9日 —— 3月15日.*周学习总结/s);
});

it('names the present stage when the cached member record is from an earlier one', async () => {
  // The stored record says A, and the page must name B, which the freshly loaded member record
  // gives.
  const AISupervisorUser = JSON.stringify({ userOpenid: 'qrv100001', currentStage: 'A' });
  const app = await open({ at: dailyPlanRoute, stored: { ...greeted('2026/03/15'), AISupervisorUser } });
  await app.tap('学习规划');
  expect(onScreen()).toMatch(/当前所处学习阶段\W*B阶段/);
});

it('shows no figures for an ability that is unknown', async () => {
  await open({ signedIn: '13800000005' });
  expect(onScreen()).toMatch(/数学学科能力还没有数据.*-- \| 学科能力/s);
  expect(onScreen()).not.toContain('0%');
});

it('draws empty bars for a week in which nothing was planned', async () => {
  // The plan has no goals, rates or task counts, so a division by a missing total would show up as
  // NaN in the widths.
  const data = { weekPlan: { practiceCount: 3, mathPoints: [{ taskName: '绝对值' }] } };
  await open({ answer: listen('getUserCurrentStageData', () => Response.json({ code: 200, data })).answer });
  const widths = [...document.querySelectorAll<HTMLElement>('.progress-bar i')].map(
    ({ style }) => style.width,
  );
  expect(widths).toEqual(['0%', '0%', '0%', '0%']);
  expect(document.body.innerHTML).not.toContain('NaN');
  expect(onScreen()).toContain('/目标--%');
});
