import { listen } from '@tests/listen';
import { loseReply } from '@tests/loseReply';
import { administrator, openApp, student, teacher, type App, type AppOptions } from '@tests/openApp';
import { expect, it } from 'vitest';
import { noPermissionText } from '@/features/staff/role';

const openList = (options: AppOptions = {}) =>
  openApp({ at: '/pages/systemBg/AIAnswerQueAuth/AIAnswerQueAuth', signedIn: administrator, ...options });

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
  await app.tap('下一页');
  app.screen.getByText('当前已经是最后一页了');
  expect(rows(app)).toEqual([]);
});

it('grants once after a double tap, to the account in the field, and shows it first', async () => {
  const app = await openList();
  await search(app, 'qrv100001');
  await app.tap('编辑');
  await app.type('用户openid', ' qrv100005 ');
  await app.tap('月卡');
  const confirm = app.screen.getByText('确认');
  confirm.click();
  confirm.click();
  await app.settle();
  app.screen.getByText('开通成功');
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

it('closes the dialog and shows the newest change after a grant without a reply', async () => {
  const app: App = await openList({ answer: loseReply('addAuth', () => app) });
  await search(app, '138');
  await app.tap('添加用户');
  await app.type('用户openid', 'qrv100004');
  await app.tap('确认');
  await app.screen.findByText(/开通结果未确认/);
  await app.screen.findByText('用户：qrv100004');
  expect(app.screen.queryByRole('dialog')).toBeNull();
});

it("closes the row's membership and keeps the search", async () => {
  const app = await openList();
  await search(app, 'qrv100001');
  await app.tap('编辑');
  await app.type('用户openid', 'qrv100005');
  await app.tap('关闭会员');
  app.screen.getByText('修改成功');
  expect(rows(app)).toEqual([
    expect.stringMatching(/qrv100001.*已结束.*2026-03-09 08:05 - 2026-03-09 08:05/),
  ]);
});

it.each([teacher, student])('refuses %s without asking for the list', async (signedIn) => {
  const asked = listen('aiAnswerQueAuth');
  const { screen } = await openList({ signedIn, answer: asked.answer });
  screen.getByText(noPermissionText);
  expect(asked.heard).toEqual([]);
});
