/*
 * Takes the checkout page from its orderDetail argument to a paid, cancelled or refused order, and
 * checks the screen, the page stack and the orders in the store together. openCheckout starts the
 * app with one item and a signed-in student; a test then makes its choices, pays, and disturbs the
 * run with a lost reply, a missing network, a silent payment app or a direct change in the store.
 * The rule behind many of the tests is that one purchase makes one order: while an order exists or
 * may exist, the form stays locked and the next tap settles that order.
 */
import { addresses } from '@server/store/addresses';
import { coupons } from '@server/store/couponRecords';
import { products } from '@server/store/goods';
import { orders } from '@server/store/orderRecords';
import { listen } from '@tests/listen';
import { loseReply } from '@tests/loseReply';
import { openApp, student, type App, type AppOptions } from '@tests/openApp';
import { describe, expect, it } from 'vitest';
import { setDevice } from '@/platform/simulated/device';
import { pageUrl } from '@/utils/pageUrl';

const route = '/pages/shopList/createOrder/createOrder';
/**
 * With postage this comes to 59.8 + 8 = 67.8, the sum from which the coupon amounts below are
 * worked out.
 */
const book = {
  productId: 1,
  productName: '管综数学考点精讲',
  productAttr: '数学精讲 单册',
  productPrice: 59.8,
  buyCount: 1,
  postage: 8,
};
const planner = { ...book, productId: 6, productAttr: '计划本 1 本', productPrice: 19.9, postage: 0 };

const checkoutOf = (item: object, shopDetail: object = { isPt: 'false' }) =>
  pageUrl(route, { orderDetail: { orderItemDaoList: [item], shopDetail, shopCartList: [] } });

const openCheckout = (options: AppOptions = {}) =>
  openApp({ at: checkoutOf(book), signedIn: student, ...options });

/** The orders made during the test. The samples are older than its day. */
const newOrders = ({ service }: App) =>
  service.store
    .of(orders)
    .where({ userOpenid: 'qrv100001' })
    .filter(({ createTime }) => createTime >= '2026-03-09');
/**
 * Lists the open pages from bottom to top, each by the last part of its route.
 */
const stack = ({ shell }: App) => shell.stack.value.map((page) => page.route.split('/').at(-1));
/**
 * The note field stands for the whole form: it is disabled while the page holds on to an order
 * that is made or may have been made.
 */
const isLocked = ({ screen }: App) => screen.getByLabelText<HTMLInputElement>('备注信息').disabled;

async function chooseCoupon({ tap }: App, name: RegExp): Promise<void> {
  await tap('优惠卷');
  await tap(name);
}

it.each([
  ['微信支付', 2],
  ['支付宝', 1],
])('buys with a picked address, a coupon and a note, and pays by %s', async (method, payType) => {
  const [update, notice] = [listen('paySuccessUpdateOrder'), listen('wxPaySuccessNoticeAll')];
  // A listener returns undefined for calls that are not its own, so ?? hands the request on to the
  // second one.
  const app = await openCheckout({ answer: (request) => update.answer(request) ?? notice.answer(request) });
  const { screen, tap, type } = app;
  expect(screen.getByText('3张可用')).toBeTruthy();
  expect(screen.getByText(/^付款后七日内，可/)).toBeTruthy();
  await tap('林知夏');
  await tap('林建平');
  await chooseCoupon(app, /老学员/);
  // The second choice replaces the first. The order below carries couponId 1 and 67.8 × 0.85 =
  // 57.63, whereas the first coupon would have given 47.8.
  await chooseCoupon(app, /开学季/);
  await type('备注信息', '周末送');
  await tap(method);
  await tap('确认支付');

  expect(screen.getByText('付款成功，等待商家安排发货')).toBeTruthy();
  const made = newOrders(app);
  expect(made).toMatchObject([
    { payAmount: 57.63, couponId: 1, payType: method, orderNote: '周末送', receiverCity: '长沙市' },
  ]);
  expect(update.bodies).toEqual([{ id: made[0]?.id, payType }]);
  // The notice writes month and day without leading zeros but keeps them in the time.
  expect(notice.bodies).toMatchObject([
    { nickName: '林建平', payMoney: 57.63, buyTime: '2026-3-9 08:05:00' },
  ]);

  // Going back lands on the checkout, which now offers 查看订单 instead of a second payment. Leaving
  // the order from there clears the checkout off the stack.
  await app.userBack();
  await tap('查看订单');
  await tap('返回');
  expect(stack(app)).toEqual(['my']);
  expect(newOrders(app)).toHaveLength(1);
});

