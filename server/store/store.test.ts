/*
 * Sends the shop's calls to a service that is built anew for each test, and follows orders from
 * creation through payment, shipping and closing. Groups, privacy between accounts and the address
 * book are covered too. The helpers send what the app would send, while `payAtProvider` plays the
 * payment provider, so a test can separate a payment from the app's report of it. Time stands
 * still until `pass` moves `now`. Stock and coupons are read straight from the service's store,
 * which shows what a refused or repeated call has left behind.
 */
import { payAtProvider, sendOrder, signOrder, type Wish } from '@tests/buyer';
import { beforeEach, describe, expect, it } from 'vitest';
import { list, listOf, record } from '@/api/read';
import { readUserAddress } from '@/features/orders/address';
import { readOrder, type Order } from '@/features/orders/order';
import { readOpenGroup } from '@/features/orders/product';
import { asking, askingAs, type Ask } from '../asking';
import { credits } from '../exam/essays/essayCredits';
import { furtherStudents } from '../samples/accounts';
import { createService, type Service } from '../service';
import { coupons } from './couponRecords';
import { products } from './goods';

const detail = '/store/api/order/detail';
const MINUTE = 60_000;

let now: Date;
let service: Service;
let student: Ask;

beforeEach(() => {
  now = new Date('2026-03-09T13:00+08:00');
  // The service gets a function instead of a date. `pass` assigns a new `now`, and a service that
  // held the value itself would stay at 13:00.
  service = createService({ now: () => now });
  student = askingAs(service, '13800000001');
});

const pass = (ms: number) => (now = new Date(now.getTime() + ms));

const book = { productId: 1, productAttr: '数学精讲 单册', productPrice: 59.8, buyCount: 1 };
const timer = { productId: 5, productAttr: '暖黄色计时器', productPrice: 36, buyCount: 1 };

/**
 * The default is one book at 59.8 plus 8 for freight, which makes 67.8. A wish that changes the
 * price, count or coupon has to bring a fitting `payAmount`, or the order is refused for its
 * total.
 */
const send = (who: Ask, wish: Partial<Wish> = {}) => sendOrder(who, { item: book, payAmount: 67.8, ...wish });

const create = async (wish?: Partial<Wish>, who = student) => readOrder((await send(who, wish)).data);
const read = async ({ id }: Order, who = student) =>
  readOrder((await who(`GET ${detail}/getById/${id}`)).data);
const cancel = ({ orderSn }: Order, who = student) => who(`POST ${detail}/wxUserCancelOrder`, { orderSn });
const takeOver = ({ id }: Order) => student(`POST ${detail}/wxOrderTakeOver`, { id });
/**
 * This is just the app's word that it has paid. The answer is false until the provider has taken
 * the payment.
 */
const claimPaid = ({ id }: Order) => student(`POST ${detail}/paySuccessUpdateOrder`, { id, payType: 2 });
const sign = (order: Order, who = student) => signOrder(who, order);
const paySigned = (signed: unknown) => payAtProvider(service, signed);
const pay = async (order: Order, who = student) => paySigned(await sign(order, who));

const stockOf = (id: number) => service.store.of(products).get(id)?.attrList[0]?.productStock;
const isUsed = (id: number) => service.store.of(coupons).get(id)?.ifUse;

