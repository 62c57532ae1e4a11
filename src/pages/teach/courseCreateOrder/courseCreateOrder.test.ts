/*
 * Runs the course checkout in the whole app against a simulated device and store service, and
 * checks the orders, the page on top and the calls to the app store. Most purchase tests open the
 * checkout on iOS, disturb one step of the payment and then pay or visit again. The outcome they
 * look for is one completed order at the in-app price, with the purchase asked for once. The
 * helpers at the top share one course item, and `newOrders` reads the service's orders of that
 * course as short texts.
 */
import { enrolments } from '@server/plan/enrolment';
import { orders } from '@server/store/orderRecords';
import { buyer } from '@tests/buyer';
import { listen } from '@tests/listen';
import { loseReply } from '@tests/loseReply';
import { openApp, student, teacher, type App, type AppOptions } from '@tests/openApp';
import { describe, expect, it, vi } from 'vitest';
import { resendReceipts } from '@/features/orders/receipts';
import { deviceState, setDevice } from '@/platform/simulated/device';
import { pageUrl } from '@/utils/pageUrl';

const item = {
  productId: -2,
  categoryId: 8,
  courseId: 202,
  productName: '真题精讲',
  productPrice: 399,
  buyCount: 1,
};

/**
 * The defaults describe a valid checkout: 399 in the payment apps and 458 in the app store.
 * Passing undefined for the prices keeps them, so a case can change the product id alone.
 */
const checkoutAt = (coursePrices: object = { standard: 399, appleIap: 458 }, iapProductId = 'courseId202') =>
  pageUrl('/pages/teach/courseCreateOrder/courseCreateOrder', {
    orderDetail: { orderItemDaoList: [item], iapProductId, coursePrices },
  });

/**
 * The device settings are merged over the iOS platform, so a case can add a payment outcome or
 * even switch to Android. The other options replace the defaults whole, such as another address in
 * `at`.
 */
const onIos = ({ device, ...options }: AppOptions = {}) =>
  openApp({ at: checkoutAt(), signedIn: student, device: { platform: 'ios', ...device }, ...options });

/** The orders made during the test, oldest first. */
const newOrders = ({ service }: App) =>
  service.store
    .of(orders)
    .where()
    .filter(({ orderItemDaoList }) => orderItemDaoList[0]?.courseId === 202)
    .map(({ orderStatus, payType, payAmount }) => `${orderStatus} ${payType} ${payAmount}`)
    .toReversed();
/**
 * The status, method and amount of an order as `newOrders` writes them. The amount is the in-app
 * price of 458, not the item's 399.
 */
const paidInApp = ['已完成 苹果支付 458'];

const timesAsked = (name: string) => deviceState().calls.filter((call) => call.name === name).length;
const topPage = ({ shell }: App) => shell.stack.value.at(-1)?.route.split('/').at(-1);
const quietWarnings = () => vi.spyOn(console, 'warn').mockImplementation(() => {});

/**
 * Waits until the loading text is gone, which also happens after a failed payment, so each test
 * checks the outcome itself.
 */
async function payInApp({ screen, tap, settle }: App): Promise<void> {
  await tap('确认支付');
  await expect.poll(() => screen.queryByText('支付处理中...')).toBeNull();
  await settle();
}

/** Pays in an app store that takes the money but does not answer. */
async function payWithoutAnswer(): Promise<App> {
  const app = await onIos({ device: { payment: 'paidSilent' } });
  await app.tap('确认支付');
  // Returns only once the purchase has reached the app store. Leaving the page earlier would test
  // a purchase that never began.
  await expect.poll(() => timesAsked('purchaseProduct')).toBe(1);
  await app.settle();
  return app;
}

/**
 * Relaunching builds the checkout anew, and its preparation then settles the purchases that are
 * still open.
 */
async function openAgain({ shell, settle }: App): Promise<void> {
  await shell.relaunch(checkoutAt());
  await settle();
}

it('gets the address that is tapped after a reload of the address book', async () => {
  const app = await openApp({
    at: '/pages/shopList/myAddress/myAddress?paths=2',
    below: [checkoutAt()],
    signedIn: student,
    device: { platform: 'android' },
  });
  await app.tap('林建平');
  expect(app.screen.getByRole('button', { name: /林建平/ })).toBeTruthy();
  await app.reload();
  await app.tap('确认支付');
  expect(app.service.store.of(orders).find({})?.receiverName).toBe('林建平');
});

