/*
 * Plays through what happens to a student's courses when she orders, pays, watches, gives back or
 * buys inside the app, and when staff step in. Each test drives the service with a buyer's calls
 * and then compares her course list, her orders and, where needed, the stored enrolments. All
 * tests share the variables for the clock, the service and the buyer, which are set anew before
 * each test, so helpers must read them when called. Payments, refunds and time limits depend on a
 * clock that only the tests move.
 */
import { buyer, type Buyer, type Wish } from '@tests/buyer';
import { beforeEach, describe, expect, it } from 'vitest';
import { list, number, record } from '@/api/read';
import type { Order } from '@/features/orders/order';
import { asking, askingAs } from '../asking';
import { enrolments } from '../plan/enrolment';
import { members } from '../plan/supervisor/members';
import { createService, type Service } from '../service';
import { contracts } from '../system/contracts/contractRecords';
import { notices } from '../system/notices';

/**
 * The account behind the phone that the student signs in with below. The two have to stay in step,
 * because some checks go to the store by this id.
 */
const userOpenid = 'qrv100005';

let now: Date;
let service: Service;
let student: Buyer;

beforeEach(() => {
  now = new Date('2026-03-09T13:00+08:00');
  service = createService({ now: () => now });
  student = buyer(service, '13800000005');
  // The buyer starts without her sample enrolments, which wait for a review.
  service.store.of(enrolments).removeNaming(['userOpenid'], userOpenid);
});

/**
 * Moves the clock that the service reads, so half an hour or a week passes without waiting.
 */
const pass = (minutes: number) => (now = new Date(now.getTime() + minutes * 60_000));

const wish = (productId: number, courseId: number, productPrice: number, buyCount = 1): Wish => ({
  item: { productId, categoryId: 8, courseId, productPrice, buyCount },
  payAmount: productPrice * buyCount,
});
const course = wish(-2, 202, 399);
/** The package holds the courses 202, 204 and 205. */
const bundle = wish(-3, 156, 899);

async function listed() {
  const { data } = await student.ask('POST /plan/api/teach/userEntry/pageByApp/1/20');
  const ids = list(record(data).records).map((one) => number(record(one).courseId));
  // Only the courses of the package are kept, so other entries in her list do not matter. The
  // plain sort compares the ids as text, which is right here because all have three digits.
  return ids.filter((id) => [202, 204, 205].includes(id)).sort();
}
const enrolmentIn = (courseId: number) => service.store.of(enrolments).find({ userOpenid, courseId });

const tokenOf = 'GET /plan/api/teach/courseVideo/getBjyOnDemandToken';

/** The app asks for a film's token whether the lesson is watched or downloaded. The student agrees to what that ends. */
async function openFilm(courseId: number, lesson: number) {
  // The second number is the lesson. Lesson 0 is one of the free ones and leaves the right to a
  // refund alone, while lesson 1 is a paid one.
  const videoId = `video-${courseId}-${lesson}-0-0`;
  const { data } = await student.ask(tokenOf, { videoId });
  // Sends the first answer back along with the film. If that answer named an order whose refund
  // would end, this second call is the student's consent.
  await student.ask(tokenOf, { videoId, ...record(data) });
}

/** Opens a paid lesson of course 202 as a student who has not been asked anything. */
const openUnasked = () => student.ask(tokenOf, { videoId: 'video-202-1-0-0' });

const takeOffList = (courseId: number) =>
  student.ask(`DELETE /plan/api/teach/userEntry/removeById/${enrolmentIn(courseId)?.id}`);

/**
 * Gives the status after two minutes, by which time the store has decided on the request. It is
 * 退款成功 or 已拒绝, depending on what was watched.
 */
async function refund(order: Order): Promise<string> {
  await student.askRefund(order);
  pass(2);
  return (await student.read(order)).refundStatus;
}