describe('a new order', () => {
  it('takes stock and coupon once, however often it is sent', async () => {
    // The total is 59.8 + 8 - 10.17 = 57.63. The `sessionId` names the attempt, so that sending
    // this wish again counts as a retry.
    const wish = { couponId: 1, payAmount: 57.63, sessionId: 'one' };
    const first = await create(wish);
    expect(first).toMatchObject({ orderStatus: '待付款', freightAmount: 8, couponAmount: 10.17 });
    await pay(first);
    // The retry comes after the payment and must still find the first order, in its present state.
    // A second order would leave 318 in stock.
    expect(await create(wish)).toMatchObject({ id: first.id, orderStatus: '待发货' });
    expect([stockOf(1), isUsed(1)]).toEqual([319, 'true']);
  });

  const planner = { productId: 6, productAttr: '计划本 1 本', productPrice: 19.9, buyCount: 1 };
  // Several rows send a total that fits their odd item, so that the price is not what gets them
  // refused: half a book makes 29.9 + 8 = 37.9, 11 books make 657.8 + 8 = 665.8, and two timers
  // make 72 + 6 = 78.
  it.each<[string, Partial<Wish>, string]>([
    ['another price', { item: { ...book, productPrice: 1 }, payAmount: 9 }, '价格已变化'],
    ['no postage', { item: { ...book, postage: 0 }, payAmount: 59.8 }, '价格已变化'],
    ['half a piece', { item: { ...book, buyCount: 0.5 }, payAmount: 37.9 }, '数量有误'],
    ['no piece', { item: { ...book, buyCount: 0 }, payAmount: 8 }, '数量有误'],
    ['a negative count', { item: { ...book, buyCount: -1 } }, '数量有误'],
    ['more than anybody may reserve', { item: { ...book, buyCount: 11 }, payAmount: 665.8 }, '最多可有10件'],
    ['too many pieces', { item: { ...timer, buyCount: 2 }, payAmount: 78 }, '仅剩1件'],
    ['an unknown variant', { item: { ...book, productAttr: '签名版' } }, '规格已下架'],
    ['a used coupon', { couponId: 5, payAmount: 62.8 }, '已被使用'],
    ['an expired coupon', { couponId: 4, payAmount: 47.46 }, '已过期'],
    ["another product's coupon", { item: planner, couponId: 2, payAmount: 9.9 }, '不适用'],
    ['nothing left to pay', { item: planner, couponId: 3, payAmount: 0 }, '无需付款'],
    ['a good coupon and a wrong total', { couponId: 3, payAmount: 1 }, '价格已变化'],
    ['a group for a product without groups', { pinTuanDao: { isSponsor: 1 } }, '不支持拼团'],
  ])('is refused with %s, and takes nothing', async (_, wish, words) => {
    expect((await send(student, wish)).msg).toContain(words);
    // A check that ran after stock or coupon had been taken would show here as a lower number or
    // as 'true'.
    expect([stockOf(1), stockOf(5), stockOf(6), isUsed(3)]).toEqual([320, 1, 500, 'false']);
  });

  it('goes to one of 20 buyers of the last piece', async () => {
    const buyers = furtherStudents.slice(0, 20).map(({ phonenumber }) => askingAs(service, phonenumber));
    // All the requests are under way before a reply is awaited, so the buyers compete for a stock
    // of 1.
    const replies = await Promise.all(buyers.map((buyer) => send(buyer, { item: timer, payAmount: 42 })));
    expect(replies.filter(({ code }) => code === 200)).toHaveLength(1);
    expect(stockOf(5)).toBe(0);
  });
});

