/*
 * The whole app is opened at the check-in page with the clock at 14 January 2026, and the tests
 * work it by tapping as a student would. One steps through the months and compares the calendar
 * with the requests that were sent. The other holds a ranking back until another tab is open.
 */
import { supervisorRoute } from '@/features/supervisor/supervisorPages';
import { listen } from '@tests/listen';
import { openApp, student, type AppOptions } from '@tests/openApp';
import { screenText } from '@tests/screenText';
import { expect, it } from 'vitest';

const open = (options?: AppOptions) =>
  openApp({ at: supervisorRoute('studyCheckIn'), signedIn: student, now: '2026-01-14 13:00', ...options });

it('asks for a past month by its last day and for no future month, and tells a failure from an empty month', async () => {
  // The current call is already in `heard` here, so a length of 2 fails just the request for
  // December.
  const { heard, answer } = listen('ContinueDays', () =>
    heard.length === 2 ? Response.json({ code: 500 }) : undefined,
  );
  const { tap, screen } = await open({ answer });
  const marked = () => screen.queryAllByRole('button', { name: /已打卡/ }).length;
  expect(marked()).toBeGreaterThan(5);
  // 1 January 2026 is a Thursday, so a week that begins on Monday has three blanks before it.
  expect(document.querySelectorAll('.blank')).toHaveLength(3);
  await tap('上个月');
  expect(screenText(document.body)).toMatch(/本月完成任务数 \| --.*2025年12月.*打卡记录加载失败/);
  await tap('下个月');
  await tap('下个月');
  // February 2026 begins on a Sunday, hence six blanks. It lies in the future, so no day is
  // marked.
  expect([marked(), document.querySelectorAll('.blank').length]).toEqual([0, 6]);
  // January is asked for again on the way back, but the step to February adds no fourth call.
  expect(heard.map((call) => call.split('today=')[1])).toEqual(['2026/01/14', '2025/12/31', '2026/01/14']);
});

it('never shows the late ranking of the other tab', async () => {
  let arrive = () => {};
  const late = new Promise<Response>((resolve) => {
    arrive = () => resolve(Response.json({ code: 200, data: [{ nickName: '迟到的人', studyTimeMin: 1 }] }));
  });
  const { tap, pass, screen } = await open({ answer: listen('studyTime', () => late).answer });
  await tap('查看排行榜');
  await tap('完成任务数');
  arrive();
  await pass(100);
  expect(screen.queryByText('迟到的人')).toBeNull();
  expect(screen.getByRole('row', { name: /知夏 \d+\s*个/ })).toBeTruthy();
});
