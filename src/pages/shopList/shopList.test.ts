/*
 * Drives the shop from the product list to the checkout and the payment, by tapping what a
 * customer sees. Most purchases go through a dialog whose confirm button bears the same words as
 * the button that opened it, so the helpers look inside the dialog. What the checkout receives is
 * read from the address of the page on top of the stack. The tests cover guests, sold-out
 * variants, limits of the count and the prices of the three buying modes.
 */
import { listen } from '@tests/listen';
import { openApp, student, type App } from '@tests/openApp';
import { within } from '@testing-library/dom';
import { expect, it } from 'vitest';
import { setDevice } from '@/platform/simulated/device';
import { jsonArg } from '@/utils/json';

const productPage = (id: number) => `/pages/shopList/shopDetail/shopDetail?id=${id}`;
/**
 * Throws when no dialog is open, so each use also checks that there is one.
 */
const sheet = ({ screen }: App) => within(screen.getByRole('dialog'));
const sentRequest = ({ shell }: App) => jsonArg(shell.stack.value.at(-1)?.query.orderDetail);

async function confirm(app: App, name: string): Promise<void> {
  // The page behind the dialog can show the same words, and a search of the whole screen would
  // then find two matches.
  sheet(app).getByText(name).click();
  await app.settle();
}

it('lets a guest retry the list and open a product, but not buy it', async () => {
  const groups = listen('getPtOrderList');
  const app = await openApp({
    at: '/pages/shopList/shopList',
    device: { network: 'none' },
    answer: groups.answer,
  });
  // A list that failed to load must not claim that the shop has no products.
  expect(app.screen.queryByText('暂无课程产品')).toBeNull();
  setDevice({ network: 'wifi' });
  await app.tap('重新加载');
  await app.tap('考研英语（二）核心词汇卡');
  await app.tap('发起拼团');
  await confirm(app, '发起拼团');
  expect(app.screen.getByText('请先登录')).toBeTruthy();
  // The guest was stopped without a request for the open groups.
  expect(groups.heard).toEqual([]);
});

it('sells no sold-out variant, although it is the first', async () => {
  const app = await openApp({ at: productPage(2), signedIn: student });
  await app.tap('立即购买');
  await confirm(app, '立即购买');
  expect(app.screen.getByText('库存不足，该规格已售罄')).toBeTruthy();
  // The loose-leaf variant is chosen first, so the refused tap on the sold-out one must leave that
  // choice in place. The request below proves it.
  await app.tap('逻辑真题 活页版');
  await app.tap('逻辑真题 平装版');
  expect(app.screen.getByText('库存为0，无法选择！')).toBeTruthy();
  await app.tap('增加');
  await confirm(app, '立即购买');
  expect(sentRequest(app)).toMatchObject({
    orderItemDaoList: [{ productAttr: '逻辑真题 活页版', productPrice: 56, buyCount: 2, postage: 8 }],
  });
});

it('keeps the count between 1 and the stock, and shows the new stock after a purchase', async () => {
  const app = await openApp({ at: productPage(5), signedIn: student });
  await app.tap('立即购买');
  await app.tap('减少');
  expect(app.screen.getByText('不能再减少了')).toBeTruthy();
  // The count starts at 1 and cannot rise, since one piece is in stock.
  await app.tap('增加');
  expect(app.screen.getByText('不能再增加了')).toBeTruthy();
  await confirm(app, '立即购买');
  await app.tap('确认支付');
  // Two steps back lead to the product page, which must replace the stock of 1 that it showed
  // before.
  await app.userBack();
  await app.userBack();
  expect(app.screen.getByText('库存 0')).toBeTruthy();
});

const group = { isPt: 'true', peopleNumber: 3 };
it.each([
  ['原价购买', '立即购买', 45, { isPt: 'false' }],
  ['发起拼团', '发起拼团', 35, { ...group, isSponsor: 1, ptOrdersn: '', surplusnum: 3 }],
  ['拼团', '参加拼团', 35, { ...group, isSponsor: 0, ptOrdersn: '77', surplusnum: 1 }],
])('shows and sends the price of the mode behind %s', async (opener, button, productPrice, shopDetail) => {
  // One open group with a single place left, which the third case joins.
  const data = [{ orderSn: '77', nickName: '陈一鸣', surplusNum: 1 }];
  const { answer } = listen('getPtOrderList', () => new Response(JSON.stringify({ code: 200, data })));
  const app = await openApp({ at: productPage(4), signedIn: student, answer });
  await app.tap(opener);
  expect(sheet(app).getByText(String(productPrice))).toBeTruthy();
  await confirm(app, button);
  expect(sentRequest(app)).toEqual({
    orderItemDaoList: [expect.objectContaining({ productId: 4, productPrice })],
    shopDetail,
    shopCartList: [],
  });
});
