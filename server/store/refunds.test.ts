/*
 * Drives refunds from the buyer's side, through a real service whose clock the tests move by hand.
 * A test usually buys something, lets minutes pass and reads the order again; that read matters,
 * because due steps are taken only when a call reaches the store. Expectations come partly from
 * replies and partly from the service's records of stock, coupons, credits, trades and notices.
 * The first group of tests covers single purchases and deleted accounts, the second covers group
 * orders, where a refund also changes who counts as a member.
 */
import { buyer, type Buyer, type Wish } from '@tests/buyer';
import { beforeEach, describe, expect, it } from 'vitest';
import { listOf, record } from '@/api/read';
import type { Order } from '@/features/orders/order';
import { readOpenGroup } from '@/features/orders/product';
import { accounts } from '../accounts';
import { credits } from '../exam/essays/essayCredits';
import { createService, type Service } from '../service';
import { coupons } from './couponRecords';
import { notices } from '../system/notices';
import { trades } from '../outside/paymentProvider';
import { products } from './goods';

/**
 * In minutes, the unit that `pass` takes.
 */
const DAY = 24 * 60;

/**
 * The service reads this variable through a closure, so assigning a new date moves its clock too.
 */
let now: Date;
let service: Service;
let student: Buyer;

beforeEach(() => {
  now = new Date('2026-03-09T13:00+08:00');
  service = createService({ now: () => now });
  student = buyer(service, '13800000001');
});

/**
 * Only moves the clock. Nothing ships, closes or is refunded until the next call to the store, so
 * a test that looks straight into `service.store` has to make such a call first.
 */
const pass = (minutes: number) => (now = new Date(now.getTime() + minutes * 60_000));

const wish = (productId: number, productAttr: string, productPrice: number, payAmount: number): Wish => ({
  item: { productId, productAttr, productPrice, buyCount: 1 },
  payAmount,
});
const book = wish(1, '数学精讲 单册', 59.8, 67.8);
const essayCredits = wish(7, '简批 5 次', 65, 65);

/**
 * Empties the credits before asking, so that the request is open but `usedPart` has a reason to
 * object when it is decided.
 */
async function spendAndAsk(order: Order): Promise<void> {
  const record = service.store.of(credits).find({ userOpenid: order.userOpenid });
  service.store.of(credits).change(record?.id ?? 0, { favourableNum: 0 });
  await student.askRefund(order);
}

/**
 * Joins the order, refund and group statuses. A part that is missing drops out, so a single
 * purchase gives two words and a member of a group three.
 */
async function statusOf(order: Order, who = student) {
  const { orderStatus, refundStatus, ptOrderDetailsDto } = await who.read(order);
  return [orderStatus, refundStatus, ptOrderDetailsDto?.ptStatus].filter(Boolean).join(' ');
}

/**
 * The parcel is long due after a day, but it leaves only when a call takes the step. The asking
 * call must therefore ship first and store the request afterwards, since an open request would
 * hold the parcel back.
 */
async function askAfterShipping(order: Order): Promise<void> {
  pass(DAY);
  await student.askRefund(order);
  expect(await statusOf(order)).toBe('已发货 待处理');
}

async function sendBack(order: Order): Promise<void> {
  await askAfterShipping(order);
  pass(2);
  expect(await statusOf(order)).toBe('已发货 退货中');
}