it('starts a group, and names it in the paid update', async () => {
  const update = listen('paySuccessUpdateOrder');
  const item = { ...planner, productId: 4, productAttr: '模拟 6 套卷', productPrice: 35, postage: 6 };
  const shopDetail = { isPt: 'true', peopleNumber: 3, isSponsor: 1, ptOrdersn: '', surplusnum: 3 };
  const app = await openCheckout({ at: checkoutOf(item, shopDetail), answer: update.answer });
  await app.tap('确认支付');
  const orderSn = newOrders(app)[0]?.orderSn;
  // Whoever starts a group has no earlier order to refer to, so the new order's own orderSn goes
  // out as the sponsor's.
  expect(update.bodies).toMatchObject([{ sponsorOrderSn: orderSn, surplusNum: 3 }]);
  expect(app.shell.stack.value.at(-1)?.query).toEqual({ orderSn });
});

describe('what was chosen', () => {
  const amount = ({ screen }: App) => screen.getByText(/^共\d+件/).textContent;
  // Address, note, payment method and amount in one list, so that a single comparison shows
  // whether any of the choices was lost or carried over.
  const shown = (app: App) => [
    app.screen.getByRole('button', { name: /^林/ }).textContent,
    app.screen.getByLabelText<HTMLInputElement>('备注信息').value,
    app.screen.getByLabelText<HTMLInputElement>('支付宝').checked,
    amount(app),
  ];

  async function choose(app: App): Promise<void> {
    await app.tap('林知夏');
    await app.tap('林建平');
    await chooseCoupon(app, /老学员/);
    await app.type('备注信息', '周末送');
    await app.tap('支付宝');
  }

  // Opens a new checkout within the running app. Unlike reload, it can also bring another item,
  // which tells one purchase from the next.
  async function openAnew(app: App, item: object): Promise<void> {
    await app.shell.relaunch(checkoutOf(item));
    await app.settle();
  }

  it('outlasts a reload, goes into no other purchase, and ends with its order', async () => {
    const app = await openCheckout();
    const untouched = shown(app);
    await choose(app);
    // 59.8 + 8 - 20 = 47.8, with the coupon taken off the sum that includes postage.
    const chosen = [expect.stringContaining('林建平'), '周末送', true, '共1件，合计¥47.8'];
    expect(shown(app)).toEqual(chosen);
    await app.reload();
    expect(shown(app)).toEqual(chosen);
    // The product is the same and only productAttr differs, which is enough to make it another
    // purchase.
    await openAnew(app, { ...book, productAttr: '数学精讲 + 习题册' });
    expect(shown(app)).toEqual(untouched);

    // The choices for the first item were kept aside while the other one was open; the order
    // proves it, since nothing is chosen again before paying.
    await openAnew(app, book);
    await app.tap('确认支付');
    expect(newOrders(app)).toMatchObject([
      { receiverName: '林建平', couponId: 3, orderNote: '周末送', payType: '支付宝' },
    ]);
    // Once the order is made its choices are used up, so the same item starts from the defaults.
    await openAnew(app, book);
    expect(shown(app)).toEqual(untouched);
  });

  it('outlasts a reload after its order was cancelled, too', async () => {
    const app = await openCheckout({ device: { payment: 'refused' } });
    await choose(app);
    const chosen = shown(app);
    await app.tap('确认支付');
    // Cancelling gives the coupon back. Without that the reload would find it used and drop it
    // from the choices.
    await app.tap('取消订单');
    await app.userBack();
    await app.reload();
    expect(shown(app)).toEqual(chosen);
  });

  // Removing the address leaves the coupon in force: 47.8. A used coupon brings back the full
  // 67.8. In the third case 10 + 8 = 18 is less than the 20 that the coupon takes off, so it is
  // dropped; the changed price alone does not make this another purchase.
  it.each<[string, string, object, (app: App) => unknown]>([
    ['收货地址', '¥47.8', book, ({ service }) => service.store.of(addresses).remove(2)],
    ['优惠券', '¥67.8', book, ({ service }) => service.store.of(coupons).change(3, { ifUse: 'true' })],
    ['优惠券', '¥18', { ...book, productPrice: 10 }, () => undefined],
  ])('is replaced in plain sight when %s is no longer possible (%s)', async (name, price, item, change) => {
    const app = await openCheckout();
    await choose(app);
    // Changes the store behind the page's back, so the new checkout meets a saved choice that no
    // longer holds.
    change(app);
    await openAnew(app, item);
    expect(app.screen.getByText(`原来选择的${name}已不可用，请核对后支付`)).toBeTruthy();
    expect(amount(app)).toBe(`共1件，合计${price}`);
  });
});

