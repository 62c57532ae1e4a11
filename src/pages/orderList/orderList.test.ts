/*
 * Runs the order list and the pages of single orders in the opened app, with a store that the
 * tests can change and read. A test opens an address, with or without an account, acts by the
 * words on screen, and checks texts, cards, the shell's stack or the calls heard. Changes passed
 * as `records` prepare the sample orders for the page, while changes through `service.store` come
 * after it has loaded and stand for another phone. The page then shows its earlier reading until
 * it loads again.
 */
import { coupons } from '@server/store/couponRecords';
import { orders, type StoredOrder } from '@server/store/orderRecords';
import { listen } from '@tests/listen';
import { openApp, student, teacher, type App, type AppOptions } from '@tests/openApp';
import { describe, expect, it, vi } from 'vitest';
import { setDevice } from '@/platform/simulated/device';
import { jsonArg } from '@/utils/json';

const list = '/pages/orderList/orderList';
const cards = ({ screen }: App) => screen.queryAllByRole('article');

/** Sample orders by their status. The unpaid one has taken coupon 5. */
const [shipped, unpaid] = [7, 12];

/**
 * The id may also be a string, so that a test can open the page with an empty one.
 */
const openOrder = (id: number | string, options: AppOptions = {}) =>
  openApp({ at: `/pages/orderList/orderDetail/orderDetail?orderId=${id}`, signedIn: student, ...options });

describe('the order list', () => {
  it('keeps its rows when the second page fails, and asks for that page again', async () => {
    const app = await openApp({ at: list, signedIn: student });
    setDevice({ network: 'none' });
    await app.tap('加载更多');
    // A page holds ten orders, so exactly the first page is still there after the failed request
    // for the second.
    expect(cards(app)).toHaveLength(10);
    setDevice({ network: 'wifi' });
    await app.tap('加载失败，点击重试');
    expect(cards(app).length).toBeGreaterThan(10);
  });

  it('shows a tab without the order that was just cancelled, with one request', async () => {
    const asked = listen('wxPageByUserOrder');
    const app = await openApp({ at: list, signedIn: student, answer: asked.answer });
    app.screen.getByRole('button', { name: '待付款' }).click();
    await app.settle();
    expect(cards(app)).toHaveLength(2);
    await app.tap('计划本 3 本装');
    await app.tap('取消订单');
    await app.tap('返回');
    expect(cards(app)).toHaveLength(1);
    expect(app.screen.getByText('已显示全部订单')).toBeTruthy();
    // The list opens with -100, which asks for all orders. 待付款 has index 1 in `orderTabs`, and one
    // less gives 0. The second 0 is the reload of this tab after the cancellation; a further -100
    // would mean that the tab out of sight was loaded too. The split relies on `orderStatus` being
    // the last part of the query.
    expect(asked.heard.map((call) => call.split('orderStatus=')[1])).toEqual(['-100', '0', '0']);
  });

  it('opens at the refund requests, and leads from there to their own page', async () => {
    const app = await openApp({
      at: `${list}?tab=6`,
      signedIn: student,
      records: (store) => store.of(orders).change(shipped, { refundStatus: '已拒绝' }),
    });
    // The dot in the pattern joins status and product within one card's text, so a match cannot be
    // put together from two cards.
    expect(cards(app).map((card) => card.textContent)).toContainEqual(
      expect.stringMatching(/已拒绝.*活页版/),
    );
    await app.tap('逻辑真题 活页版');
    expect(app.shell.stack.value.at(-1)?.route).toContain('returnOrderDetail');
  });

  // Three reasons for a list without rows: an account with no orders, nobody signed in, and no
  // network. The last column names the button that leads on.
  it.each<[string, AppOptions, string]>([
    ['暂无订单', { signedIn: teacher }, '去逛逛'],
    ['登录后可查看你的订单', {}, '去登录'],
    ['网络连接失败，请稍后重试', { signedIn: student, device: { network: 'none' } }, '重新加载'],
  ])('says %s, and offers a way on', async (words, options, name) => {
    const { screen } = await openApp({ at: list, ...options });
    expect(screen.getByText(words)).toBeTruthy();
    expect(screen.getByRole('button', { name })).toBeTruthy();
  });
});

