// The planner's chart with a week of 60 tasks: how soon it is painted, and how smoothly the weeks are swiped.
import type { Route } from 'playwright-core';
import { getPlanWeek, parsePlanDate } from '../../src/utils/planCalendar';
import { storeLogin, type App } from '../../e2e/browser';
import { ms, type Group, type Row } from '../rows';
import { openSlowPhone, type SlowPhone } from '../slowPhone';

const TASKS = 60;
const WEEK = 7 * 86_400_000;
const block = '.chart .block';

export default { title: 'In the planner', measure } satisfies Group;

/** Answers for any week with tasks that are spread over its days and overlap in part. No two neighbouring weeks are alike. */
function answerFullWeek(route: Route): Promise<void> {
  const thatDay = parsePlanDate(new URL(route.request().url()).searchParams.get('thatDay'));
  const shift = Math.floor((thatDay?.getTime() ?? 0) / WEEK) % 4;
  const tasks = Array.from({ length: TASKS }, (_, index) => ({
    taskName: `任务 ${index + shift}`,
    startTime: `${7 + Math.floor(index / 4)}:${shift}0`,
    continueTime: 60 + 30 * ((index + shift) % 4),
    taskType: (index + shift) % 4,
    finish: (index + shift) % 3 === 0,
  }));
  const records = getPlanWeek(thatDay ?? new Date()).days.map(({ id }, weekday) => ({
    planDate: id,
    stuAllgoal: tasks.filter((_, index) => index % 7 === weekday),
  }));
  return route.fulfill({ json: { code: 200, data: { records } } });
}

async function swipeWeek({ page }: SlowPhone, y: number): Promise<void> {
  const session = await page.context().newCDPSession(page);
  await session.send('Input.synthesizeScrollGesture', {
    x: 340,
    y: y + 20,
    xDistance: -220,
    gestureSourceType: 'touch',
  });
  await page.waitForTimeout(600);
}

async function measure(app: App): Promise<Row[]> {
  const phone = await openSlowPhone([block]);
  const { page } = phone;
  await storeLogin(phone, app);
  await page.route('**/getStuThisWeekData*', answerFullWeek);
  await page.goto(`${app.address}/#/pages/guihua/guihua`);
  await page.getByRole('button', { name: '切换视图' }).tap();
  await page.getByRole('button', { name: '表格视图' }).tap();
  const painted = await phone.painted(block);
  const answered = await page.evaluate(() => {
    const request = performance
      .getEntriesByType('resource')
      .find(({ name }) => name.includes('getStuThisWeekData'));
    return request ? request.startTime + request.duration : NaN;
  });
  // The strip is located before the measurement, because Playwright's script for that blocks the page for over 50 ms.
  const { y = 0 } = (await page.locator('.week-strip .track').boundingBox()) ?? {};
  await page.waitForTimeout(1000);
  const firstWeek = page.url();
  const longestFrame = await phone.longestFrame(() => swipeWeek(phone, y));
  if (page.url() === firstWeek) throw new Error('The swipe did not change the week.');
  await phone.close();
  return [
    ms(`from the response to the painted chart of ${TASKS} tasks`, painted - answered, 300),
    ms('the longest frame of a swipe to the next week', longestFrame, 50),
  ];
}