describe('one order for one purchase', () => {
  it('ignores a second tap', async () => {
    const app = await openCheckout();
    const button = app.screen.getByText('确认支付');
    // Nothing is awaited between the clicks, so the second one comes before the first can have had
    // a reply.
    button.click();
    button.click();
    await app.settle();
    expect(newOrders(app)).toHaveLength(1);
    expect(stack(app)).toEqual(['createOrder', 'orderDetail']);
  });

  it.each([
    ['at the next tap', () => Promise.resolve()],
    ['after a reload', (app: App) => app.reload()],
  ])('pays the order whose reply was lost %s', async (_, between) => {
    // app is passed as a function because it has no value until openCheckout resolves. The written
    // type is needed too, since its initializer refers to it.
    const app: App = await openCheckout({ answer: loseReply('addOrder', () => app) });
    await chooseCoupon(app, /立减/);
    await app.tap('确认支付');
    await app.screen.findByText('网络异常，订单状态未确认，请再试一次');
    await between(app);
    // The order may exist although no reply came, so nothing in it may be changed. The coupon
    // stays on show even though that order has already used it.
    expect(isLocked(app)).toBe(true);
    expect(app.screen.getByText('¥10')).toBeTruthy();
    await app.tap('确认支付');
    expect(newOrders(app)).toMatchObject([{ orderStatus: '待发货', couponId: 2 }]);
  });

  it('makes no second order when a retry without a network follows a lost reply', async () => {
    const app: App = await openCheckout({ answer: loseReply('addOrder', () => app) });
    await app.tap('确认支付');
    await app.screen.findByText('网络异常，订单状态未确认，请再试一次');
    // Being offline locks nothing by itself, as the next test shows, but it must not wipe out the
    // doubt left by the lost reply. If it did, the last tap would make a second order.
    setDevice({ network: 'none' });
    await app.tap('确认支付');
    expect(app.screen.getByText(/暂时无法发起支付/)).toBeTruthy();
    setDevice({ network: 'wifi' });
    await app.tap('确认支付');
    expect(newOrders(app)).toMatchObject([{ orderStatus: '待发货' }]);
  });

  // Without a network the request cannot have reached the store, so no order is in doubt and the
  // form stays open to changes.
  it('locks nothing when the phone is plainly offline', async () => {
    const app = await openCheckout();
    setDevice({ network: 'none' });
    await app.tap('确认支付');
    expect(app.screen.getByText(/暂时无法发起支付/)).toBeTruthy();
    expect(isLocked(app)).toBe(false);
  });

  it('pays the same order after a cancelled payment', async () => {
    const app = await openCheckout({ device: { payment: 'refused' } });
    await app.tap('确认支付');
    expect(app.screen.getByText('支付失败')).toBeTruthy();
    expect(app.screen.getByText('订单已创建，请完成付款')).toBeTruthy();
    await app.userBack();
    expect(isLocked(app)).toBe(true);
    // The line about the existing order leads to its own page; coming back from there must not
    // lose the link to that order.
    await app.tap('订单已创建');
    expect(app.screen.getByText('订单已创建，请完成付款')).toBeTruthy();
    await app.userBack();
    setDevice({ payment: 'paid' });
    await app.tap('确认支付');
    expect(newOrders(app)).toMatchObject([{ orderStatus: '待发货' }]);
  });

  it('unlocks with the coupon back once the order is cancelled, and makes a new one', async () => {
    const app = await openCheckout({ device: { payment: 'refused' } });
    await chooseCoupon(app, /立减/);
    await app.tap('确认支付');
    await app.tap('取消订单');
    await app.userBack();
    expect(isLocked(app)).toBe(false);
    setDevice({ payment: 'paid' });
    await app.tap('确认支付');
    // The newest order comes first. Both orders may carry coupon 2, because closing the first one
    // released it.
    expect(newOrders(app)).toMatchObject([{ orderStatus: '待发货', couponId: 2 }, { orderStatus: '已关闭' }]);
  });

  it('says that its order has timed out before it makes another', async () => {
    const app = await openCheckout({ device: { payment: 'refused' } });
    await app.tap('确认支付');
    await app.userBack();
    // After half an hour the unpaid order is closed. The next tap only reports this and unlocks
    // the form, so the count stays at 1 until the user pays again.
    await app.pass(30 * 60_000);
    await app.tap('确认支付');
    expect(app.screen.getByText('原订单已关闭，请确认后重新支付')).toBeTruthy();
    expect([isLocked(app), newOrders(app).length]).toEqual([false, 1]);
  });

  it('shows as paid an order that was paid just before the app was killed', async () => {
    const app = await openCheckout({ device: { payment: 'paidSilent' } });
    await app.tap('确认支付');
    // The payment went through but the app heard nothing of it. After the restart the page has to
    // learn from the order itself that it is paid.
    await app.reload();
    await app.tap('查看订单');
    expect(app.screen.getByText('付款成功，等待商家安排发货')).toBeTruthy();
    expect(newOrders(app)).toHaveLength(1);
  });
});