describe('buying a course', () => {
  // Each row differs from an acceptable order in one respect, and the words tell which rule has
  // refused it. Two copies come with the matching amount of 798, so it is the count that is
  // refused and not the price.
  it.each<[string, Wish, string]>([
    ['a changed price', wish(-2, 202, 1), '价格已变化'],
    ['two of it', wish(-2, 202, 399, 2), '只能购买一份'],
    ['a free course', wish(-2, 101, 0), '免费'],
    ["a package's id as a course", wish(-2, 156, 899), '下架'],
    ['a coupon', { ...course, couponId: 1 }, '不能使用优惠券'],
    ['a group', { ...course, pinTuanDao: { isSponsor: 1 } }, '不支持拼团'],
  ])('is refused with %s', async (_, refused, words) => {
    expect((await student.send(refused)).msg).toContain(words);
  });

  it('approves a refused enrolment and makes one contract, although the app never reports the payment', async () => {
    const refused = { userOpenid, courseId: 204, courseName: '', courseImg: '', createTime: '' };
    // The payment has to overrule an earlier refusal by staff for one of the three courses.
    service.store.of(enrolments).add({ ...refused, checkStatus: '审核不通过' });
    const { orderSn } = await student.buy(bundle);
    expect(await listed()).toEqual([202, 204, 205]);
    expect(enrolmentIn(204)?.checkStatus).toBe('审核通过');
    // One contract belongs to the whole order, not one to each course.
    expect(service.store.of(contracts).where({ orderSn })).toHaveLength(1);
  });

  it("shows on the package's page, although the app never reports the payment", async () => {
    await student.buy(bundle);
    const { data } = await student.ask('GET /plan/api/noToken/courseListMultiple/getByIds/156', {
      userOpenid,
    });
    // The course list is not asked for first, so the page has to show the three enrolments by
    // itself.
    expect(list(record(data).courseListDaos).filter((one) => record(one).userEntry)).toHaveLength(3);
  });

  it('is refused a second time, at the order and at the signing of an earlier order', async () => {
    // Ordered while she did not own the course yet, so only the signing can still stop it. The
    // package bought in between already contains course 202.
    const earlier = await student.create(course);
    await student.buy(bundle);
    expect((await student.send(course)).msg).toContain('已拥有');
    expect((await student.sign(earlier)).msg).toContain('已拥有');
  });

  it('is paid once when two phones have each signed an order for it', async () => {
    const first = await student.sign(await student.create(course));
    const second = await student.sign(await student.create(course));
    // The first order is paid first and is closed already, so it is not the second payment that
    // closes it. By the time a second order for the same course is signed, the first signature can
    // no longer take money.
    expect([await student.paySigned(first), await student.paySigned(second)]).toEqual([
      'order closed',
      'paid',
    ]);
  });

  it('can be left unpaid 20 times, and again once an order is cancelled or has run out', async () => {
    const codes = [];
    // Sent one after another, so that each order counts towards the limit of the next.
    for (let count = 0; count < 20; count++) codes.push((await student.send(course)).code);
    expect(new Set(codes)).toEqual(new Set([200]));
    expect((await student.send(course)).msg).toBe('最多可有20个待付款订单，请先付款或取消原订单');
    // After 30 minutes the unpaid orders have run out and no longer count.
    pass(30);
    expect((await student.send(course)).code).toBe(200);
  });

  it('is the course to go on with from its payment until its refund', async () => {
    const toGoOnWith = async () =>
      (await student.ask(`GET /plan/api/teach/userLookRecord/getByUserOpenid/${userOpenid}`)).data;
    const order = await student.buy(course);
    // The course is offered with a schedule of 0 before any lesson was watched.
    expect(await toGoOnWith()).toMatchObject({ courseId: 202, schedule: 0 });
    await student.ask('POST /plan/api/teach/userLookRecord/add', { courseId: 202, courseSection: '导学' });
    expect(await toGoOnWith()).toMatchObject({ courseId: 202, courseSection: '导学' });
    await student.askRefund(order);
    pass(2);
    // The record of the lesson she watched must not bring the course back after the refund.
    expect(await toGoOnWith()).toBeNull();
  });

  it('is refunded after its free lessons, but not after another one, even when it is off her list', async () => {
    const order = await student.buy(bundle);
    await listed();
    // A free lesson leaves no objection, so this first order can be refunded and the package
    // bought again.
    await openFilm(204, 0);
    expect((await student.read(order)).refundObjection).toBe('');
    expect(await refund(order)).toBe('退款成功');

    const again = await student.buy(bundle);
    await listed();
    await openFilm(204, 1);
    // Removing the course from her list must not hide that a paid lesson was opened.
    await takeOffList(204);
    expect((await student.read(again)).refundObjection).toBe('已观看或下载过试听以外的课时');
    await student.askRefund(again);
    pass(2);
    expect(await student.read(again)).toMatchObject({
      refundStatus: '已拒绝',
      returnApply: { refusal: '已观看或下载过试听以外的课时' },
    });
  });

  // Videos, recordings and live classes are opened by different calls, and each of them has to ask
  // before it ends the right to a refund.
  it.each([
    ['a video', 'getBjyOnDemandToken', { videoId: 'video-202-1-0-0' }],
    ['a recording', 'getBjyPlayBackToken', { roomId: 'class-202-2' }],
    ['a running live class', 'getRoomCode', { roomId: 'class-202-3' }],
  ])(
    'is refunded until its buyer has agreed, once, that %s ends her right to that',
    async (_, call, film) => {
      const order = await student.buy(course);
      await listed();
      const open = (agreed = {}) =>
        student.ask(`GET /plan/api/teach/courseVideo/${call}`, { ...film, ...agreed });
      expect((await open()).msg).toContain('（¥399）将不能再退款');
      // The question alone costs her nothing. Only sending the answer back does.
      expect((await student.read(order)).refundObjection).toBe('');
      // The refund is requested before she agrees, and her consent arrives while the request is
      // still waiting. The consent wins, so the request ends as 已拒绝.
      await student.askRefund(order);
      const { data } = await open();
      expect(data).toEqual({ endsRefundOf: order.orderSn });
      // The first call sends the consent and the second sends none. Both succeed, because she is
      // asked only once.
      expect([(await open(record(data))).code, (await open()).code]).toEqual([200, 200]);
      pass(2);
      expect((await student.read(order)).refundStatus).toBe('已拒绝');
    },
  );

  it('opens without a question once the time for a refund has passed, also when a newer order covers it', async () => {
    await student.buy(course);
    // One minute more than seven days, so the older order can no longer be refunded.
    pass(7 * 24 * 60 + 1);
    const newer = await student.buy(bundle);
    await listed();
    expect((await openUnasked()).data).toContain('token');
    // The lesson was opened on the strength of the older order, which has nothing left to lose, so
    // the newer one keeps its right to a refund.
    expect((await student.read(newer)).refundObjection).toBe('');
  });

  it('asks a buyer who could return two orders for it, because only one of them is refunded after its use', async () => {
    await student.buy(course);
    await student.buy(bundle);
    await listed();
    // Both orders contain the course and could be returned, so the question names the two with
    // their prices.
    expect((await openUnasked()).msg).toMatch(/（¥899）和.*（¥399）中的一个将不能再退款/);
    await openFilm(202, 1);
    // Having agreed once, she is not asked again for the order that could still be returned.
    expect((await openUnasked()).data).toContain('token');
  });

  it('is refunded once of two payments for a watched course', async () => {
    const orders = [await student.buy(course), await student.buy(bundle)];
    await listed();
    await openFilm(202, 1);
    for (const order of orders) await student.askRefund(order);
    pass(2);
    const statuses = await Promise.all(orders.map(async (order) => (await student.read(order)).refundStatus));
    // Which of the two is refunded does not matter, so the statuses are sorted before they are
    // compared.
    expect(statuses.sort()).toEqual(['已拒绝', '退款成功']);
    expect(await listed()).toContain(202);
  });

  it('is not refunded a second time after it was watched, when the refund of its first order leaves it open', async () => {
    const [single, whole] = [await student.buy(course), await student.buy(bundle)];
    await listed();
    await openFilm(202, 1);
    // The single course is refunded because the package still covers what she watched. After that
    // the package is the only order left for it, so its refund is refused.
    expect([await refund(single), await refund(whole)]).toEqual(['退款成功', '已拒绝']);
    expect(await listed()).toEqual([202, 204, 205]);
  });

  it('gives an enrolment that waited with its payment vouchers back to the review after a refund', async () => {
    const buyVoucher = ['/static/sample/voucher-1.svg'];
    const waiting = { userOpenid, courseId: 204, courseName: '', courseImg: '', createTime: '', buyVoucher };
    const order = await student.create(bundle);
    // The signing comes before the waiting enrolment is added, because a course whose payment is
    // under review is not sold.
    const signed = await student.sign(order);
    const before = service.store.of(enrolments).add({ ...waiting, checkStatus: '未审核' });
    await student.paySigned(signed);
    expect(await listed()).toEqual([202, 204, 205]);
    await student.askRefund(order);
    pass(2);
    expect(await listed()).toEqual([204]);
    // The whole record must be back as it was, with its vouchers and its state of 未审核, so that
    // staff can go on checking it.
    expect(enrolmentIn(204)).toEqual(before);
  });

  it('is undone by a refund, except for the courses that another paid order covers', async () => {
    const [single, whole] = [await student.buy(course), await student.buy(bundle)];
    await student.askRefund(single);
    pass(2);
    // Course 202 was in both orders, so it stays open until the package is refunded as well.
    expect(await listed()).toEqual([202, 204, 205]);
    await student.askRefund(whole);
    pass(2);
    expect(await listed()).toEqual([]);
    expect((await student.send(course)).code).toBe(200);
  });
});

