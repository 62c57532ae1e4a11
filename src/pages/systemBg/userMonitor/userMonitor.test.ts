/*
 * Opens the staff page with the figures over all students in a simulated app, and checks its
 * charts, lists, copying and access. `listen` records the requests whose URL contains the given
 * text. Where its reply is undefined, the simulated service answers as usual.
 */
import { listen } from '@tests/listen';
import { administrator, openApp, teacher, type AppOptions } from '@tests/openApp';
import { pickRange } from '@tests/pickRange';
import { expect, it, vi } from 'vitest';
import { noPermissionText } from '@/features/staff/role';

const open = (options: AppOptions = {}) =>
  openApp({
    at: '/pages/systemBg/userMonitor/userMonitor',
    signedIn: administrator,
    now: '2026-03-20 00:30',
    ...options,
  });

it('starts with the five days up to yesterday, offers no later day, and empties a chart whose range failed', async () => {
  // `pop` takes from the end: the first range gets the usual answer, the second gets the failure,
  // and the reload finds the array empty and so gets the usual answer again.
  const replies = [Response.json({ code: 500 }), undefined];
  const { heard, answer } = listen('getAddedCount', () => replies.pop());
  const app = await open({ answer });
  await app.tap('2026-03-15 至 2026-03-19');
  expect(app.screen.getByLabelText('日').lastElementChild?.textContent).toBe('19日');
  await app.tap('取消');
  await pickRange(app, '17', '17');
  expect(heard).toEqual([
    'getAddedCount startTime=2026-03-15 endTime=2026-03-19',
    'getAddedCount startTime=2026-03-17 endTime=2026-03-17',
  ]);
  expect(app.screen.queryByRole('img', { name: /^每日新增/ })).toBeNull();
  app.screen.getByRole('img', { name: /^匹配辅导老师的学员数量：2026-03-17 \d+$/ });
  await app.tap('重新加载');
  app.screen.getByRole('img', { name: /^每日新增用户数量：2026-03-17 \d+$/ });
});

it('requests a list again only while it has failed or is empty', async () => {
  const replies = [Response.json({ code: 200, data: [] }), Response.json({ code: 500 })];
  const { heard, answer } = listen('getStudyTimeOfTD', () => replies.pop());
  const { screen, tap } = await open({ answer });
  await tap('学习时长监测');
  screen.getByText('加载失败，请稍后再试！');
  // The tap above got the failure ("--"). The next taps get the empty list (0) and the usual list
  // (27), and the last two request nothing, so five taps make three requests.
  for (const count of ['--', '0', '27', '27']) {
    screen.getByText(`最近三天用户学习时长（${count}人）`);
    await tap('学习时长监测');
  }
  expect(heard).toHaveLength(3);
});

it('copies the account id when a name is tapped', async () => {
  const { screen, tap } = await open();
  await tap('做题数量监测');
  const copy = vi.spyOn(navigator.clipboard, 'writeText');
  await tap('林知夏');
  await screen.findByText('已复制用户openid');
  expect(copy).toHaveBeenCalledExactlyOnceWith('qrv100001');
});

it('refuses a teacher', async () => {
  // "Count" occurs in the paths of both charts, so an empty `heard` shows that neither was
  // requested.
  const { heard, answer } = listen('Count');
  (await open({ signedIn: teacher, answer })).screen.getByText(noPermissionText);
  expect(heard).toEqual([]);
});