describe('the payment methods', () => {
  it('are the payment apps on Android, at the standard price, and the course is then open', async () => {
    const app = await openApp({ at: '/pages/teach/courseDetails/courseDetails?id=202', signedIn: student });
    await app.tap('立即报名');
    await app.tap('支付宝');
    await app.tap('确认支付');
    expect(newOrders(app)).toEqual(['已完成 支付宝 399']);
    expect(app.service.store.of(enrolments).find({ courseId: 202 })?.checkStatus).toBe('审核通过');
    expect(topPage(app)).toBe('orderDetail');

    // After a refund, the checkout below offers the payment again.
    const { store } = app.service;
    // Closing the paid order in the store stands for the refund.
    store.of(orders).change(store.of(orders).find({})?.id ?? 0, { orderStatus: '已关闭' });
    await app.userBack();
    expect(app.screen.getByText('确认支付')).toBeTruthy();
  });

  it('are missing while the purchase mode is unknown, and come back at a tap', async () => {
    quietWarnings();
    const app = await onIos({ device: { build: '' } });
    expect(app.screen.getByText('暂时无法获取支付方式')).toBeTruthy();
    // The build number is what was missing, so the tap finds the mode without a reload. In-app
    // purchase is then the only method, at 458.
    setDevice({ build: '2412' });
    await app.tap('重新获取');
    expect(app.screen.getAllByRole('radio')).toEqual([app.screen.getByLabelText('苹果内购')]);
    expect(app.screen.getByText('¥458')).toBeTruthy();
  });

  // Each case breaks one thing that the checkout or the service compares: a price, the product id
  // or what the app store offers.
  it.each<[string, AppOptions, string]>([
    ['a changed price', { at: checkoutAt({ standard: 1 }), device: { platform: 'android' } }, '价格已变化'],
    ['the standard price in the app store', { at: checkoutAt({ appleIap: 399 }) }, '价格已变化'],
    ['another product of the same price', { at: checkoutAt(undefined, 'courseId205') }, '商品ID有误'],
    ['an unknown product', { device: { appStore: 'noProduct' } }, '商品ID有误'],
    ['a phone without the channel', { device: { appStore: 'noChannel' } }, '商品ID有误'],
  ])('take no money for %s', async (_, options, words) => {
    const app = await onIos(options);
    // Without the channel, a dialog opens with the page and has to be closed before the payment
    // button is tapped.
    if (options.device?.appStore === 'noChannel') await app.tap('确定');
    await app.tap('确认支付');
    expect(app.screen.getByText(new RegExp(words))).toBeTruthy();
    expect([newOrders(app), timesAsked('purchaseProduct')]).toEqual([[], 0]);
  });

  // The order is made on Android at 399 and its reply is lost. After the switch to iOS it must end
  // closed and unpaid, and a second order at 458 takes the payment.
  it('do not charge the price of an order that was made in the other mode', async () => {
    // The type is written out because the initializer refers to `app` itself. The callback runs
    // only later, when `app` has its value.
    const app: App = await onIos({
      device: { platform: 'android' },
      answer: loseReply('addOrder', () => app),
    });
    await app.tap('确认支付');
    await app.screen.findByText(/网络异常/);
    setDevice({ platform: 'ios' });
    await app.reload();
    await payInApp(app);
    await payInApp(app);
    expect(newOrders(app)).toEqual(['已关闭 未支付 399', ...paidInApp]);
  });
});