describe('a refund request', () => {
  it('stops the shipping, is made once, and returns the stock but not the coupon', async () => {
    const order = await student.buy({ ...book, couponId: 2, payAmount: 57.8 });
    // Paid at minute 0, the order is due to ship at minute 2. The request from minute 1 is due at
    // minute 3. At 2.5 the order still waits, because `takeDueSteps` passes over orders with an
    // open refund, and at 3 it is refunded without a return, as nothing has shipped.
    pass(1);
    const { data: id } = await student.askRefund(order, { returnAmount: 9999 });
    pass(1.5);
    expect((await student.askRefund(order)).data).toBe(id);
    // Other words from another session are no retry, so the answer is a conflict that names the
    // stored request.
    const other = await student.askRefund(order, { description: '还缺一册', sessionId: 'another phone' });
    expect(other).toMatchObject({ code: 409, data: { stored: id } });
    expect(await statusOf(order)).toBe('待发货 待处理');
    pass(0.5);
    expect(await student.read(order)).toMatchObject({
      orderStatus: '已关闭',
      refundStatus: '退款成功',
      returnApply: { returnAmount: 57.8 },
      companyArea: undefined,
    });
    expect(service.store.of(products).get(1)?.attrList[0]?.productStock).toBe(320);
    // `grant` returns a coupon only when a group has failed, so this one stays used.
    expect(service.store.of(coupons).get(2)?.ifUse).toBe('true');
  });

  it('has shipped goods sent back first', async () => {
    const order = await student.buy(book);
    pass(DAY);
    await student.askRefund(order);
    pass(2);
    expect(await student.read(order)).toMatchObject({
      refundStatus: '退货中',
      companyArea: { city: '武汉市' },
    });
    // The return takes a second step of two minutes, counted from when the first was due.
    pass(2);
    expect(await statusOf(order)).toBe('已关闭 退款成功');
  });

  it('is refused after seven days; she may ask again, but a retry is no new request', async () => {
    const order = await student.buy(book);
    // One minute over the limit. The comparison is strict, so a request at exactly seven days
    // would still be granted. What counts is when she asked, not when the request is decided.
    pass(7 * DAY + 1);
    const { data: id } = await student.askRefund(order, { sessionId: 'one' });
    pass(2);
    expect((await student.askRefund(order, { sessionId: 'one' })).data).toBe(id);
    expect(await student.read(order)).toMatchObject({
      orderStatus: '已发货',
      refundStatus: '已拒绝',
      returnApply: { refusal: '付款已超过 7 天' },
    });
    // Without the earlier session id this is a new request, and the order's status follows the
    // newest one.
    expect((await student.askRefund(order)).data).not.toBe(id);
    expect(await statusOf(order)).toBe('已发货 待处理');
  });

  it.each([
    [0, '退款成功', 0],
    [1, '已拒绝', 4],
  ])('for essay credits of which %i are spent ends as %s', async (spent, refundStatus, left) => {
    const writer = buyer(service, '13800000005');
    const order = await writer.buy(essayCredits);
    await writer.askRefund(order);
    const creditRecord = () => service.store.of(credits).find({ userOpenid: order.userOpenid });
    // Plays the spending: with 1 of 5 spent, 4 are left, the refund is refused and the 4 stay.
    // With none spent, all 5 are taken back.
    service.store.of(credits).change(creditRecord()?.id ?? 0, { favourableNum: 5 - spent });
    pass(2);
    expect(await writer.read(order)).toMatchObject({ refundStatus });
    expect(creditRecord()?.favourableNum).toBe(left);
  });

  it('takes back the essay credits that the variant held when it was ordered, whatever it is called', async () => {
    const writer = buyer(service, '13800000005');
    const [first] = service.store.of(products).get(7)?.attrList ?? [];
    if (!first) throw new Error('The sample essay credits have no variant.');
    const sell = (essayCredits?: object) =>
      service.store.of(products).change(7, { attrList: [{ ...first, attrName: '开学季', essayCredits }] });
    const offer = wish(7, '开学季', 15, 15);
    sell();
    expect((await writer.send(offer)).msg).toContain('无法购买');
    sell({ englishNum: 2, favourableNum: 1 });
    const order = await writer.buy(offer);
    await writer.read(order);
    // The variant changes after the sale. The refund must still take back the 2 and 1 that the
    // order's item has kept, not the 9 that the product now promises.
    sell({ chineseNum: 9 });
    const left = () => service.store.of(credits).find({ userOpenid: order.userOpenid });
    expect(left()).toMatchObject({ chineseNum: 0, englishNum: 2, favourableNum: 1 });
    await writer.askRefund(order);
    pass(2);
    await writer.read(order);
    expect(left()).toMatchObject({ chineseNum: 0, englishNum: 0, favourableNum: 0 });
  });

  // The last column says whether the money goes back. Unshipped goods need no request, while
  // delivered credits do. For shipped goods `settleRefunds` sets the due time one step into the
  // past, so that both the return and the refund are due in the same call.
  it.each<[string, Wish, (order: Order) => unknown, boolean]>([
    ['goods that have not shipped', book, () => undefined, true],
    ['goods that have shipped, with a new request', book, askAfterShipping, true],
    ['goods that are on their way back', book, sendBack, true],
    ['credits with an open request', essayCredits, (order) => student.askRefund(order), true],
    ['credits without a request', essayCredits, () => undefined, false],
    ['credits that are spent, with an open request', essayCredits, spendAndAsk, false],
  ])('is settled when the account is deleted: %s', async (_, ordered, ask, isRefunded) => {
    const order = await student.buy(ordered);
    await student.read(order);
    await ask(order);
    const { id } = service.signIn('13800000001').user;
    expect((await student.ask(`DELETE /system/api/sys/user/delUserById/${id}`)).code).toBe(200);
    // The trade outlives the account, so it can still show whether `grant` has sent the money
    // back.
    const trade = service.store.of(trades).find({ orderSn: order.orderSn });
    expect(trade?.refundedAt !== undefined).toBe(isRefunded);
  });

  // Every row changes one field of the request, and the expected words show which check has
  // refused it.
  it.each<[string, object, string]>([
    ['an unlisted reason', { reason: '随便' }, '售后原因'],
    ['a blank description', { description: ' ' }, '问题描述'],
    ['501 characters', { description: '长'.repeat(501) }, '500'],
    ['a foreign picture', { proofPics: 'https://example.com/a.png<br>' }, '图片无效'],
    ['five pictures', { proofPics: 'a<br>'.repeat(5) }, '最多'],
    ['an unpaid order', { orderId: 12 }, '不能申请退款'],
  ])('is not taken with %s', async (_, changes, words) => {
    expect((await student.askRefund({ id: 7 }, changes)).msg).toContain(words);
  });

  it("is its owner's alone", async () => {
    const staff = buyer(service, '13800000003');
    expect((await staff.askRefund({ id: 7 })).code).toBe(403);
    expect((await staff.ask('GET /store/api/order/detail/wxGetAfterOrder', { orderId: 19 })).code).toBe(403);
  });
});

