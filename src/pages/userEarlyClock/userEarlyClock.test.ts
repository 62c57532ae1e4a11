/*
 * Each test opens the clock-in page in the whole app, at a set time and against a simulated
 * service, then taps as a student would. The expected figures follow from the stored records, so a
 * clock-in that is lost, doubled or wrongly restarted shows in them. Later tests turn to the
 * reminder dialog and to when it may close without a question.
 */
import { setDevice } from '@/platform/simulated/device';
import { readDate } from '@/utils/dateUtils';
import { clockIns, reminders } from '@server/plan/clockIns';
import userEvent from '@testing-library/user-event';
import { listen } from '@tests/listen';
import { loseReply } from '@tests/loseReply';
import { openApp, student, teacher, type App, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { screenText } from '@tests/screenText';
import { expect, it, vi } from 'vitest';

const overview = '/pages/systemBg/earlyClock/earlyClock';

/**
 * 06:30 lies within the clock-in window. The options come last, so a test can replace the time,
 * the account or the answers.
 */
const openClockIn = (options?: AppOptions) =>
  openApp({
    at: '/pages/userEarlyClock/userEarlyClock',
    signedIn: student,
    now: '2026-03-09 06:30',
    ...options,
  });

/** The days in total, the streak and the points. */
const figures = ({ screen }: App) =>
  screen
    .getAllByRole('definition')
    .map(({ textContent }) => textContent.trim())
    .join(' ');

it("clocks in once for a double tap, and the ranking and the staff's overview agree", async () => {
  const app = await openClockIn({ signedIn: '13800000005' });
  expect(figures(app)).toBe('0 0 0');
  // With `delay: null` no timer runs between the clicks, so the second one comes while the first
  // clock-in is still under way.
  await userEvent.dblClick(app.screen.getByRole('button', { name: '打卡' }), { delay: null });
  await app.screen.findByText('打卡成功');
  await app.settle();
  expect(figures(app)).toBe('1 1 10');
  app.screen.getByText('已打卡');

  await app.tap('积分排行榜');
  expect(screenText(app.screen.getByRole('list', { name: '其他名次' }))).toMatch(/许念安\W+10$/);
  await app.shell.push(overview);
  await app.settle();
  expect(app.screen.queryByText(/许念安/)).toBeNull();
  await app.switchAccount(teacher);
  await app.reload();
  expect(app.screen.getByText(/许念安/).textContent).toContain('已打卡');
  // The number in the heading must equal the marks on the page. `getByText` throws if there is no
  // such text, so it needs no `expect`.
  app.screen.getByText(`打卡完成情况（${app.screen.getAllByText('已打卡').length}/24）`);
});

it('shows "--" and a failed ranking while offline, and then continues the existing record', async () => {
  const app = await openClockIn({ device: { network: 'none' } });
  expect(figures(app)).toBe('-- -- --');
  await app.tap('积分排行榜');
  app.screen.getByText('排行榜加载失败，请重试');
  await app.userBack();
  await app.tap('打卡');
  expect(outcome(app)).toBe('打卡失败，请稍后再试');
  setDevice({ network: 'wifi' });
  await app.tap('打卡');
  // The tap reads the record again, although its first load failed. Starting from nothing would
  // give "1 1 10" instead.
  expect(figures(app)).toBe('24 7 240');
});

it('finds a clock-in whose response was lost', async () => {
  // `app` has no value until the page is open, so it is handed over in a function that is called
  // later.
  const app: App = await openClockIn({ answer: loseReply('updateById', () => app) });
  await app.tap('打卡');
  // The save fails for the page, but the figures are loaded again afterwards and contain the
  // clock-in.
  await app.screen.findByText('已打卡');
  expect(figures(app)).toBe('24 7 240');
});

it('adds nothing to a clock-in from another phone', async () => {
  const app = await openClockIn();
  const punchTimeStamp = readDate('2026-03-09 06:00').getTime();
  // The record changes after the page has loaded it. A clock-in from this phone would end at 240
  // points, so 235 shows that nothing was added.
  app.service.store.of(clockIns).change(1, { points: 235, accrueDays: 24, runningDays: 7, punchTimeStamp });
  await app.tap('打卡');
  expect(figures(app)).toBe('24 7 235');
});

it("refuses outside the window, follows the day at midnight and after a night, and says the service's refusal", async () => {
  const late = { code: 400, success: false, msg: '打卡时间已过' };
  const app = await openClockIn({
    now: '2026-03-09 08:00:01',
    // Only the write is refused; for other requests the function returns nothing, and the record
    // still loads.
    answer: ({ method }) => (method === 'PUT' ? Response.json(late) : undefined),
  });
  await app.tap('打卡');
  app.screen.getByText('请在早上5:00-8:00期间完成打卡！');
  await app.tap('我知道了');
  // Stops 1 ms before 00:00:05, when the page must still show Monday. The next millisecond turns
  // it to Tuesday.
  await app.pass(readDate('2026-03-10 00:00:05').getTime() - Date.now() - 1);
  app.screen.getByText('星期一 | Monday');
  await app.pass(1);
  app.screen.getByText('星期二 | Tuesday');
  await app.tap('积分排行榜');
  // Sets the clock without running the timers in between, so the page has to notice the new day
  // when it is shown again.
  vi.setSystemTime(readDate('2026-03-11 05:00'));
  await app.userBack();
  app.screen.getByText('星期三 | Wednesday');
  await app.tap('打卡');
  expect(outcome(app)).toBe('打卡时间已过');
  // The refused clock-in adds neither a day nor points, and the streak is 0 after the days missed.
  expect(figures(app)).toBe('23 0 230');
});

it('saves one reminder, shows it again, and changes it even if it has failed to load', async () => {
  const app = await openClockIn({ signedIn: '13800000005', stored: { clientid: 'phone-1' } });
  for (const name of ['打卡提醒', '保存']) await app.tap(name);
  app.screen.getByText('请先选择时间');
  // Confirming the picker untouched takes 06:00, as the reopened dialog shows.
  for (const name of [/^提醒时间/, '确定', '保存']) await app.tap(name);
  expect(outcome(app)).toBe('保存成功');
  await app.tap('打卡提醒');
  app.screen.getByText('06:00');
  // Confirming the same time again is no change, so the first "取消" closes the dialog without a
  // question.
  for (const name of [/^提醒时间/, '确定', '取消', '打卡提醒', /^提醒时间/]) await app.tap(name);
  await userEvent.selectOptions(app.screen.getByLabelText('时'), '07', { delay: null });
  // Now the hour differs, and "取消" asks: once the editing goes on, once the change is dropped.
  for (const name of ['确定', '取消', '继续编辑', '取消', '放弃']) await app.tap(name);

  setDevice({ network: 'none' });
  // Opened offline, the dialog can't load the reminder and shows "--" for its time. The save must
  // still change the existing one, leaving a single row in the store.
  await app.tap('打卡提醒');
  setDevice({ network: 'wifi' });
  await app.tap(/^提醒时间\s*--/);
  await userEvent.selectOptions(app.screen.getByLabelText('时'), '07', { delay: null });
  for (const name of ['确定', '保存']) await app.tap(name);
  expect(outcome(app)).toBe('修改成功');
  expect(app.service.store.of(reminders).where({ stuOpenid: 'qrv100005' })).toMatchObject([
    { tipTime: '07:00', cid: 'phone-1' },
  ]);
});

it('asks about no reminder that the service has stored without a response', async () => {
  const app: App = await openClockIn({
    signedIn: '13800000005',
    answer: loseReply('punchClock/add', () => app),
  });
  for (const name of ['打卡提醒', /^提醒时间/, '确定', '保存']) await app.tap(name);
  await app.screen.findByText(/操作结果未确认/);
  await app.tap('取消');
  // The question whether to drop the change would be a dialog too, so none may be left after one
  // tap.
  expect(app.screen.queryByRole('dialog')).toBeNull();
});

it('closes the reminder without a question while it is being saved', async () => {
  // The promise never settles, so the save is still pending when "取消" is tapped.
  const app = await openClockIn({
    signedIn: '13800000005',
    answer: listen('punchClock/add', () => new Promise(() => {})).answer,
  });
  for (const name of ['打卡提醒', /^提醒时间/, '确定', '保存', '取消']) await app.tap(name);
  expect([app.screen.queryByRole('dialog'), outcome(app)]).toEqual([null, '操作结果未确认，请稍后查看']);
});
