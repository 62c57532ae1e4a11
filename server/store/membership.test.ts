/*
 * Runs the whole service against a clock that the tests move by hand, and follows membership days
 * as they are bought, refunded, granted and closed. Every test gets a new service, and the
 * requests go through its own calls, while a few steps write straight to its records. Purchases go
 * through `send` and `buy`, and `refund` moves the clock on. The outcome is mostly judged by
 * `read` and `daysLeft`, which ask for the buyer's allowance as the app would.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { readPage } from '@/api/pages';
import { list, record, text } from '@/api/read';
import { readAllowance } from '@/features/chat/allowance';
import { answerBot, WITH_TUTOR } from '@/features/chat/conversations';
import { readOrder, type Order } from '@/features/orders/order';
import { asking, askingAs, type Ask } from '../asking';
import { allowances } from '../exam/answering/allowance';
import { answerMessages, answerSessions } from '../exam/answering/answerChats';
import { essayConfigs } from '../exam/essays/essayConfig';
import { samplePlans } from '../samples/chat/memberships';
import { createService, type Service } from '../service';
import { REFUND_STEP } from './refundSteps';

const auth = '/exam/api/exam/aiAnswerQueAuth';
const DAY = 24 * 3_600_000;

let now: Date;
let service: Service;
let buyer: Ask;
let administrator: Ask;

beforeEach(() => {
  now = new Date('2026-03-09T13:00+08:00');
  // The service gets a function and not a date, so it sees each new value that `pass` assigns to
  // `now`.
  service = createService({ now: () => now });
  buyer = askingAs(service, '13800000005');
  administrator = askingAs(service, '13800000003');
});

/**
 * Puts a new Date in place of the old one instead of changing it, so a date that was handed out
 * earlier keeps its time.
 */
const pass = (ms: number) => (now = new Date(now.getTime() + ms));

const month = { productId: -3, categoryId: 5, productAttr: '月卡', productPrice: 30, buyCount: 1 };
const week = { ...month, productAttr: '周卡', productPrice: 9.9 };
const receiver = { receiverName: '许念安', receiverPhone: '13800000005', receiverDetailAddress: '桂园 6 栋' };

function send(items: (typeof month)[], more: object = {}) {
  // The store refuses a total other than its own, so this one is added up from the items. A test
  // that sends a wrong unit price therefore fails on that price and not on the sum.
  const payAmount = items.reduce((total, item) => total + item.productPrice * item.buyCount, 0);
  return buyer(`POST /store/api/order/detail/addOrder?sessionId=${crypto.randomUUID()}`, {
    orderDetail: { ...receiver, orderItemDaoList: items, payAmount },
    ...more,
  });
}

/** Pays at the provider, as a payment app does. The store hears nothing of it. */
async function buy(item = month): Promise<Order> {
  const order = readOrder((await send([item])).data);
  // The signed order is the only thing that passes from the store to the provider. The store is
  // not told of the payment here, so a test that needs it known has to make a further call.
  const { signMap } = record(await buyer('GET /store/weChatPay/transactions', { orderNo: order.orderSn }));
  await asking(service)('POST /outside/payment/pay', { channel: 'wxpay', order: signMap });
  return order;
}

async function refund({ id }: Order): Promise<void> {
  await buyer('POST /store/api/order/return/add', { orderId: id, reason: '不想要了', description: '买错了' });
  // The step that completes a refund is due only after REFUND_STEP, so the clock has to move
  // before the next call can show the result.
  pass(REFUND_STEP);
}

/** Refunds a card while another one that was bought later still runs, and then that one. */
async function refundBeforeAnother(order: Order): Promise<void> {
  pass(DAY);
  const later = await buy(week);
  // The payment was never reported, so this read lets the store find it before the older card is
  // refunded.
  await read();
  await refund(order);
  await read();
  await refund(later);
}

const said = { sessionIds: 'a', fromName: '', toName: '', content: '', type: 1, isRead: 1, remarks: {} };

/**
 * Runs on through all calls and tests, so no two questions carry the same `createTimer`.
 */
let asked = 0;