describe('a course that staff open, move or check', () => {
  // A function, because the service is a new one for every test and does not exist yet when this
  // block is read.
  const administrator = () => askingAs(service, '13800000003');
  const entry = '/plan/api/teach/userEntry';
  const remark = { handleRemark: '线下转账399元' };
  const open = () =>
    administrator()(`POST ${entry}/add`, { courseId: 202, userOpenid, checkStatus: 3, ...remark });
  const enrolAgain = (courseId = 202) => student.ask(`POST ${entry}/add`, { courseId, checkStatus: 0 });
  const stateOf = async () => (await student.ask(`GET ${entry}/getUserRecord`, { courseId: 202 })).data;

  // Lesson 0 is free and lesson 1 is not. What the classmate watches after the move decides on the
  // buyer's refund: after the free lesson the course is taken from the classmate again, after the
  // other one it stays.
  it.each([
    ['was not watched', 0, '退款成功', 0],
    ['was watched', 1, '已拒绝', 1],
  ])('is refunded to its buyer after a move only if it %s there', async (_, lesson, refundStatus, left) => {
    const order = await student.buy(course);
    await listed();
    const classmate = 'qrv100001';
    await administrator()(`PUT ${entry}/updateById`, { ...enrolmentIn(202), userOpenid: classmate });
    // The move takes the course from the buyer's list, and she cannot claim it back without
    // paying.
    expect([await listed(), (await enrolAgain()).msg]).toEqual([[], '该课程需要购买']);
    const videoId = `video-202-${lesson}-0-0`;
    // The classmate gets the token at once, since the question about a refund is not put to
    // somebody who did not pay.
    expect((await buyer(service, '13800000001').ask(tokenOf, { videoId })).data).toContain('token');
    expect(await refund(order)).toBe(refundStatus);
    const held = service.store.of(enrolments).where({ courseId: 202, userOpenid: classmate });
    expect(held).toHaveLength(left);
  });

  /** Staff have refused the proof of a payment outside the store, so the student pays an order. */
  function buyAfterRefusal(): Promise<Order> {
    const refused = { userOpenid, courseId: 202, courseName: '', courseImg: '', createTime: '' };
    service.store.of(enrolments).add({ ...refused, checkStatus: '审核不通过' });
    return student.buy(course);
  }
  // Sends the enrolment as it is stored, with nothing new but the remark.
  const approve = () =>
    administrator()(`PUT ${entry}/updateById`, { ...enrolmentIn(202), version: undefined, ...remark });

  // The same approval has two meanings. After a refused proof of payment it accepts that payment,
  // so the course outlives the refund of the order. Without such a proof it only adds a remark,
  // and the course closes with the order.
  it.each<[string, () => Promise<Order>, () => Promise<unknown>, number[]]>([
    ['stays open', () => student.buy(course), open, [202]],
    ['stays open after another payment was approved', buyAfterRefusal, approve, [202]],
    ['is closed after a new remark', () => student.buy(course), approve, []],
  ])('%s when the order that had opened it is refunded', async (_, pay, act, left) => {
    const order = await pay();
    await listed();
    await act();
    expect(enrolmentIn(202)).toMatchObject({ ...remark, handleOpenid: 'qrv100003' });
    expect(await refund(order)).toBe('退款成功');
    expect(await listed()).toEqual(left);
  });

  it.each<[string, () => Promise<unknown>]>([
    ['an order', () => student.buy(course).then(listed)],
    ['a payment outside the store', open],
  ])('is hers without another payment when she has taken it off her list after %s', async (_, pay) => {
    await pay();
    const before = enrolmentIn(202);
    await takeOffList(202);
    // Off her list, the course is neither gone nor open: its state tells the app that it can be
    // restored.
    expect([await listed(), await stateOf()]).toEqual([
      [],
      expect.objectContaining({ checkStatus: '可恢复' }),
    ]);
    expect((await student.send(course)).msg).toContain('已拥有');
    expect((await enrolAgain()).code).toBe(200);
    // Compared with the record from before, so restoring must not change who opened the course or
    // through which order.
    expect([await listed(), enrolmentIn(202)]).toEqual([[202], before]);
  });

  it('is not sold while staff check a payment for it, not in a package and not off her list either', async () => {
    const waiting = { userOpenid, courseId: 202, courseName: '', courseImg: '', createTime: '' };
    service.store.of(enrolments).add({ ...waiting, checkStatus: '未审核' });
    const attempts = async () => {
      const replies = [await student.send(course), await student.send(bundle), await enrolAgain()];
      // The three replies are reduced to their distinct messages, so a single entry proves that
      // all were refused for the same reason.
      return [...new Set(replies.map(({ msg }) => msg))];
    };
    expect(await attempts()).toEqual(['课程还在审核中！']);
    await takeOffList(202);
    expect(await attempts()).toEqual(['课程还在审核中！']);
  });

  it('is refunded although the study supervisor has opened lessons of it, before the payment and after it', async () => {
    const [member] = service.store.of(members).where({ isVip: 1 });
    // Points the lessons that a supervised member may open at course 202, so the student can watch
    // without having bought anything.
    const subjectDaos = member?.subjectDaos.map((bound) => ({ ...bound, courseId: 202 }));
    service.store.of(members).change(member?.id ?? 0, { userOpenid, subjectDaos });
    expect((await openUnasked()).data).toContain('token');
    const order = await student.buy(course);
    await listed();
    expect((await openUnasked()).data).toContain('token');
    // Her paid lesson was opened through the supervision, so it does not count against the order.
    expect(await refund(order)).toBe('退款成功');
  });
});

