/*
 * Checks how administrators look up, grant and close memberships, and that other roles are turned
 * away. The tests act through the page and read the result from its rows, where each row shows an
 * account with the start and end of its membership. Some change the service's store after the list
 * has loaded, to play a colleague who works at the same time. Others lose a reply, to see that a
 * retry grants nothing twice. The expected dates count from a fixed clock at 2026-03-09 08:05.
 */
import { allowances } from '@server/exam/answering/allowance';
import { listen } from '@tests/listen';
import { loseReply } from '@tests/loseReply';
import { administrator, openApp, student, teacher, type App, type AppOptions } from '@tests/openApp';
import { expect, it, vi } from 'vitest';
import { noPermissionText } from '@/features/staff/role';

const openList = (options: AppOptions = {}) =>
  openApp({ at: '/pages/systemBg/AIAnswerQueAuth/AIAnswerQueAuth', signedIn: administrator, ...options });

/**
 * Gives an empty array when there are no rows, where `getAllByRole` would throw.
 */
const rows = ({ screen }: App) => screen.queryAllByRole('listitem').map((row) => row.textContent);

async function search({ type, tap }: App, words: string): Promise<void> {
  await type('要查询的用户', words);
  await tap('查询');
}

it('pages and searches, and does not page past an empty list', async () => {
  const app = await openList();
  expect(rows(app)).toHaveLength(10);
  await app.tap('下一页');
  expect(rows(app).at(-1)).toContain('用户：qrv100005');
  await search(app, 'nobody');
  // A search without a hit has no next page, so the tap must only show the notice.
  await app.tap('下一页');
  app.screen.getByText('当前已经是最后一页了');
  expect(rows(app)).toEqual([]);
});

it('grants once after a double tap, to the account in the field, and shows it first', async () => {
  const app = await openList();
  await search(app, 'qrv100001');
  await app.tap('编辑');
  // The row belongs to qrv100001, but the grant must follow the field, without the spaces around
  // it.
  await app.type('用户openid', ' qrv100005 ');
  await app.tap('月卡');
  const confirm = app.screen.getByText('确认');
  // The clicks follow each other without settling in between, so the second one comes while the
  // first request is still open.
  confirm.click();
  confirm.click();
  await app.settle();
  app.screen.getByText('开通成功');
  // A month card lasts 30 days, from 9 March to 8 April. A second grant would have moved the end
  // further.
  expect(rows(app)[0]).toMatch(/qrv100005.*会员：2026-03-09 08:05 - 2026-04-08 08:05/);
});

it('keeps the dialog open for an empty or unknown account, and says why', async () => {
  const { screen, tap, type } = await openList();
  await tap('添加用户');
  await tap('确认');
  screen.getByText('请先填写用户openid');
  await type('用户openid', 'nobody');
  await tap('确认');
  screen.getByText('开通失败，请重试！');
  screen.getByText('该用户不存在，请核对openid');
});

// The first confirmation grants the preselected week, but its reply is lost. Changing that grant
// to a month ends it 30 days from now, not 37. Sending the same week again ends it after 7 days,
// not 14.
it.each([
  [['月卡', '确认', '修改上一条'], '2026-04-08'],
  [['周卡', '确认'], '2026-03-16'],
])('grants one membership when its reply is lost, and the retry taps %j', async (taps, end) => {
  // `app` has no value until the page has opened, so the arrow puts off reading it. The type is
  // written out because the initializer refers to the variable itself.
  const app: App = await openList({ answer: loseReply('addAuth', () => app) });
  await app.tap('添加用户');
  await app.type('用户openid', 'qrv100004');
  await app.tap('确认');
  await app.screen.findByText(/开通结果未确认/);
  await app.settle();
  for (const name of taps) await app.tap(name);
  app.screen.getByText('开通成功');
  expect(app.screen.queryByRole('dialog')).toBeNull();
  expect(rows(app)[0]).toContain(`会员：2026-03-09 08:05 - ${end} 08:05`);
});

