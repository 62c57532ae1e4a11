// How an order moves from one status to the next. There is no merchant's page, so time acts for the merchant: an order
// stores when its next step is due, and every call to the store first takes the steps that are due. There are no timers.
import { hasOpenRefund } from '@/features/orders/order';
import { calls, type Call, type Handler } from '../call';
import { closeTrade, newPayments } from '../outside/paymentProvider';
import { returnCoupon } from './couponRecords';
import { countPayment, endOfGroup, forgetStarter, hasFailed } from './groups';
import { awaitsReceipt } from './inAppOrders';
import { kindOfOrder } from './itemKinds';
import { orders, type OrderStatus, type StoredOrder } from './orderRecords';
import { grant, refundUnasked, settleRefunds, takeRefundSteps } from './refundSteps';

export const TIME_TO_PAY = 30 * 60_000;
const TIME_TO_SHIP = 2 * 60_000;

/**
 * Use this in place of `calls` in every handler file of the store, and in others whose replies show what a due step
 * changes: the message centre lists the notice of a refund.
 */
export function storeCalls(table: Record<string, Handler>) {
  const afterDueSteps =
    (handler: Handler): Handler =>
    (call) => {
      takeDueSteps(call);
      return handler(call);
    };
  return calls(Object.fromEntries(Object.entries(table).map(([name, run]) => [name, afterDueSteps(run)])));
}

const dueOrders = (call: Call, status: OrderStatus): StoredOrder[] =>
  call
    .records(orders)
    .upTo('dueAt', call.now.getTime())
    .filter(({ orderStatus }) => orderStatus === status);

const payTypes = { wxpay: '微信支付', alipay: '支付宝' };

/**
 * Takes the due steps of all accounts, because a group waits for its members' payments and a place in stock for somebody
 * else's order to close. Orders without a due step cost nothing here, however many there are. The payments come first, so
 * that no order is shown, signed or closed after it was paid.
 */
export function takeDueSteps(call: Call): void {
  for (const { orderSn, channel, at } of newPayments(call)) {
    const order = call.records(orders).find({ orderSn, orderStatus: '待付款' });
    if (order) recordPayment(call, order, payTypes[channel], at);
  }
  for (const order of dueOrders(call, '待付款')) if (!awaitsReceipt(call, order)) closeUnpaid(call, order);
  takeRefundSteps(call);
  for (const order of dueOrders(call, '待发货')) {
    if (hasOpenRefund(order)) continue;
    if (hasFailed(call, order)) refundFailedGroup(call, order);
    else ship(call, order);
  }
}

function refundFailedGroup(call: Call, order: StoredOrder): void {
  const msg = `“${order.productAttr}”在 24 小时内没有成团，已付的 ¥${order.payAmount} 已原路退回。`;
  refundUnasked(call, order, '拼团失败', msg);
}

export function recordPayment(call: Call, unpaid: StoredOrder, payType: string, paidAt: number): void {
  const { deliver } = kindOfOrder(unpaid);
  const order: StoredOrder = {
    ...unpaid,
    payType,
    paidAt,
    dueAt: deliver ? null : endOfGroup(call, unpaid),
    orderStatus: deliver ? '已完成' : '待发货',
  };
  call.records(orders).change(order.id, order);
  if (deliver) return deliver(call, order);
  for (const { id } of countPayment(call, order))
    call.records(orders).change(id, { dueAt: paidAt + TIME_TO_SHIP });
}

/** Closes an unpaid order, and gives its stock and its coupon back. */
export function closeUnpaid(call: Call, order: StoredOrder): void {
  closeTrade(call, order.orderSn);
  for (const item of order.orderItemDaoList) kindOfOrder(order).release?.(call, item);
  returnCoupon(call, order.couponId);
  call.records(orders).change(order.id, { orderStatus: '已关闭', dueAt: null });
}

/**
 * Call this before an account is deleted. Its unpaid orders then return their stock and can no longer be paid. No payment
 * is lost with the account: open refund requests are decided at once, and goods that have not shipped are refunded.
 */
export function leaveStore(call: Call, userOpenid: string): void {
  takeDueSteps(call);
  settleRefunds(call, userOpenid);
  for (const order of call.records(orders).where({ userOpenid, orderStatus: '待发货' })) grant(call, order);
  for (const order of call.records(orders).where({ userOpenid, orderStatus: '待付款' }))
    closeUnpaid(call, order);
  forgetStarter(call, userOpenid);
}

function ship(call: Call, { id, orderSn }: StoredOrder): void {
  const parcel = { deliveryCompany: '青禾速运', deliveryId: `QH${orderSn.slice(-12)}` };
  call.records(orders).change(id, { ...parcel, orderStatus: '已发货', dueAt: null });
}