describe('a payment app that does not answer in time', () => {
  it('confirms once when the late answer follows "已完成支付"', async () => {
    const notice = listen('wxPaySuccessNoticeAll');
    const app = await openCheckout({ device: { payment: 'paidLate' }, answer: notice.answer });
    await app.tap('支付宝');
    await app.tap('确认支付');
    // With 支付宝 the question appears at 2600 ms: it is absent after 2599 and there one millisecond
    // later. The other method is given 2000 ms below.
    await app.pass(2599);
    expect(app.screen.queryByRole('dialog')).toBeNull();
    await app.pass(1);
    expect(app.screen.getByText('请确认支付宝支付是否已完成')).toBeTruthy();
    await app.tap('已完成支付');
    await app.pass(5000);
    // Both the user's word and the late answer report success, yet the notice may go out once.
    expect(notice.heard).toHaveLength(1);
    expect(stack(app)).toEqual(['createOrder', 'orderDetail']);
  });

  it('confirms a late payment that follows "未完成支付", and opens no second page', async () => {
    const notice = listen('wxPaySuccessNoticeAll');
    const app = await openCheckout({ device: { payment: 'paidLate' }, answer: notice.answer });
    await app.tap('确认支付');
    await app.pass(2000);
    // The user's denial is not final: the payment arrives afterwards, is confirmed once, and shows
    // on the one order page.
    await app.tap('未完成支付');
    await app.tap('确定');
    await app.pass(3000);
    expect(app.screen.getByText('付款成功，等待商家安排发货')).toBeTruthy();
    expect(notice.heard).toHaveLength(1);
    expect(stack(app)).toEqual(['createOrder', 'orderDetail']);
  });

  it("keeps the dialog while the check gets no answer, then tells the provider's words", async () => {
    const app = await openCheckout({ device: { payment: 'silent' } });
    await app.tap('确认支付');
    await app.pass(2000);
    setDevice({ network: 'none' });
    // The check cannot reach the store, so it proves neither payment nor failure. The dialog has
    // to stay, or the second tap would find no button.
    await app.tap('已完成支付');
    setDevice({ network: 'wifi' });
    await app.tap('已完成支付');
    expect(app.screen.getByText('订单未支付')).toBeTruthy();
    expect(app.screen.getByText('订单已创建，请完成付款')).toBeTruthy();
  });
});