/** Asks the AI from a phone with a wrong clock, which dates every question to another day, long ago. */
async function ask(count: number): Promise<void> {
  await read();
  const chat = { toOpenid: answerBot.openid, subject: 'math' };
  const { sessionIds } = record((await buyer('POST /exam/api/exam/aiAnswerAueChatSession/add', chat)).data);
  // `day` only counts the rounds. The date that is sent comes from `asked`, so the questions of
  // one real day look like questions of several days. If uses were counted by the phone's date, a
  // fourth question on one day would go unnoticed.
  for (let day = 1; day <= count; day++) {
    asked += 1;
    const question = {
      sessionIds,
      fromOpenid: 'qrv100005',
      type: 1,
      content: '为什么？',
      createTimer: asked * DAY,
    };
    expect(await buyer('POST /exam/api/exam/aiAnswerQueChatDetail/add', question)).toMatchObject({
      code: 200,
    });
  }
}

/**
 * Writes the answer straight into the records, without a chat or a connection. `isUsed` looks only
 * at the receiver, the role and `arrivedAt`, so these must be right.
 */
function answerAsTutor(): void {
  const sides = {
    fromOpenid: 'qrv100002',
    toOpenid: 'qrv100005',
    chatType: WITH_TUTOR,
    role: '老师',
  } as const;
  service.store
    .of(answerMessages)
    .add({ ...said, ...sides, createTimer: now.getTime(), arrivedAt: now.getTime() });
}

const read = async () => readAllowance((await buyer(`GET ${auth}/getByOpenid/qrv100005`)).data);
/**
 * Rounded, because a refund also moves the clock by REFUND_STEP. The result is negative when the
 * period ended before now.
 */
const daysLeft = async () => Math.round(((await read()).endTimer - now.getTime()) / DAY);
/**
 * Claims 365 days by default. When the buyer sends this after paying for a month, the tests expect
 * the 30 days that were paid for, so the claim must not count.
 */
const addAuth = (who: Ask, more: object = {}) =>
  who(`POST ${auth}/addAuth`, { userOpenid: 'qrv100005', days: 365, handleOpenid: 'system', ...more });
const grant = (days: number, userOpenid = 'qrv100005') =>
  addAuth(administrator, { days, userOpenid, handleOpenid: 'somebody' });
/**
 * Sends back the current record with three false figures, which a later test expects the service
 * to ignore.
 */
const close = async () =>
  administrator(`POST ${auth}/updateById`, { ...(await read()), num: 99, startTimer: 1, endTimer: 1 });