describe('a group of three', () => {
  const papers = wish(4, '模拟 6 套卷', 35, 41);
  const starting = { ...papers, pinTuanDao: { isSponsor: 1 } };
  const joining = ({ orderSn }: Pick<Order, 'orderSn'>) => ({
    ...papers,
    pinTuanDao: { isSponsor: 0, sponsorOrderSn: orderSn },
  });
  // Takes a single digit, which keeps the phone number at eleven digits.
  const member = (number: number) => buyer(service, `1380000010${number}`);

  const offersTo = async ({ ask }: Buyer, productId = 4) =>
    listOf(readOpenGroup)((await ask(`GET /store/api/order/pintuan/getPtOrderList/${productId}`)).data);
  // Asks as member 9, who joins no group in these tests. Undefined means that the group is no
  // longer offered.
  const offerOf = async ({ orderSn }: Order) =>
    (await offersTo(member(9))).find((offer) => offer.orderSn === orderSn);

  it('fails after 24 hours: the unpaid order closes, and the paid one is refunded with its coupon', async () => {
    const starter = buyer(service, '13800000005');
    const first = await starter.buy({ ...starting, couponId: 10, payAmount: 33 });
    // The late order is only five minutes old when the group runs out, well within the usual 30
    // minutes for paying. It closes all the same, because an order of an open group is due when
    // the group ends.
    pass(DAY - 5);
    const late = await member(1).create(joining(first));
    const signed = await member(1).sign(late);
    pass(5);
    expect(await member(1).paySigned(signed)).toBe('order closed');
    expect(await statusOf(late, member(1))).toBe('已关闭 未申请 拼团失败');
    expect(await offerOf(first)).toBeUndefined();
    expect(await starter.read(first)).toMatchObject({
      orderStatus: '已关闭',
      refundStatus: '退款成功',
      returnApply: { reason: '拼团失败', returnAmount: 33 },
      ptOrderDetailsDto: { ptStatus: '拼团失败' },
    });
    // A further day must not refund the order again, so exactly one notice is expected.
    pass(DAY);
    await starter.read(first);
    const told = service.store.of(notices).where({ userOpenid: first.userOpenid, msgTitle: '退款通知' });
    expect(told.map(({ msg }) => msg)).toEqual([expect.stringContaining('¥33')]);
    expect(service.store.of(coupons).get(10)?.ifUse).toBe('false');
  });

  it('tells its buyer of the refund when she opens nothing but the message centre', async () => {
    const starter = member(2);
    await starter.buy(starting);
    pass(DAY);
    const { data } = await starter.ask('GET /system/api/system/msgCenter/pageItems/1/10');
    expect(record(data).records).toMatchObject([{ msgTitle: '退款通知', isRead: 1 }]);
  });

  it("goes on after the starter's refund, and stays complete after a later one", async () => {
    const first = await student.buy(starting);
    await student.askRefund(first);
    pass(2);
    // Her order has left the group, so all three places are free, yet the group lives on under her
    // order number.
    expect((await offerOf(first))?.surplusNum).toBe(3);
    // What becomes of the group is no longer her concern.
    expect(await statusOf(first)).toBe('已关闭 退款成功');
    const second = await member(1).buy(joining(first));
    expect((await member(1).send(joining(first))).code).toBe(409);
    const third = await member(2).buy(joining(first));
    await member(3).buy(joining(first));
    // The third member asks after the group is complete but before her goods ship. Her refund is
    // taken before the shipping in the same call, and the second member's parcel must still leave
    // although only two orders remain.
    await member(2).askRefund(third);
    pass(2);
    expect(await statusOf(second, member(1))).toBe('已发货 未申请 拼团成功');
    expect(await offerOf(first)).toBeUndefined();
  });

  it('frees the place and drops the name of a starter who deletes her account', async () => {
    const first = await student.buy(starting);
    await member(1).buy(joining(first));
    const starter = service.store.of(accounts).find({ userOpenid: first.userOpenid });
    await student.ask(`DELETE /system/api/sys/user/delUserById/${starter?.id}`);
    // Deleting the account refunds her unshipped order, which leaves one paid member and two free
    // places.
    expect(await offerOf(first)).toMatchObject({ nickName: '已注销用户', surplusNum: 2 });
  });

  it('is offered by classmates each day, as is one that lacks a single member', async () => {
    // Three days outlast any group that was open at the start, so these offers must be newer ones.
    pass(3 * DAY);
    const offers = [...(await offersTo(student, 3)), ...(await offersTo(student, 4))];
    expect(offers.map(({ surplusNum }) => surplusNum)).toEqual([1, 2]);
  });
});
