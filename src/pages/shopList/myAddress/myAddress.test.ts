/*
 * Works through the address book as its user does, adding, editing, choosing a default and
 * deleting, and compares the cards on screen with the store. The teacher starts with an empty book
 * and the student with two addresses, which decides who signs in for a test. Several tests break
 * or delay a save, since what was typed must survive and no address may be added twice.
 */
import { addresses } from '@server/store/addresses';
import { holdCall } from '@tests/holdCall';
import { loseReply } from '@tests/loseReply';
import { openApp, student, teacher, type App } from '@tests/openApp';
import userEvent from '@testing-library/user-event';
import { expect, it } from 'vitest';
import { setDevice } from '@/platform/simulated/device';

const at = '/pages/shopList/myAddress/myAddress?paths=1';
/**
 * getAllByRole throws when there is no card, so an empty book is checked by its text instead.
 */
const cards = ({ screen }: App) => screen.getAllByRole('listitem').map((card) => card.textContent);

async function pickRegion({ screen, tap }: App): Promise<void> {
  await tap('省/市/区');
  // With delay null, user-event does not wait on a timer between its steps.
  const user = userEvent.setup({ delay: null });
  await user.selectOptions(await screen.findByLabelText('省'), '浙江省');
  // No city is picked: choosing the province already sets its first one, 杭州市, whose districts are
  // then on offer.
  await user.selectOptions(screen.getByLabelText('区'), '西湖区');
  await tap('确定');
}

it('adds an address with a region from the wheels, and keeps the form through a failure', async () => {
  const app = await openApp({ at, signedIn: teacher });
  const { screen, tap, type } = app;
  expect(screen.getByText('暂无收货地址')).toBeTruthy();
  await tap('添加收货地址');
  await type('姓名', '周岚');
  await type('手机号码', '13800000002');
  await type('详细地址', '文三路 8 号');
  // The region is still missing here, so this save is turned down before the network plays a part.
  await tap('保存');
  expect(screen.getByText('请将信息填写完整')).toBeTruthy();

  await pickRegion(app);
  setDevice({ network: 'none' });
  await tap('保存');
  expect(screen.getByText('添加失败，请稍后再试')).toBeTruthy();
  setDevice({ network: 'wifi' });
  // Nothing is typed again after the failure, so the saved card proves that the form kept its
  // contents.
  await tap('保存');
  expect(cards(app)).toEqual([expect.stringContaining('浙江省杭州市西湖区文三路 8 号')]);
  // The store keeps the three parts of the region separated by slashes, while the card joins them.
  expect(app.service.store.of(addresses).find({ name: '周岚' })?.address).toBe('浙江省/杭州市/西湖区');
});

it('finishes an address whose reply was lost by itself, and begins an empty form for the next one', async () => {
  const app: App = await openApp({ at, signedIn: teacher, answer: loseReply('userAddress/add', () => app) });
  await app.tap('添加收货地址');
  await app.type('姓名', '周岚');
  await app.type('手机号码', '13800000002');
  await app.type('详细地址', '文三路 8 号');
  await pickRegion(app);
  await app.tap('保存');
  await app.screen.findByText(/操作结果未确认/);
  await app.reload();
  // The store had saved the address although its reply was lost. Opening the form again finishes
  // the unconfirmed attempt without a tap on 保存, and the count of 1 shows that no copy was made.
  expect(cards(app)).toEqual([expect.stringContaining('文三路 8 号')]);
  await app.tap('添加收货地址');
  await app.pass(1000);
  expect(app.screen.getByText('添加成功')).toBeTruthy();
  expect(cards(app)).toHaveLength(1);
  expect(app.screen.getByLabelText<HTMLInputElement>('详细地址').value).toBe('');
  expect(app.screen.getByText('省/市/区')).toBeTruthy();
});

it('stays open over what was typed while the address was being saved', async () => {
  // app is declared on the next line; the function reads it only when called, after it has its
  // value.
  const { answer, release } = holdCall('updateById', () => app);
  const app: App = await openApp({ at, signedIn: student, answer });
  await app.tap('编辑：林建平');
  await app.type('详细地址', '枫林路 20 号');
  await app.tap('保存');
  // Typed while the first save is held back. Its late reply confirms number 20, so closing the
  // form then would throw away number 21.
  await app.type('详细地址', '枫林路 21 号');
  release();
  await app.settle();
  expect(app.screen.queryByText('更新成功')).toBeNull();
  await app.tap('保存');
  expect(app.screen.getByText('更新成功')).toBeTruthy();
  expect(cards(app)).toContainEqual(expect.stringContaining('枫林路 21 号'));
});

it('moves a new default to the top, shows after an edit the one that another phone has chosen since, and deletes after asking', async () => {
  const app = await openApp({ at, signedIn: student });
  app.screen.getByRole('switch', { name: '默认地址：林建平' }).click();
  await app.settle();
  expect(cards(app)).toEqual([
    expect.stringMatching(/林建平.*已设默认/),
    expect.stringMatching(/林知夏.*设置默认/),
  ]);
  await app.tap('编辑：林建平');
  await app.type('详细地址', '枫林路 20 号');
  const book = app.service.store.of(addresses);
  // Stands for the other phone: it moves the default in the store while the edit form still holds
  // the old state. Saving the edit must not take the default back.
  for (const { id, name } of book.where({ userOpenid: 'qrv100001' }))
    book.change(id, { ifDefault: name === '林知夏' ? 1 : 0 });
  await app.tap('保存');
  expect(cards(app)).toEqual([
    expect.stringMatching(/林知夏.*已设默认/),
    expect.stringMatching(/岳麓区枫林路 20 号.*设置默认/),
  ]);
  await app.tap('删除：林知夏');
  await app.tap('确定');
  expect(cards(app)).toHaveLength(1);
});

it('shows an address that is being edited to no other account', async () => {
  const app = await openApp({ at, signedIn: student });
  await app.tap('编辑：林建平');
  await app.switchAccount(teacher);
  expect(app.screen.getByText('暂无收货地址')).toBeTruthy();
  expect(app.screen.queryByLabelText('姓名')).toBeNull();
});

it('leaves a checkout no address that was deleted in the book', async () => {
  const app = await openApp({ at: '/pages/shopList/shopDetail/shopDetail?id=6', signedIn: student });
  await app.tap('立即购买');
  // The product page and its open panel both have this text; the last one is the panel's.
  app.screen.getAllByText('立即购买').at(-1)?.click();
  await app.settle();
  await app.tap('林知夏');
  await app.tap('删除：林知夏');
  await app.tap('确定');
  await app.userBack();
  // The deleted address was the one chosen for the checkout, which now has to fall back on the one
  // that is left.
  expect(app.screen.getByRole('button', { name: /林建平/ })).toBeTruthy();
});
