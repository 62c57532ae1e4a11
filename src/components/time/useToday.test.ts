/*
 * Opens whole pages shortly before midnight on a simulated clock and lets minutes pass, to check
 * that what depends on the day changes by itself. Nothing reloads or reopens a page in between, so
 * a changed text has to come from the page's own sense of the day.
 */
import { administrator, openApp, student } from '@tests/openApp';
import { screenText } from '@tests/screenText';
import { expect, it } from 'vitest';

const ONE_MINUTE = 60_000;

it.each([
  ['/pages/messageList/messageList', '课程提醒 | 21:58', '课程提醒 | 昨天'],
  ['/pages/practiceNew/practiceNew', '11 | 分钟 | 学习时长', '0 | 分钟 | 学习时长'],
  ['/pages/practice/studyData/studyData', '今日：数学4题', '03.09：数学4题，逻辑4题；今日：数学0题'],
  ['/pages/practice/practiceRank/practiceRank', '12 | 林知夏 | 8', '300+ | 林知夏 | 0'],
  ['/pages/AILearningAssistant/studyCheckIn/studyCheckIn', '[3月9日，今天', '[3月10日，今天'],
  ['/pages/systemBg/earlyClock/earlyClock', '打卡完成情况（13/23）', '打卡完成情况（0/23）'],
])('%s is right again when midnight passes', async (at, before, after) => {
  const signedIn = at.includes('systemBg') ? administrator : student;
  // The first minute ends at 23:59:05, still the old day. The second ends at 00:00:05, exactly
  // when `useToday` ticks, since it runs five seconds late.
  const app = await openApp({ at, signedIn, now: '2026-03-09 23:58:05' });
  await app.pass(ONE_MINUTE);
  expect(screenText(document.body)).toContain(before);
  await app.pass(ONE_MINUTE);
  expect(screenText(document.body)).toContain(after);
});

it('moves the calendar of live classes on to the new day', async () => {
  const { screen, pass } = await openApp({
    at: '/pages/teach/liveList/liveList?largeCategory=MPACC',
    signedIn: student,
    now: '2026-03-09 23:59:05',
  });
  const chosen = () => screen.getByRole('button', { pressed: true, current: 'date' }).textContent;
  expect(chosen()).toContain('09');
  await pass(ONE_MINUTE);
  expect(chosen()).toContain('10');
  expect(document.querySelector('time')?.textContent).toMatch('03-10');
});

it('tells a student without essay credits so once a day, though the tab stays open', async () => {
  const { screen, pass, userBack } = await openApp({
    at: '/pages/essayCorrect/essayCorrect',
    signedIn: '13800000005',
    now: '2026-03-09 23:58:05',
  });
  screen.getByRole('dialog', { name: '写作批改' });
  // The first dialog has to be closed here, or the last check would find it instead of a new one.
  await userBack();
  await pass(ONE_MINUTE);
  expect(screen.queryByRole('dialog')).toBeNull();
  await pass(ONE_MINUTE);
  screen.getByRole('dialog', { name: '写作批改' });
});