describe('a purchase', () => {
  it('gives its days once, even when the app never reports the payment', async () => {
    const { id } = await buy();
    expect(await read()).toMatchObject({
      type: 1,
      num: 3,
      startTimer: now.getTime(),
      handleOpenid: 'system',
    });
    // Two more ways to report the same payment. Each of them could add the 30 days again, which
    // would leave 60 or more.
    await buyer('POST /store/api/order/detail/paySuccessUpdateOrder', { id });
    expect((await addAuth(buyer)).data).toEqual(await read());
    expect(await daysLeft()).toBe(30);
  });

  // Of 30 days 2 pass, which leaves 28. The week makes that 35, and its refund brings it back to
  // 28.
  it('extends a running period, and a refund takes only its own days off', async () => {
    await buy();
    expect(await daysLeft()).toBe(30);
    pass(2 * DAY);
    const second = await buy(week);
    expect(await daysLeft()).toBe(35);
    await refund(second);
    expect(await daysLeft()).toBe(28);
  });

  // After 6.5 days the older week has half a day left, and the newer one makes that 7.5. The
  // refund of the older takes off only its remaining half day, which leaves 7. A day later the
  // refund of the newer takes off the 6 that are left.
  it('keeps all its days when an older one is refunded, of which some have passed', async () => {
    const older = await buy(week);
    await read();
    pass(6.5 * DAY);
    const newer = await buy(week);
    await read();
    await refund(older);
    expect(await daysLeft()).toBe(7);
    pass(DAY);
    await refund(newer);
    expect(await daysLeft()).toBe(0);
  });

  // The last column is how many of the tutor's lines the store keeps after the end. A chat that
  // still accepts the line has `endChat` 0, and a closed one has 1, hence `1 - heard` below. Eight
  // days outlast the week's card, yet running out does not close a chat as a refund does.
  it.each([
    ['ends with its refund', (order: Order) => refund(order), 0],
    ['ends with the refund of the last card', refundBeforeAnother, 0],
    ['may be finished after its last day', () => pass(8 * DAY), 1],
  ])('opens the tutors, and a chat with one %s', async (_, end, heard) => {
    const order = await buy(week);
    await read();
    const chat = { toOpenid: 'qrv100002', subject: 'math' };
    const begun = record((await buyer('POST /exam/api/exam/aiAnswerAueChatSession/add', chat)).data);
    await end(order);
    // The tutor connects only after `end` has run, so the line is judged by the state of the chat
    // at that time.
    const { token } = service.signIn('13800000002');
    const address = '/exam/api/noToken/queWebsocket/qrv100002';
    const line = service.connect(address, token, { send: () => {}, close: () => {} });
    line?.hear(
      JSON.stringify({ sessionIds: begun.sessionIds, content: '先看定义', type: 1, createTimer: 1 }),
    );
    const conversation = { sessionIds: text(begun.sessionIds) };
    expect(service.store.of(answerMessages).where(conversation)).toHaveLength(heard);
    expect(service.store.of(answerSessions).find(conversation)?.endChat).toBe(1 - heard);
  });

  // Three questions a day are free, so three on each of two days leave the card unused, while a
  // fourth on one day uses it. A single answer by a tutor is enough by itself.
  it.each<[string, string, () => unknown]>([
    ['退款成功', "the day's free uses", async () => [await ask(3), pass(DAY), await ask(3)]],
    ['已拒绝', 'one question more on a day', async () => [await ask(3), pass(DAY), await ask(4)]],
    ['已拒绝', 'an answer by a tutor', () => answerAsTutor()],
  ])('has its refund end as %s after %s', async (refundStatus, _, use) => {
    // These fall on the day before the purchase, so they must not count against the card.
    await ask(3);
    pass(DAY);
    const order = await buy();
    await use();
    await refund(order);
    expect((await buyer(`GET /store/api/order/detail/getById/${order.id}`)).data).toMatchObject({
      refundStatus,
    });
  });

  // The week begins only when the month ends, so the nine questions lie before its start and it
  // can be refunded. They arrive at the very moment the month begins, which counts as within it,
  // and nine is more than a day's free uses. The second refund is therefore refused and the 30
  // days stay.
  it('can be refunded before its own days have begun, but then not the period that was used', async () => {
    const first = await buy();
    await ask(9);
    const second = await buy(week);
    await refund(second);
    expect(await daysLeft()).toBe(30);
    await refund(first);
    expect(await daysLeft()).toBe(30);
  });

  // Closing ends the week's period, and the month then starts a new one. The refund of the week
  // must find none of its days there, or the month would shrink to 23.
  it('leaves a later period alone when an order of a closed one is refunded', async () => {
    const first = await buy(week);
    await close();
    await buy();
    await refund(first);
    expect(await daysLeft()).toBe(30);
  });

  it('gives nothing while it is unpaid', async () => {
    await send([month]);
    expect(await addAuth(buyer)).toMatchObject({ code: 409 });
    // The buyer's sample period ended about two days before the test's clock, and an unpaid order
    // leaves that as it was.
    expect(await daysLeft()).toBe(-2);
  });

  // The price is looked up by `productAttr`, so a year cannot be had for 9.9. Month and week are
  // of one kind and pass the check for mixed orders, so it is the membership's own rule that
  // refuses them.
  it.each([
    ['another price', [{ ...month, productPrice: 0.01 }], {}, '价格已变化'],
    ["a year at the week's price", [{ ...week, productAttr: '年卡' }], {}, '价格已变化'],
    ['an unknown plan', [{ ...month, productAttr: '终身卡' }], {}, '套餐不存在'],
    ['two pieces', [{ ...month, buyCount: 2 }], {}, '只能购买一份'],
    ['a further item', [month, week], {}, '只能购买一份'],
    ['a group', [month], { pinTuanDao: { isSponsor: 1 } }, '不支持拼团'],
  ])('is refused with %s', async (_, items, more, words) => {
    expect((await send(items, more)).msg).toContain(words);
  });

  it('is refused while the offer is hidden', async () => {
    // The plans stay listed, so `isShow` alone must cause the refusal.
    service.store.of(essayConfigs).change(9, { content: [{ isShow: false, serviceList: samplePlans }] });
    expect((await send([month])).msg).toContain('暂未开放');
  });
});