describe('refusals', () => {
  it('reports no success that the store has not confirmed, and checks the order at the next tap', async () => {
    let isConfirming = false;
    // Code 200 with data false is an answer without a confirmation, and must not pass for success.
    // Returning undefined later lets the server reply as usual.
    const update = listen('paySuccessUpdateOrder', () =>
      isConfirming ? undefined : new Response('{"code":200,"data":false}'),
    );
    const app = await openCheckout({ answer: update.answer });
    await app.tap('确认支付');
    expect(app.screen.getByText(/支付结果尚未确认/)).toBeTruthy();
    expect(app.screen.getByText(/付款结果待确认/)).toBeTruthy();
    expect(stack(app)).toEqual(['createOrder']);
    isConfirming = true;
    // This tap asks about the order already made instead of creating one, which is why the count
    // remains 1.
    await app.tap('确认支付');
    expect(app.screen.getByText('支付成功')).toBeTruthy();
    expect(newOrders(app)).toHaveLength(1);
  });

  it('takes off a coupon that another phone has used meanwhile', async () => {
    const app = await openCheckout();
    await chooseCoupon(app, /立减/);
    // The page loaded its coupons before this change, so the refusal can only come from the store
    // when the order is made. The count then drops from 3 to 2.
    app.service.store.of(coupons).change(2, { ifUse: 'true' });
    await app.tap('确认支付');
    expect(app.screen.getByText('该优惠券已被使用，请重新选择')).toBeTruthy();
    expect(app.screen.getByText('2张可用')).toBeTruthy();
    expect(isLocked(app)).toBe(false);
  });

  // The planner costs 19.9 without postage, and the coupon takes off 20.
  it('refuses a coupon that leaves nothing to pay', async () => {
    const app = await openCheckout({ at: checkoutOf(planner) });
    await chooseCoupon(app, /老学员/);
    expect(app.screen.getByText(/无需付款/)).toBeTruthy();
    expect(app.screen.getByText('2张可用')).toBeTruthy();
  });

  // The three cases are an account without an address, a price other than the 59.8 in the store,
  // and a product removed before the page opens. In none of them is an order made, so the form
  // must stay unlocked.
  it.each<[string, AppOptions]>([
    ['请填写收货地址', { signedIn: '13800000002' }],
    ['商品价格已变化，请返回重新下单', { at: checkoutOf({ ...book, productPrice: 1 }) }],
    ['商品不存在或已下架', { records: (store) => store.of(products).remove(1) }],
  ])('says %s, and stays', async (words, options) => {
    const app = await openCheckout(options);
    await app.tap('确认支付');
    expect(app.screen.getByText(words)).toBeTruthy();
    expect([stack(app), isLocked(app)]).toEqual([['createOrder'], false]);
  });

  it('shows a failed state for an unreadable argument', async () => {
    // The argument decodes to "{oops", which is not valid JSON.
    const { screen } = await openCheckout({ at: `${route}?orderDetail=%7Boops` });
    expect(screen.getByText('订单信息有误，请返回重新选择')).toBeTruthy();
  });

  it('does not say "暂无可用" when the coupons failed to load', async () => {
    let isDown = true;
    // The switch is read at each call, so the retry gets through once isDown is false.
    const { answer } = listen('pageItems', () => (isDown ? new Response('', { status: 500 }) : undefined));
    const { screen, tap } = await openCheckout({ answer });
    expect(screen.queryByText('暂无可用')).toBeNull();
    isDown = false;
    await tap('优惠券加载失败，点击重试');
    expect(screen.getByText('3张可用')).toBeTruthy();
  });
});
