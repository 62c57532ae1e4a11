// How a refund request moves on. Like an order, it stores when its next step is due, and time acts for the merchant.
import { hasOpenRefund, isPaid } from '@/features/orders/order';
import type { Call } from '../call';
import { refundTrade } from '../outside/paymentProvider';
import { kind, type Stored } from '../records';
import { sampleRefunds } from '../samples/store/orders';
import { notify } from '../system/notices';
import { returnCoupon } from './couponRecords';
import { hasFailed } from './groups';
import { isForAppStore } from './inAppOrders';
import { kindOfOrder } from './itemKinds';
import { orders, type StoredOrder } from './orderRecords';

export const REFUND_STEP = 2 * 60_000;
const TIME_TO_ASK = 7 * 24 * 3_600_000;

/** The status of a request is its order's `refundStatus`. An order's newest request is the one that counts. */
export interface Refund extends Stored {
  userOpenid: string;
  orderId: number;
  reason: string;
  description: string;
  proofPics: string[];
  askedAt: number;
  /** When the next step is due. Null once the request is refused or granted. */
  dueAt: number | null;
  /** Why the request was refused, in words for the buyer. */
  refusal?: string;
}

export const refunds = kind<Refund>('refund', (now, store) => sampleRefunds(now, store.of(orders).where()), [
  'orderId',
]);

export const hasShipped = ({ deliveryId }: StoredOrder): boolean => deliveryId !== '';

export function takeRefundSteps(call: Call): void {
  // The order of the statuses lets a request take both of its steps in one call.
  for (const refundStatus of ['待处理', '退货中']) {
    for (const order of call.records(orders).where({ refundStatus })) {
      const refund = call.records(refunds).find({ orderId: order.id });
      if (!refund?.dueAt || refund.dueAt > call.now.getTime()) continue;
      const refusal = refundStatus === '待处理' ? objectionTo(call, order, refund.askedAt) : undefined;
      const isSentBack = refundStatus === '待处理' && hasShipped(order) && !refusal;
      const dueAt = isSentBack ? refund.dueAt + REFUND_STEP : null;
      call.records(refunds).change(refund.id, { dueAt, refusal });
      if (refusal) call.records(orders).change(order.id, { refundStatus: '已拒绝' });
      else if (isSentBack) call.records(orders).change(order.id, { refundStatus: '退货中' });
      else grant(call, order);
    }
  }
}

/** Takes the remaining steps of an account's open requests at once. */
export function settleRefunds(call: Call, userOpenid: string): void {
  for (const { id, dueAt } of call.records(refunds).where({ userOpenid }))
    if (dueAt !== null) call.records(refunds).change(id, { dueAt: call.now.getTime() - REFUND_STEP });
  takeRefundSteps(call);
}

/**
 * Refunds a paid order at once, on the store's own initiative, and tells the buyer. The order then shows this as a
 * granted request.
 */
export function refundUnasked(call: Call, order: StoredOrder, reason: string, description: string): void {
  const { id: orderId, userOpenid } = order;
  const asked = { userOpenid, orderId, proofPics: [], askedAt: call.now.getTime(), dueAt: null };
  call.records(refunds).add({ ...asked, reason, description });
  notify(call, userOpenid, { type: 2, msgTitle: '退款通知', msg: description });
  grant(call, order);
}

/**
 * Why the store refuses to refund a paid order when the buyer asks at this time, or undefined when it grants it. An unpaid
 * order that only Apple's store can sell has an objection as well.
 */
export function objectionTo(call: Call, order: StoredOrder, askedAt: number): string | undefined {
  if (order.payType === '苹果支付' || isForAppStore(order)) return '苹果内购由 Apple 退款';
  if (hasFailed(call, order)) return undefined;
  const isLate = askedAt - (order.paidAt ?? 0) > TIME_TO_ASK;
  return isLate ? '付款已超过 7 天' : kindOfOrder(order).usedPart?.(call, order);
}

/** Whether the buyer would get a refund if she asked now, or will get the one that she has requested. */
export function isRefundable(call: Call, order: StoredOrder): boolean {
  const open = hasOpenRefund(order) ? call.records(refunds).find({ orderId: order.id }) : undefined;
  return isPaid(order) && !objectionTo(call, order, open?.askedAt ?? call.now.getTime());
}

/**
 * The order closes before `takeBack` runs, so that it no longer counts as paid. Its coupon stays spent, and it leaves its
 * group. If the group has failed, which is not the buyer's doing, she gets the coupon back, and the order shows the reason.
 */
export function grant(call: Call, order: StoredOrder): void {
  const { release, takeBack } = kindOfOrder(order);
  const isGroupFailed = hasFailed(call, order);
  const superOrderSn = isGroupFailed ? order.superOrderSn : '';
  const closed = { refundStatus: '退款成功', orderStatus: '已关闭', dueAt: null, superOrderSn } as const;
  call.records(orders).change(order.id, closed);
  refundTrade(call, order.orderSn);
  if (isGroupFailed) returnCoupon(call, order.couponId);
  for (const item of order.orderItemDaoList) release?.(call, item);
  takeBack?.(call, order);
}
