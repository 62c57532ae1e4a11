// How a refund request moves on. Like an order, it stores when its next step is due, and time acts for the merchant.
import type { Call } from '../call';
import { kind, type Stored } from '../records';
import { sampleRefunds } from '../samples/store/orders';
import { groupPartOf } from './groups';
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
}

export const refunds = kind<Refund>('refund', (now, store) => sampleRefunds(now, store.of(orders).where()), [
  'orderId',
]);

export const hasOpenRefund = ({ refundStatus }: StoredOrder): boolean =>
  refundStatus === '待处理' || refundStatus === '退货中';

export const hasShipped = ({ deliveryId }: StoredOrder): boolean => deliveryId !== '';

export function takeRefundSteps(call: Call): void {
  // The order of the statuses lets a request take both of its steps in one call.
  for (const refundStatus of ['待处理', '退货中']) {
    for (const order of call.records(orders).where({ refundStatus })) {
      const refund = call.records(refunds).find({ orderId: order.id });
      if (!refund?.dueAt || refund.dueAt > call.now.getTime()) continue;
      const next = refundStatus === '待处理' ? decision(call, order, refund) : '退款成功';
      call
        .records(refunds)
        .change(refund.id, { dueAt: next === '退货中' ? refund.dueAt + REFUND_STEP : null });
      if (next === '退款成功') grant(call, order);
      else call.records(orders).change(order.id, { refundStatus: next });
    }
  }
}

/** Refunds a paid order at once, on the store's own initiative. The order then shows this as a granted request. */
export function refundUnasked(
  call: Call,
  order: StoredOrder,
  why: Pick<Refund, 'reason' | 'description'>,
): void {
  const { id: orderId, userOpenid } = order;
  call
    .records(refunds)
    .add({ ...why, userOpenid, orderId, proofPics: [], askedAt: call.now.getTime(), dueAt: null });
  grant(call, order);
}

function decision(call: Call, order: StoredOrder, { askedAt }: Refund) {
  if (groupPartOf(call, order)?.ptStatus === '拼团失败') return '退款成功';
  const isLate = askedAt - (order.paidAt ?? 0) > TIME_TO_ASK;
  if (isLate || kindOfOrder(order).isSpent?.(call, order)) return '已拒绝';
  return hasShipped(order) ? '退货中' : '退款成功';
}

/** The order closes before `takeBack` runs, so that it no longer counts as paid. Its coupon stays spent. */
function grant(call: Call, order: StoredOrder): void {
  const { release, takeBack } = kindOfOrder(order);
  call.records(orders).change(order.id, { refundStatus: '退款成功', orderStatus: '已关闭', dueAt: null });
  for (const item of order.orderItemDaoList) release?.(call, item);
  takeBack?.(call, order);
}
