/*
 * Runs the study timer of a note task in the app and compares its display with the minutes that
 * the service counts. `start` opens the task from the daily plan and sets the timer going, and
 * each test then ends the timing in another way. The endings are a lost reply, a screen that turns
 * off, a missing network, and giving up or leaving. Together they hold the timer to one rule: a
 * finished timing counts once, and an abandoned one not at all.
 */
import { dailyPlanRoute } from '@/features/supervisor/supervisorPages';
import { turnScreenOff } from '@/platform/screenOff';
import { deviceState, setDevice } from '@/platform/simulated/device';
import { back, push } from '@/shell';
import { askingAs } from '@server/asking';
import { greeted } from '@tests/greeted';
import { listen } from '@tests/listen';
import { loseReply } from '@tests/loseReply';
import { openApp, type App, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { screenText } from '@tests/screenText';
import { expect, it } from 'vitest';

/**
 * Returns with the timer already running. The options come last, so a test can replace the clock
 * or the stored greeting.
 */
async function start(options?: AppOptions) {
  const stored = greeted('2026/03/11');
  const app = await openApp({
    at: dailyPlanRoute,
    signedIn: '13800000005',
    now: '2026-03-11 13:00',
    stored,
    ...options,
  });
  await app.tap('综合笔记整理，去学习');
  await app.tap('开始');
  await app.tap('我已知晓');
  return app;
}
const time = ({ screen }: App) => screen.getByRole('timer').textContent.trim();

it('vibrates once, rests while it is hidden, and counts a timing once after a lost response', async () => {
  const app: App = await start({ answer: loseReply('updateNoteData', () => app) });
  await app.pass(1501_000);
  // The timer rests while another page covers it, so these ten minutes must not be counted.
  await push('/pages/AILearningAssistant/intro/intro');
  await app.pass(600_000);
  await back();
  await app.pass(400);
  // 1501 seconds are 25:01, and the 400 ms since the return don't yet make another second.
  expect(time(app)).toBe('25:01');
  await app.tap('结束');
  await app.screen.findByText(/计时已保留/);
  await app.reload();
  // Only whole minutes are kept for the next try, so the odd second is gone after the reload.
  expect(time(app)).toBe('25:00');
  await app.tap('继续');
  await app.pass(60_000);
  await app.tap('暂停');
  await app.tap('结束');
  // 25 minutes and one more make 26. The count stays at 1 although the timing was sent twice.
  expect(screenText(document.body)).toContain('专注时长 | 26 | min | 累计次数 | 1 | 次');
  // Going on from 25:00 after the reload must not set off a second vibration.
  expect(deviceState().calls.filter(({ name }) => name === 'vibrate')).toHaveLength(1);
  await push(dailyPlanRoute);
  await app.settle();
  // The longer report replaces the first one; added up, they would show 51 minutes.
  expect(app.screen.getByText('学习时长').nextElementSibling?.textContent).toMatch(/26\s*分钟/);
});

it('ends when the screen turns off, and stays paused when that report fails', async () => {
  const { answer, bodies } = listen('updateNoteData', () => Response.json({ code: 500 }));
  const app = await start({ answer });
  await app.pass(119_000);
  turnScreenOff();
  await app.screen.findByText(/提交失败/);
  // Five more seconds leave the display at 1:59, which proves that the timer is paused.
  await app.pass(5000);
  // 119 seconds contain one whole minute, so `useTime` is 1. The report is sent once and not
  // repeated by itself.
  expect([time(app), bodies]).toMatchObject(['1:59', [{ useTime: 1, taskType: 'note' }]]);
  expect(app.screen.getByRole('button', { name: '结束' })).toBeTruthy();
});

it('sends a timing that ended without a network by itself, when the daily plan is open again', async () => {
  // Starts at 23:30, so the 25 minutes end at 23:55, still on 11 March. The greeting is stored for
  // the 12th, the day on which the plan is opened again.
  const app = await start({ now: '2026-03-11 23:30', stored: greeted('2026/03/12') });
  await app.pass(25 * 60_000);
  await app.tap('暂停');
  setDevice({ network: 'none' });
  await app.tap('结束');
  expect(outcome(app)).toContain('计时已保留');
  await app.userBack();
  await app.tap('确定');
  // An hour takes the clock past midnight before the network returns.
  await app.pass(3_600_000);
  setDevice({ network: 'wifi' });
  // Leaving the daily plan and coming back shows it again, and this is what sends the kept timing.
  await push('/pages/AILearningAssistant/intro/intro');
  await app.userBack();
  await app.tap(/3月11日/);
  expect(app.screen.getByText('学习时长').nextElementSibling?.textContent).toMatch(/25\s*分钟/);
  const ask = askingAs(app.service, '13800000005');
  const asked = { studyDate: '2026-03-11' };
  // The minutes belong to the day on which they were studied, not to the day on which they were
  // sent.
  expect(await ask('GET /exam/api/exam/studyRecord/getByStudyDate', asked)).toMatchObject({
    data: { learnTime: 25 },
  });
});

it('reports nothing when the member gives up or leaves', async () => {
  const { answer, heard } = listen('updateNoteData');
  const app = await start({ answer });
  await app.tap('放弃');
  await app.tap('确定');
  expect(app.screen.getByText('准备开始')).toBeTruthy();
  // A second timing covers the other way out, which is leaving the page while the timer runs.
  await app.tap('开始');
  await app.tap('我已知晓');
  await app.userBack();
  expect(outcome(app)).toContain('计时正在进行中，确定要退出吗？');
  await app.tap('确定');
  // The outcome names the page without its leading slash. The empty list shows that neither exit
  // sent a report.
  expect([`/${outcome(app)}`, heard]).toEqual([dailyPlanRoute, []]);
});