describe('the life of an order', () => {
  it('ships two minutes after the payment, and is complete when its owner confirms the receipt', async () => {
    const order = await create();
    expect((await claimPaid(order)).data).toBe(false);
    await pay(order);
    expect((await claimPaid(order)).data).toBe(true);
    // One millisecond short of two minutes the order has not shipped, so its receipt can't be
    // confirmed. The next `pass(1)` reaches the limit exactly, and that already counts as shipped.
    pass(2 * MINUTE - 1);
    expect((await takeOver(order)).code).toBe(409);
    pass(1);
    const shipped = await read(order);
    expect(shipped).toMatchObject({ orderStatus: '已发货', payType: '微信支付' });
    expect(shipped.deliveryId).not.toBe('');
    expect([(await takeOver(order)).data, (await takeOver(order)).data]).toEqual([true, true]);
    expect((await read(order)).orderStatus).toBe('已完成');
  });

  it('keeps a payment that the app never reported: no second payment, no cancel, no time-out', async () => {
    const order = await create();
    const signed = await sign(order);
    expect([await paySigned(signed), await paySigned(signed)]).toEqual(['paid', 'already paid']);
    // 31 minutes lie beyond the 30 after which an unpaid order closes, and beyond the two after
    // which a paid one ships. The state 已发货 therefore shows that the payment held.
    pass(31 * MINUTE);
    expect([(await cancel(order)).code, (await sign(order)).code]).toEqual([409, 409]);
    expect((await read(order)).orderStatus).toBe('已发货');
  });

  it.each([
    ['is cancelled twice', async (order: Order) => [await cancel(order), await cancel(order)]],
    ['waits 30 minutes', () => pass(30 * MINUTE)],
  ])('gives stock and coupon back once when it %s, and can no longer be paid', async (_, close) => {
    const order = await create({ couponId: 2, payAmount: 57.8 });
    // The payment is signed while the order is still open. The signature stays genuine after the
    // closing, so the state of the order has to be what stops the payment.
    const signed = await sign(order);
    await close(order);
    expect(await paySigned(signed)).toBe('order closed');
    expect((await read(order)).orderStatus).toBe('已关闭');
    // Giving the stock back twice would make 321.
    expect([stockOf(1), isUsed(2)]).toEqual([320, 'false']);
  });

  it('is not paid with a forged signature, and does not free its coupon when the app says so', async () => {
    const order = await create({ couponId: 2, payAmount: 57.8 });
    await sign(order);
    expect(await paySigned({ signMap: { prepayid: `wx${order.orderSn}`, sign: 'guess' } })).toBe(
      'bad signature',
    );
    await student('PUT /store/api/userCoupon/updateById', { id: 2, ifUse: 'false' });
    expect(isUsed(2)).toBe('true');
  });

  it("adds essay credits to the buyer once, also when another account's call notices the payment", async () => {
    const buyer = askingAs(service, '13800000005');
    const item = { productId: 7, productAttr: '简批 5 次', productPrice: 65, buyCount: 2 };
    const order = await create({ item, payAmount: 130 }, buyer);
    await pay(order, buyer);
    // This call has no account and asks for products, yet it may be the one that books the
    // credits. The owner's read after it must not book them again: 2 × 5 makes 10, a second
    // booking would make 20.
    await asking(service)('GET /store/api/noToken/appPage/1/80');
    expect((await read(order, buyer)).orderStatus).toBe('已完成');
    expect(service.store.of(credits).find({ userOpenid: order.userOpenid })?.favourableNum).toBe(10);
  });

  it('shows essay credits on the essay tab, although the app never reports the payment', async () => {
    const buyer = askingAs(service, '13800000005');
    const item = { productId: 7, productAttr: '简批 5 次', productPrice: 65, buyCount: 1 };
    const order = await create({ item, payAmount: 65 }, buyer);
    await pay(order, buyer);
    // Nothing reads the order between the payment and this call, so the essay query has to take
    // notice of the payment by itself.
    const { data } = await buyer(`GET /exam/api/essay/correctUser/getByOpenidAndType/${order.userOpenid}/1`);
    expect(data).toMatchObject([{ favourableNum: 5 }]);
  });

  it('returns its stock and can no longer be paid when its account is deleted', async () => {
    const signed = await sign(await create({ item: timer, payAmount: 42 }));
    await student(`DELETE /system/api/sys/user/delUserById/${service.signIn('13800000001').user.id}`);
    expect([stockOf(5), await paySigned(signed)]).toEqual([1, 'order closed']);
  });

  it('offers a paid group to others, and ships its orders only when it is full', async () => {
    const [second, third] = [askingAs(service, '13800000101'), askingAs(service, '13800000102')];
    const offers = async (who: Ask) =>
      listOf(readOpenGroup)((await who('GET /store/api/order/pintuan/getPtOrderList/3')).data);
    const wish = {
      item: { productId: 3, productAttr: '高频 800 词卡', productPrice: 29.9, buyCount: 1 },
      payAmount: 29.9,
    };
    const first = await create({ ...wish, pinTuanDao: { isSponsor: 1 } });
    // Compares these two fields alone and leaves the rest of the offer open. One place is left
    // besides the sponsor's, so the group is for two.
    const offer = expect.objectContaining({ orderSn: first.orderSn, surplusNum: 1 }) as unknown;
    expect(await offers(second)).not.toContainEqual(offer);
    await pay(first);
    expect(await offers(second)).toContainEqual(offer);
    expect(await offers(student)).not.toContainEqual(offer);

    const joining = { ...wish, pinTuanDao: { isSponsor: 0, sponsorOrderSn: first.orderSn } };
    const joined = await create(joining, second);
    // The second buyer's order holds the last place before she has paid for it.
    expect((await send(third, joining)).code).toBe(409);
    // Five minutes are more than the two that a paid order otherwise waits, so what holds this one
    // back is the unpaid place in its group.
    pass(5 * MINUTE);
    expect(await read(first)).toMatchObject({
      orderStatus: '待发货',
      ptOrderDetailsDto: { ptStatus: '拼团中' },
    });
    await pay(joined, second);
    pass(2 * MINUTE);
    expect([(await read(first)).orderStatus, (await read(joined, second)).orderStatus]).toEqual([
      '已发货',
      '已发货',
    ]);
  });
});