describe('the staff calls', () => {
  it('grant only the three plans, only to accounts, and in the name of the caller', async () => {
    expect([(await grant(8)).code, (await grant(7, 'nobody')).code]).toEqual([400, 404]);
    expect(service.store.of(allowances).find({ userOpenid: 'nobody' })).toBeUndefined();
    // The old period is over, so the seven days count from now and not from its end. The sent
    // `handleOpenid` gives way to the caller's own.
    expect((await grant(7)).data).toMatchObject({
      handleOpenid: 'qrv100003',
      endTimer: now.getTime() + 7 * DAY,
    });
  });

  it('tell the second of two administrators who grant the same membership', async () => {
    const rows = async () => {
      const { data } = await administrator(`POST ${auth}/pageByItems/1/10`, { userOpenid: 'qrv100005' });
      return record(list(record(data).records)[0]);
    };
    const { version } = await rows();
    // Every call has its own `sessionId`, so the second is a grant of its own and not a repeat of
    // the first. Both carry the version that was read before either of them.
    const grantFromList = () =>
      addAuth(administrator, { days: 30, handleOpenid: '', version, sessionId: crypto.randomUUID() });
    expect((await grantFromList()).code).toBe(200);
    // The second grant is refused with or without a version, and the message names the end that
    // the first has set: 9 March plus 30 days is 8 April.
    for (const second of [grantFromList, () => grant(30)])
      expect(await second()).toMatchObject({
        code: 409,
        msg: expect.stringContaining('2026-04-08') as unknown,
      });
    expect(await daysLeft()).toBe(30);
    // A row that is read again has the new version, so a further grant is accepted and adds its 7
    // days to the 30.
    expect((await addAuth(administrator, { days: 7, handleOpenid: '', ...(await rows()) })).code).toBe(200);
    expect(await daysLeft()).toBe(37);
  });

  // All three share one `sessionId`, and each replaces the one before. Added up they would give
  // 402 days, but only the last 30 remain.
  it('can correct a grant again, also when the response to the first correction is lost', async () => {
    for (const days of [365, 7, 30]) {
      pass(1000);
      const sent = { days, handleOpenid: '', sessionId: 'one', corrects: true };
      expect((await addAuth(administrator, sent)).code).toBe(200);
    }
    expect(await daysLeft()).toBe(30);
  });

  it("close by the service's clock, and ignore the rest of the sent record", async () => {
    await grant(30);
    await close();
    expect(await read()).toMatchObject({
      type: 1,
      num: 3,
      startTimer: now.getTime(),
      endTimer: now.getTime(),
    });
  });

  it("do not take an administrator's own downgrade for a closing", async () => {
    const { id } = readAllowance((await grant(7, 'qrv100003')).data);
    expect((await administrator(`POST ${auth}/updateById`, { id, type: 0 })).data).toBe(false);
  });

  // The search text is only a part of the openid, so it finds several accounts. The next day
  // brings both back to 3 uses, and the grant moves its account to the top.
  it("list the last changed record first, with today's uses", async () => {
    const first = async () => {
      const { data } = await administrator(`POST ${auth}/pageByItems/1/10`, { userOpenid: '0000011' });
      return readPage(data, readAllowance).records.slice(0, 2);
    };
    expect(await first()).toMatchObject([{ num: 2 }, { num: 1 }]);
    pass(DAY);
    await grant(7, '13800000110qrv');
    expect(await first()).toMatchObject([{ userOpenid: '13800000110qrv', num: 3 }, { num: 3 }]);
  });

  // The first call borrows an administrator's openid as `handleOpenid`, and the second is for
  // somebody else's account. Neither a tutor nor a buyer may do this, or list or change records.
  it.each(['13800000002', '13800000005'])('are refused to %s', async (phone) => {
    const who = askingAs(service, phone);
    const replies = [
      await addAuth(who, { handleOpenid: 'qrv100003' }),
      await addAuth(who, { userOpenid: 'qrv100001' }),
      await who(`POST ${auth}/pageByItems/1/10`),
      await who(`POST ${auth}/updateById`, { id: 1, type: 0 }),
      await who(`POST ${auth}/updateById`, { id: 2, type: 1, endTimer: now.getTime() + DAY }),
    ];
    expect(replies.map(({ code }) => code)).toEqual([403, 403, 403, 403, 403]);
  });
});