describe('the order page', () => {
  it('stays through a failed and a denied payment, and then pays', async () => {
    const update = listen('paySuccessUpdateOrder');
    const { screen, tap, pass } = await openOrder(unpaid, {
      device: { payment: 'refused' },
      answer: update.answer,
    });
    await tap('立即付款 ¥62.80');
    expect(screen.getByText('支付失败')).toBeTruthy();
    setDevice({ payment: 'silent' });
    await tap(/立即付款/);
    await pass(2000);
    await tap('未完成支付');
    await tap('确定');
    // The page's `unpaid` handler shows this text when it is given no words. The refused payment
    // above did bring words, and as the order was not closed they were replaced by 支付失败.
    expect(screen.getByText('操作成功')).toBeTruthy();
    setDevice({ payment: 'paid' });
    await tap(/立即付款/);
    expect(screen.getByText('待发货')).toBeTruthy();
    // Three payments were tried, but only the one that went through may send the update, hence a
    // single body.
    expect(update.bodies).toEqual([{ id: unpaid, payType: 2, sponsorOrderSn: '', surplusNum: 1 }]);
  });

  it('shows essay credits as delivered once they are paid, also when the order cannot be read again', async () => {
    // The page reads the order when it shows and again before it pays. The third read, which
    // follows the payment, gets the 502, so 已完成 at the end can only be the status that the page
    // set by itself.
    const reads = listen('detail/getById', () =>
      reads.heard.length > 2 ? new Response('', { status: 502 }) : undefined,
    );
    const { screen, tap } = await openOrder(unpaid, {
      answer: reads.answer,
      // The unpaid order borrows the items of order 4, which are essay credits. Paid goods would
      // go to 待发货, while virtual items go straight to 已完成.
      records: (store) =>
        store.of(orders).change(unpaid, { orderItemDaoList: store.of(orders).get(4)?.orderItemDaoList }),
    });
    expect(screen.getByText(/所购批改次数未使用/)).toBeTruthy();
    await tap(/立即付款/);
    expect(screen.getByText(/^订单更新失败/)).toBeTruthy();
    expect(screen.getByText('已完成')).toBeTruthy();
  });

  // A function, so that the day is counted back from the clock at the moment the order is changed.
  const yesterday = () => Date.now() - 24 * 3_600_000;

  // The empty change leaves order 13 with its own payment time, more than seven days back. The
  // other rows move the payment to yesterday, so that only the obstacle they name can cause the
  // refusal.
  it.each<[string, () => Partial<StoredOrder>, RegExp, boolean]>([
    ['offers a refund of a course', () => ({ paidAt: yesterday() }), /^选择售后原因/, true],
    ['refuses it at once when it is too late', () => ({}), /^付款已超过 7 天，不能/, false],
    [
      'refuses a second request',
      () => ({ paidAt: yesterday(), refundStatus: '待处理' }),
      /^该订单已经申请退款/,
      false,
    ],
    [
      'refuses it at once after a paid lesson',
      () => ({ paidAt: yesterday(), usedCourses: [201] }),
      /^已观看或下载过试听以外的课时，不能/,
      false,
    ],
  ])('%s, and names its terms only as long as they are met', async (_, change, words, hasTerms) => {
    const course = 13;
    const { screen, tap } = await openOrder(course, {
      records: (store) => store.of(orders).change(course, change()),
    });
    // One flag covers both places: the terms on the page, and the choice of reasons that the tap
    // opens only when a refund is possible.
    expect(screen.queryByText(/^付款后七日内/) !== null).toBe(hasTerms);
    await tap('申请售后');
    expect(screen.getByText(words)).toBeTruthy();
    expect(screen.queryByText('不想要了') !== null).toBe(hasTerms);
  });

  it('cancels an order, which gives its coupon back, and claims no payment then', async () => {
    const { screen, tap, service } = await openOrder(unpaid);
    await tap('取消订单');
    // The order was closed without a payment, so its amount must still read as due and not as
    // paid.
    expect(screen.getByText(/应付/)).toBeTruthy();
    expect(screen.getByText('订单已关闭，可前往商城选购')).toBeTruthy();
    expect(screen.queryByText('申请售后')).toBeNull();
    expect(service.store.of(coupons).get(5)?.ifUse).toBe('false');
  });

  it.each([
    ['取消订单', '待发货', '订单已支付，不能取消'],
    [/立即付款/, '待发货', '支付成功'],
    [/立即付款/, '已关闭', '订单已关闭'],
  ] as const)('answers %s when another phone has made the order %s', async (button, orderStatus, words) => {
    const { screen, tap, service } = await openOrder(unpaid);
    // The page is already open, so its buttons still belong to the unpaid status. Cancelling fails
    // and reloads the order, while paying reads it first and finds it paid or closed; either way
    // the new status must appear.
    service.store.of(orders).change(unpaid, { orderStatus });
    await tap(button);
    expect(screen.getByText(words)).toBeTruthy();
    expect(screen.getByText(orderStatus)).toBeTruthy();
  });

  it('confirms the receipt, and hands the order with a reason to the refund page', async () => {
    const { screen, tap, shell } = await openOrder(shipped);
    await tap('确认收货');
    expect(screen.getByText('订单已完成，感谢你的支持')).toBeTruthy();
    await tap('申请售后');
    await tap('与描述不符');
    // The chosen reason travels with the order's data as JSON in the page argument, which is what
    // the refund page reads.
    expect(jsonArg(shell.stack.value.at(-1)?.query.replyinfo)).toMatchObject({
      orderId: shipped,
      shopName: '逻辑真题 活页版',
      returnAmount: 64,
      reason: '与描述不符',
    });
  });

  it('shows what was added for postage and taken off by the coupon, and until when goods are refunded', async () => {
    const { screen } = await openOrder(unpaid);
    expect(screen.getByText(/^付款后七日内，可/)).toBeTruthy();
    // A term holds only the label, so the text is taken from its parent, which holds the amount as
    // well.
    const rows = screen.getAllByRole('term').map((term) => term.parentElement?.textContent.trim());
    expect(rows).toEqual(
      expect.arrayContaining([expect.stringMatching(/运费\s*¥8/), expect.stringMatching(/优惠金额\s*−¥5/)]),
    );
  });

  it('says why a refund was refused', async () => {
    const { screen } = await openApp({
      at: '/pages/orderList/returnOrderDetail/returnOrderDetail?orderId=20',
      signedIn: student,
    });
    expect(screen.getByText('拒绝原因：付款已超过 7 天')).toBeTruthy();
  });

  it('reads the order again when it shows, and so refuses a second refund request', async () => {
    const { screen, tap, service, userBack } = await openOrder(shipped);
    await tap('更多商品');
    // The change is made while the shop page lies on top. Going back shows the order page again,
    // which triggers its load, and the refusal then comes from the new reading.
    service.store.of(orders).change(shipped, { refundStatus: '待处理' });
    await userBack();
    await tap('申请售后');
    expect(screen.getByText('该订单已经申请退款，请勿重复申请！')).toBeTruthy();
  });

  it('sends the refund of an in-app purchase to Apple', async () => {
    // The mock keeps a real window from being opened and records the call.
    const open = vi.spyOn(window, 'open').mockReturnValue(null);
    const change: Partial<StoredOrder> = { payType: '苹果支付', refundStatus: '待处理' };
    const { tap } = await openOrder(shipped, {
      records: (store) => store.of(orders).change(shipped, change),
    });
    await tap('申请售后');
    await tap('前往 Apple');
    expect(open).toHaveBeenCalledOnce();
  });

  // The empty id fails before any request is made. Order 7 is not the teacher's, so that load is
  // refused, and the refusal appears in the general words for a failed load.
  it.each([
    ['', student, '订单信息不完整，请返回订单列表重试'],
    [shipped, teacher, '订单加载失败，请稍后重试'],
  ])('fails for the id "%s" and the account %s', async (id, signedIn, words) => {
    const { screen } = await openOrder(id, { signedIn });
    expect(screen.getByText(words)).toBeTruthy();
  });
});
