// Keeps a buyer from paying for one course through two orders, such as on two phones. The store can close an order at
// the payment provider, but it cannot stop a purchase in the app store. An order at the in-app price therefore blocks
// the other orders for its courses, while a signed order gives way to a later one. If a purchase is confirmed after its
// order has closed and the buyer has paid again, the store refunds that second payment.
import { isPaid, isUnpaid } from '@/features/orders/order';
import { refuse, type Call } from '../call';
import { tradeOf } from '../outside/paymentProvider';
import { awaitsReceipt, isAtInAppPrice, isForAppStore } from './inAppOrders';
import { coursesIn, covers, productIdIn } from './offers';
import { orders, type StoredOrder } from './orderRecords';
import { closeUnpaid } from './orderSteps';
import { refundUnasked } from './refundSteps';

const includes = (order: StoredOrder, other: StoredOrder) =>
  coursesIn(other).length > 0 && coursesIn(other).every((course) => covers(order, course));

const isSame = (order: StoredOrder, other: StoredOrder) => includes(order, other) && includes(other, order);

/** The buyer's other orders that contain all of this order's courses, or whose courses it contains. */
const rivalsOf = (call: Call, order: StoredOrder): StoredOrder[] =>
  call
    .records(orders)
    .where({ userOpenid: order.userOpenid })
    .filter((other) => other.id !== order.id && (includes(order, other) || includes(other, order)));

/** How long another phone may still show the payment sheet of this order, even if the order has been cancelled. */
const sheetMinutesLeft = (call: Call, { openSheet, paidAt }: StoredOrder) =>
  openSheet && openSheet.login !== call.login && paidAt === null
    ? Math.ceil((openSheet.until - call.now.getTime()) / 60_000)
    : 0;

function refuseDuringInAppPurchase(call: Call, order: StoredOrder): void {
  const rivals = rivalsOf(call, order);
  if ([order, ...rivals].some((one) => awaitsReceipt(call, one)))
    refuse('已通过苹果内购付款，请在付款的 iPhone 上打开 App 完成开通', 409);
  if (rivals.some((other) => isUnpaid(other) && isAtInAppPrice(other)))
    refuse('该课程已有待付款订单，请先在「我的订单」中处理', 409);
  // The store can refund a second payment for the same offer, but not the part that a course and its package share.
  const overlapping = rivals.filter((other) => !isSame(order, other));
  const minutes = Math.max(0, ...overlapping.map((other) => sheetMinutesLeft(call, other)));
  if (minutes > 0)
    refuse(`另一台 iPhone 上还有该课程的付款未完成，请先在那里取消，或 ${minutes} 分钟后再试`, 409);
}

/** Closes the other orders for the same courses that a payment app could still pay. */
export function closeSignedRivals(call: Call, order: StoredOrder): void {
  for (const other of rivalsOf(call, order)) {
    if (isUnpaid(other) && tradeOf(call, other.orderSn)) closeUnpaid(call, other);
  }
}

/** Makes this order the only one that can pay for its courses, or refuses. It runs before an order is signed. */
export function claimPayment(call: Call, order: StoredOrder): void {
  refuseDuringInAppPurchase(call, order);
  // The app store's payment sheet for this very order may be open on another phone.
  if (isForAppStore(order)) refuse('该订单只能通过苹果内购支付，请取消后重新报名', 409);
  closeSignedRivals(call, order);
}

/**
 * Apple's store sells a product to a buyer only once. When a package has changed since, it would answer with her earlier
 * purchase, which opens none of the new courses.
 */
function refuseSecondPurchase(call: Call, order: StoredOrder): void {
  const isBought = call
    .records(orders)
    .where({ userOpenid: order.userOpenid, orderStatus: '已完成' })
    .some((other) => other.payType === '苹果支付' && productIdIn(other) === productIdIn(order));
  if (isBought) refuse('您已用苹果内购购买过该课程，不能再次购买。缺少的课程请单独报名', 409);
}

/** An in-app purchase is never signed, so its order makes the claim when it is created. */
export function admitNewOrder(call: Call, order: StoredOrder): void {
  refuseDuringInAppPurchase(call, order);
  if (isForAppStore(order)) refuseSecondPurchase(call, order);
  if (!isAtInAppPrice(order)) return;
  closeSignedRivals(call, order);
  call.records(orders).change(order.id, { openSheet: { login: call.login, until: order.dueAt ?? 0 } });
}

/** Refunds what a payment app has taken for the same offer. Call it after the in-app purchase has paid `order`. */
export function refundSecondPayment(call: Call, order: StoredOrder): void {
  for (const other of rivalsOf(call, order)) {
    if (!isPaid(other) || other.payType === '苹果支付' || !isSame(order, other)) continue;
    const msg = `“${order.productAttr}”已通过苹果内购付款，重复支付的 ¥${other.payAmount} 已原路退回，课程不受影响。`;
    refundUnasked(call, other, '重复付款', msg);
  }
}