describe('an in-app purchase', () => {
  it('is made once for a double tap', async () => {
    const app = await onIos();
    const button = app.screen.getByText('确认支付');
    // Two direct clicks with nothing awaited between them, so the second arrives while the first
    // is still being handled.
    button.click();
    button.click();
    await app.screen.findByText('支付成功！');
    await app.settle();
    expect([newOrders(app), topPage(app)]).toEqual([paidInApp, 'orderDetail']);
    expect([timesAsked('purchaseProduct'), timesAsked('finishTransaction')]).toEqual([1, 1]);
  });

  it('closes its order when it is cancelled, and can be tried again', async () => {
    const app = await onIos({ device: { payment: 'refused' } });
    await payInApp(app);
    expect(app.screen.getByText(/支付失败,原因为: 用户取消/)).toBeTruthy();
    await app.tap('确定');
    setDevice({ payment: 'paid' });
    await payInApp(app);
    // The cancelled order stays closed, and the second attempt makes a new one instead of reviving
    // it.
    expect(newOrders(app)).toEqual(['已关闭 未支付 458', ...paidInApp]);
  });

  // In the first case the open purchase is still there to be settled after the failure. In the
  // second its receipt has already been sent, and the page learns of the payment by following its
  // order.
  it.each([
    ['', () => undefined],
    [', also when the start of the app has already sent its receipt', resendReceipts],
  ])('is delivered when it was paid but reports a failure%s', async (_, meanwhile) => {
    const app = await payWithoutAnswer();
    await meanwhile();
    // Lets the wait for the silent app store run out, so that the purchase reports its failure.
    await app.pass(15_000);
    expect([newOrders(app), topPage(app)]).toEqual([paidInApp, 'orderDetail']);
  });

  it('leads to its order at the next visit, also when the start of the app has already sent its receipt', async () => {
    const app = await payWithoutAnswer();
    await app.shell.relaunch('/pages/my/my');
    await resendReceipts();
    // No purchase is left to settle by now, so the new checkout has to find the paid order itself.
    await openAgain(app);
    expect([newOrders(app), topPage(app)]).toEqual([paidInApp, 'orderDetail']);
    // The purchase of the first page is still waiting for its answer, and its wait ends here
    // within the test.
    await app.pass(15_000);
  });

  it("is settled at the buyer's next visit after a kill, and left open by another account's", async () => {
    const app = await payWithoutAnswer();
    await app.shell.relaunch('/pages/my/my');
    await app.switchAccount(teacher);
    await openAgain(app);
    // The teacher's visit looks only for the teacher's own purchases. The student's order
    // therefore stays unpaid and the transaction unfinished, ready for the student's return.
    expect([newOrders(app), timesAsked('finishTransaction')]).toEqual([['待付款 未支付 458'], 0]);
    await app.shell.relaunch('/pages/my/my');
    await app.switchAccount(student);
    await openAgain(app);
    expect([newOrders(app), topPage(app)]).toEqual([paidInApp, 'orderDetail']);
    await app.pass(15_000);
  });

  it('is settled on the page of its order, which offers neither a payment nor a cancel meanwhile', async () => {
    let isDown = true;
    // While `isDown` is true the receipt check gets a 503. Afterwards undefined lets the request
    // through to the simulated service.
    const check = listen('verifyReceipt', () => (isDown ? new Response('', { status: 503 }) : undefined));
    const app = await onIos({ answer: check.answer });
    await payInApp(app);
    expect(app.screen.getByText('网络异常，未能确认付款')).toBeTruthy();
    await app.shell.relaunch('/pages/orderList/orderList');
    await app.settle();
    await app.tap(/真题精讲/);
    expect(app.screen.getByText('付款确认中')).toBeTruthy();
    expect(app.screen.queryByText(/取消订单|立即付款/)).toBeNull();
    isDown = false;
    await app.tap('查询付款结果');
    expect(app.screen.getByText('订单已完成，感谢你的支持')).toBeTruthy();
    // The payment is completed by asking about the first purchase again, so the count stays at 1.
    expect([newOrders(app), timesAsked('purchaseProduct')]).toEqual([paidInApp, 1]);
  });

  // This phone still remembers its cancelled order for the same product. The purchase made on the
  // other phone must complete that phone's order and leave the cancelled one closed.
  it("pays the order of the buyer's other phone, not one that was cancelled on this phone", async () => {
    const app = await onIos({ device: { payment: 'refused' } });
    await payInApp(app);
    await app.tap('确定');
    const otherPhone = buyer(app.service, student);
    const { userOpenid } = await otherPhone.create({ item: { ...item, productPrice: 458 }, payAmount: 458 });
    await otherPhone.ask('POST /outside/appStore/purchase', {
      productId: 'courseId202',
      userName: userOpenid,
    });
    await openAgain(app);
    expect(newOrders(app)).toEqual(['已关闭 未支付 458', ...paidInApp]);
  });

  // The service has handled the receipt, but the phone does not hear of it. The second tap must
  // find the paid order instead of starting another purchase.
  it('is not charged again after a lost reply', async () => {
    const app: App = await onIos({ answer: loseReply('verifyReceipt', () => app) });
    await payInApp(app);
    await app.screen.findByText(/支付结果尚未确认/);
    await payInApp(app);
    expect([newOrders(app), timesAsked('purchaseProduct'), topPage(app)]).toEqual([
      paidInApp,
      1,
      'orderDetail',
    ]);
  });

  it.each([
    ['an ended login', () => Response.json({ code: 28004 })],
    ['a server error', () => new Response('', { status: 503 })],
  ])('stays open after %s', async (_, reply) => {
    // Only the first check fails, and the later ones reach the service.
    const check = listen('verifyReceipt', () => (check.heard.length === 1 ? reply() : undefined));
    const app = await onIos({ answer: check.answer });
    await payInApp(app);
    // An unfinished transaction can be found again at the next visit. Finishing it here would lose
    // the payment.
    expect(timesAsked('finishTransaction')).toBe(0);
    await app.shell.relaunch('/pages/my/my');
    // Signs the student in again, which the case of the ended login needs before the receipt can
    // be sent.
    await app.switchAccount(student);
    await openAgain(app);
    expect([newOrders(app), timesAsked('purchaseProduct')]).toEqual([paidInApp, 1]);
  });

  // A refusal is a final answer, unlike a lost reply. The transaction is finished so that it does
  // not return at each visit, and the buyer stays on the checkout.
  it('is finished when the store refuses its receipt', async () => {
    const app = await onIos({ answer: listen('verifyReceipt', () => Response.json({ code: 400 })).answer });
    await payInApp(app);
    expect(app.screen.getByText('支付失败！')).toBeTruthy();
    expect([timesAsked('finishTransaction'), topPage(app)]).toEqual([1, 'courseCreateOrder']);
  });
});
