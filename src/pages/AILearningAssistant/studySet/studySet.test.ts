/*
 * The settings page is driven through the app while a listener on `updateByIdToUser` records,
 * fails, loses or holds the saves. The tests compare three places: the bodies that were sent, the
 * member record that the phone keeps, and what the page shows. Changes made directly in the
 * service's store stand for another phone.
 */
import { readMember } from '@/features/supervisor/memberRecord';
import { supervisorRoute } from '@/features/supervisor/supervisorPages';
import { members } from '@server/plan/supervisor/members';
import { listen } from '@tests/listen';
import { loseReply } from '@tests/loseReply';
import { openApp, student, type App, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { screenText } from '@tests/screenText';
import { expect, it } from 'vitest';

const open = (options?: AppOptions) =>
  openApp({ at: supervisorRoute('studySet'), signedIn: student, ...options });
const onScreen = () => screenText(document.body);

it('says that a save has failed, and sends it again on a second tap', async () => {
  // The first save fails, and returning undefined leaves later ones to the simulated service.
  const { bodies, heard, answer } = listen('updateByIdToUser', () =>
    heard.length === 1 ? Response.json({ code: 500 }) : undefined,
  );
  const app = await open({ answer });
  await app.tap(/^学习强度/);
  await app.tap('每日学习 7-9 h');
  await app.tap('每日学习 3-5 h');
  expect(outcome(app)).toBe('更新失败，请稍后再试');
  await app.tap('每日学习 3-5 h');
  expect([outcome(app), readMember()?.studyIntensity]).toEqual(['更新成功', 1]);
  // Both bodies carry intensity 1, the first entry of the list. The tap on 7-9 h has therefore
  // sent nothing, and the second tap on 3-5 h was not taken for an unchanged choice.
  expect(bodies).toEqual([1, 2].map(() => ({ id: 1, studyIntensity: 1 })));
});

it('saves the notices and the mode, and shows what another phone has saved', async () => {
  const { answer, bodies } = listen('updateByIdToUser');
  const app = await open({ answer });
  await app.tap(/^督学频率/);
  await app.tap('8：00');
  // Going back with an unsaved time raises a question. The first answer returns to the editing, so
  // the save that follows still has the chosen time.
  await app.userBack();
  for (const name of ['继续编辑', '确认更新']) await app.tap(name);
  // Another phone may have changed the frequency, which was not touched here.
  expect(bodies).toEqual([{ id: 1, superviseTime: '08:00' }]);
  await app.tap('一天三次');
  await app.tap('确认更新');
  await app.userBack();
  expect(onScreen()).not.toContain('督学时间');
  await app.tap('从头学习');
  await app.tap(/^跟随直播/);
  expect(onScreen()).toMatch(/当前直播知识点为 \| 数学:.+逻辑:/);
  await app.tap('确认更新');
  // Three times a day is frequency 2, which has no time of its own, so saving it empties
  // `superviseTime`.
  expect(readMember()).toMatchObject({ superviseTime: '', subjectDaos: [{ mode: 1 }, { mode: 1 }] });

  // The store changes without the app's knowledge, and the reload must show intensity 2 instead of
  // the cached value.
  app.service.store.of(members).change(1, { studyIntensity: 2 });
  await app.reload();
  expect(onScreen()).toMatch(/中强度.*跟随直播.*一天三次/);
});

it('drops no chosen time when another phone has changed the frequency', async () => {
  const app = await open();
  await app.tap(/^督学频率/);
  await app.tap('8：00');
  // This happens between the choice of a time and its save, so the 8:00 was chosen for a frequency
  // that no longer holds.
  app.service.store.of(members).change(1, { superviseFrequency: 2, superviseTime: '' });
  await app.tap('确认更新');
  expect(outcome(app)).toBe('督学通知已在别处修改，请重新选择');
  await app.tap('三天一次');
  await app.tap('确认更新');
  // The time was not tapped a second time, so 08:00 must have outlasted the refusal.
  expect(readMember()).toMatchObject({ superviseFrequency: 3, superviseTime: '08:00' });
});

it('asks about no choice that the service has stored without a response', async () => {
  // `app` is read inside a function because it has no value until `openApp` has resolved, and the
  // listener is needed before that.
  const app: App = await open({ answer: loseReply('updateByIdToUser', () => app) });
  await app.tap(/^督学频率/);
  await app.tap('一天三次');
  await app.tap('确认更新');
  await app.screen.findByText(/操作结果未确认/);
  await app.tap('关闭督学通知');
  // The save did reach the service. Once the page knows this, the choice no longer counts as
  // unsaved and closing needs no question.
  expect(app.screen.queryByRole('dialog')).toBeNull();
  expect(onScreen()).toContain('一天三次');
});

it('closes the notices without a question while they are being saved', async () => {
  // A promise that never settles keeps the save under way for the rest of the test.
  const app = await open({ answer: listen('updateByIdToUser', () => new Promise(() => {})).answer });
  for (const name of [/^督学频率/, '一天三次', '确认更新', '关闭督学通知']) await app.tap(name);
  expect([app.screen.queryByRole('dialog'), outcome(app)]).toEqual([null, '操作结果未确认，请稍后查看']);
});