describe('the receipt of an in-app purchase', () => {
  // The in-app price of 458 differs from the standard price of 399, and this tells the two kinds
  // of order apart.
  const inApp = wish(-2, 202, 458);

  // The default buyer is looked up at each call, so it is the student of the running test. A test
  // can pass another account's buyer instead.
  const purchase = async (productId = 'courseId202', { ask } = student) =>
    record(list(await ask('POST /outside/appStore/purchase', { productId }))[0]);

  // Without an order the id is left undefined, as when a phone holds a receipt but does not know
  // its order.
  const verify = async (order: Order | undefined, transaction: object) =>
    (await student.ask('POST /store/api/appleIap/verifyReceipt', { id: order?.id, ...transaction })).code;

  const cancel = ({ orderSn }: Order) =>
    student.ask('POST /store/api/order/detail/wxUserCancelOrder', { orderSn });

  it('is the only payment that can be made while its order is open, and only Apple refunds it', async () => {
    // Both ordinary orders have to exist before the in-app one, because no further order for the
    // course is accepted while that one is open.
    const unsigned = await student.create(course);
    const signed = await student.sign(await student.create(course));
    const order = await student.create(inApp);
    expect([unsigned.refundObjection, order.refundObjection]).toEqual(['', '苹果内购由 Apple 退款']);
    // The signature was given earlier, yet it must not take money once the in-app order exists.
    expect(await student.paySigned(signed)).toBe('order closed');
    const attempts = [
      student.send(inApp),
      student.send(course),
      student.send(bundle),
      student.sign(unsigned),
    ];
    for (const { msg } of await Promise.all(attempts)) expect(msg).toContain('已有待付款订单');
    await cancel(order);
    // Cancelling the in-app order lifts the block, and the order that had never been signed can be
    // paid after all.
    expect(await student.paySigned(await student.sign(unsigned))).toBe('paid');
  });

  it('keeps its order open, and is not paid for again by a payment app, until it reaches the store', async () => {
    const order = await student.create(inApp);
    const transaction = await purchase();
    // Apple has already taken the money, so the order may not be cancelled although the store has
    // no receipt yet.
    expect((await cancel(order)).code).toBe(409);
    expect((await student.sign(order)).msg).toContain('已通过苹果内购付款');
    // An unpaid order would have run out after 30 minutes. This one stays open, because it waits
    // for its receipt.
    pass(31);
    expect((await student.send(course)).msg).toContain('已通过苹果内购付款');
    expect(await student.read(order)).toMatchObject({ orderStatus: '待付款', awaitsReceipt: true });
    await verify(order, transaction);
    expect((await student.send(bundle)).code).toBe(200);
  });

  it('can be neither made nor listed by anybody else in her name', async () => {
    const order = await student.create(inApp);
    const sent = { productId: 'courseId202', userName: userOpenid };
    // A caller who is not signed in and one who is signed in as somebody else are refused with
    // different codes.
    for (const [ask, code] of [
      [asking(service), 28004],
      [askingAs(service, '13800000001'), 403],
    ] as const) {
      expect(await ask('POST /outside/appStore/purchase', sent)).toMatchObject({ code });
      expect(await ask('POST /outside/appStore/openTransactions', sent)).toMatchObject({ code });
    }
    // A purchase in her name would have made this cancellation fail with 409, so its success shows
    // that none was made.
    expect((await cancel(order)).code).toBe(200);
  });

  it('closes an order that was signed after its own was cancelled', async () => {
    const order = await student.create(inApp);
    await cancel(order);
    const signed = await student.sign(await student.create(course));
    // The payment sheet may still have been confirmed after the cancellation. Its receipt then
    // counts, and the signature given in the meantime is worthless.
    await verify(order, await purchase());
    expect(await student.paySigned(signed)).toBe('order closed');
  });

  it('has an order that no payment app can pay, because its payment sheet may be open', async () => {
    expect((await student.sign(await student.create(inApp))).msg).toContain('只能通过苹果内购支付');
  });

  it('refunds a payment that was made for the same course while its payment sheet was open', async () => {
    const order = await student.create(inApp);
    await cancel(order);
    const second = await student.buy(course);
    const wholePackage = await student.buy(bundle);
    expect(await verify(order, await purchase())).toBe(200);
    // The course was paid for twice, so the payment by the other app goes back without a request.
    // The package overlaps too, but it is a different offer and stays paid.
    expect(await student.read(second)).toMatchObject({ orderStatus: '已关闭', refundStatus: '退款成功' });
    expect((await student.read(wholePackage)).refundStatus).toBe('未申请');
    // The enrolment must no longer hang on the refunded order, or the course would close with it.
    expect(enrolmentIn(202)?.orderSn).not.toBe(second.orderSn);
    expect(await listed()).toEqual([202, 204, 205]);
    expect(service.store.of(notices).find({ userOpenid, msgTitle: '退款通知' })?.msg).toContain('¥399');
  });

  // The rows cover both directions, a course before a package and a package before a course, and
  // both ways for the wait to end.
  it.each<[string, Wish, Wish, (order: Order) => unknown]>([
    ['its own phone has cancelled too', inApp, bundle, cancel],
    ['its time to pay has run out', wish(-3, 156, 1048), course, () => pass(30)],
  ])(
    'holds back an overlapping offer after a cancellation elsewhere, until %s, and does not refund it',
    async (_, first, second, end) => {
      // A second buyer on the same account acts as another phone.
      const otherPhone = buyer(service, '13800000005');
      const order = await student.create(first);
      await otherPhone.ask('POST /store/api/order/detail/wxUserCancelOrder', { orderSn: order.orderSn });
      // A cancellation from elsewhere cannot close the payment sheet on the first phone, so the
      // other offer has to wait.
      expect((await otherPhone.send(second)).msg).toContain('30 分钟后再试');
      await end(order);
      const overlapping = await otherPhone.buy(second);
      const productId = first === inApp ? 'courseId202' : 'coursePackageId156';
      expect(await verify(order, await purchase(productId))).toBe(200);
      expect(await otherPhone.read(overlapping)).toMatchObject({
        orderStatus: '已完成',
        refundStatus: '未申请',
      });
    },
  );

  it('is charged once when two phones confirm their payment sheets', async () => {
    const first = await student.create(inApp);
    await cancel(first);
    const second = await student.create(inApp);
    const transaction = await purchase();
    // Confirming a second time yields the same transaction and no new charge.
    expect(await purchase()).toEqual(transaction);
    // Both phones hand in the one transaction and both are told that it succeeded, but it pays the
    // first order only. The second is closed without a payment.
    expect([await verify(first, transaction), await verify(second, transaction)]).toEqual([200, 200]);
    expect((await student.read(first)).orderStatus).toBe('已完成');
    expect(await student.read(second)).toMatchObject({ orderStatus: '已关闭', payType: '未支付' });
    expect((await buyer(service, '13800000005').send(bundle)).code).toBe(200);
  });

  it('pays one order, also a closed one, and may be sent again', async () => {
    // Another course at the same price, so the amount alone cannot decide which order a receipt
    // pays.
    const other = await student.create(wish(-2, 205, 458));
    const order = await student.create(inApp);
    const transaction = await purchase();
    pass(31);
    // Handing in the same receipt again for its own order succeeds and changes nothing, which
    // matters when an answer was lost on the way.
    expect([await verify(order, transaction), await verify(order, transaction)]).toEqual([200, 200]);
    expect(await verify(other, transaction)).toBe(400);
    expect(await student.read(order)).toMatchObject({ orderStatus: '已完成', payType: '苹果支付' });
    expect(await listed()).toEqual([202]);
    expect((await student.askRefund(order)).msg).toContain('Apple');
    // The store cannot refund this order itself, so there is no right that the lesson could end
    // and no question to ask.
    expect((await openUnasked()).data).toContain('token');
  });

  it('finds its order when it comes from another phone, which cannot name it', async () => {
    const order = await student.create(inApp);
    await student.create(wish(-2, 205, 458));
    // No order is named, and two orders at 458 are waiting. The purchased product has to lead to
    // the right one.
    expect(await verify(undefined, await purchase())).toBe(200);
    expect((await student.read(order)).orderStatus).toBe('已完成');
  });

  // The transactions are functions, because a purchase needs the service and the student of the
  // running test.
  it.each<[string, Wish, () => Promise<object>]>([
    ['is forged', inApp, async () => ({ ...(await purchase()), receipt: 'forged' })],
    ['is for another course of the same price', inApp, () => purchase('courseId205')],
    ["is another account's", inApp, () => purchase('courseId202', buyer(service, '13800000001'))],
    ['meets an order at the standard price', course, () => purchase()],
  ])('pays nothing when it %s', async (_, ordered, transaction) => {
    // The order is created before the purchase is made, so each row fails on its receipt or its
    // price and not on a missing order.
    expect(await verify(await student.create(ordered), await transaction())).toBe(400);
    expect(await listed()).toEqual([]);
  });
});