it('does not grant when the dialog is opened again after a lost request was cancelled', async () => {
  // The request itself fails here, so the page cannot know whether the service received it.
  const { bodies, answer } = listen('addAuth', () => Promise.reject(new TypeError('lost')));
  const app = await openList({ answer });
  await search(app, 'qrv100001');
  for (const name of ['编辑', '确认', '取消', '编辑']) await app.tap(name);
  // Reopening the dialog must not resend the grant by itself, not even after a minute.
  await app.pass(60_000);
  expect(bodies).toHaveLength(1);
});

it('does not extend a membership that a colleague has granted after the list had loaded', async () => {
  const app = await openList();
  await search(app, 'qrv100005');
  const endTimer = Date.parse('2026-04-08T08:05+08:00');
  const { store } = app.service;
  // The loaded row still shows the account as it was before this change.
  store.of(allowances).change(store.of(allowances).find({ userOpenid: 'qrv100005' })?.id ?? 0, { endTimer });
  await app.tap('编辑');
  await app.tap('确认');
  app.screen.getByText('没有重复开通');
  app.screen.getByText(/已是会员，有效期至2026-04-08 08:05/);
  await app.tap('取消');
  await app.tap('编辑');
  // The reopened dialog knows the colleague's grant, so confirming is now a deliberate extension:
  // 7 days after 8 April is 15 April.
  await app.tap('确认');
  expect(rows(app)[0]).toContain('- 2026-04-15 08:05');
});

it('does not close a membership that was extended after the list had loaded', async () => {
  const app = await openList();
  const allowance = app.service.store.of(allowances).find({ userOpenid: 'qrv100001' });
  await search(app, 'qrv100001');
  // The change comes after the search, so the page asks to close a membership whose end it no
  // longer knows.
  app.service.store
    .of(allowances)
    .change(allowance?.id ?? 0, { endTimer: Date.parse('2027-03-09T08:05+08:00') });
  await app.tap('编辑');
  await app.tap('关闭会员');
  await app.tap('确定');
  app.screen.getByText('内容已在别处修改，请确认后再操作');
  // The refusal also refreshes the row, which shows the new end and is still a member.
  expect(rows(app)).toEqual([expect.stringMatching(/VIP.*- 2027-03-09 08:05/)]);
});

it("closes the row's membership once staff have agreed to the loss of its days, and keeps the search", async () => {
  const app = await openList();
  await search(app, 'qrv100001');
  const running = rows(app);
  await app.tap('编辑');
  // Typing another account must not redirect the closing, which applies to the row that was
  // opened.
  await app.type('用户openid', 'qrv100005');
  await app.tap('关闭会员');
  app.screen.getByText('qrv100001 的会员还剩18天，关闭后立即失效，确定关闭吗？');
  await app.tap('不关闭');
  expect(rows(app)).toEqual(running);
  await app.tap('关闭会员');
  await app.tap('确定');
  app.screen.getByText('修改成功');
  // Closing sets the end to the present minute, so no day is left.
  const closed = [expect.stringMatching(/qrv100001.*已结束.*2026-03-09 08:05 - 2026-03-09 08:05/)];
  expect(rows(app)).toEqual(closed);

  // A phone whose clock is slow says the same.
  vi.setSystemTime(Date.now() - 5000);
  // The end now lies a few seconds ahead of the phone's clock, yet the row must still read as
  // ended.
  await app.tap('查询');
  expect(rows(app)).toEqual(closed);
});

it.each([teacher, student])('refuses %s without asking for the list', async (signedIn) => {
  const asked = listen('aiAnswerQueAuth');
  const { screen } = await openList({ signedIn, answer: asked.answer });
  screen.getByText(noPermissionText);
  // The role is checked before loading, so no request leaves the page.
  expect(asked.heard).toEqual([]);
});