it.each(['13800000005', '13800000002', '13800000003'])(
  "keeps a student's orders, addresses and coupons from %s",
  async (phone) => {
    const other = askingAs(service, phone);
    const { id, orderSn, userOpenid } = await create();
    // Many of these calls carry the student's own `userOpenid` or order number. Knowing them must
    // not help, because what counts is the account that is signed in.
    const attempts = [
      other(`GET ${detail}/getById/${id}`),
      other(`GET ${detail}/wxGetPtOrderDetail`, { orderSn }),
      other(`GET ${detail}/wxPageByUserOrder/1/10`, { userOpenid, orderStatus: -100 }),
      other(`POST ${detail}/wxUserCancelOrder`, { orderSn, userOpenid }),
      other(`POST ${detail}/wxOrderTakeOver`, { id: 7 }),
      other('GET /store/weChatPay/transactions', { orderNo: orderSn }),
      other('GET /store/aliPayApp/query', { outTradeNo: orderSn }),
      other('GET /store/api/store/userAddress/page/1/20', { userOpenid }),
      other('GET /store/api/store/userAddress/updateDefaultAddress', { id: 2, ifDefault: 1 }),
      other('DELETE /store/api/store/userAddress/removeById/1'),
      other('POST /store/api/userCoupon/pageItems/1/50', { userOpenid }),
      send(other, { couponId: 2, payAmount: 57.8 }),
    ];
    // Both codes are accepted, since a call may either forbid access or say that there is no such
    // thing. An empty list with code 200 would fail.
    for (const { code } of await Promise.all(attempts)) expect([403, 404]).toContain(code);
  },
);

it('keeps one default address at the top of the book, adds a repeated address once, and holds 20', async () => {
  const path = '/store/api/store/userAddress';
  const fields = {
    name: '林知夏',
    phone: '1',
    address: '北京市/北京市/海淀区',
    addressDetail: '学院路 1 号',
  };
  const { data: id } = await student(`POST ${path}/add`, fields);
  expect((await student(`POST ${path}/add`, fields)).data).toBe(id);
  await student(`GET ${path}/updateDefaultAddress`, { id, ifDefault: 1 });
  const listed = list(record((await student(`GET ${path}/page/1/20`)).data).records).map(readUserAddress);
  expect(listed.map((one) => [one.id, one.ifDefault])).toEqual([
    [id, 1],
    [1, 0],
    [2, 0],
  ]);
  // The student starts with two addresses, and the repeated one counts once, which makes three.
  // Rooms 4 to 20 add 17 more, so the room number equals the size of the book, and room 21 is one
  // too many.
  const add = async (room: number) =>
    (await student(`POST ${path}/add`, { ...fields, addressDetail: `${room} 室` })).code;
  for (let room = 4; room <= 20; room++) expect(await add(room)).toBe(200);
  expect(await add(21)).toBe(409);
});
