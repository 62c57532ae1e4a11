// The orders as the store keeps them.
import type { CreditCounts } from '@/features/essays/credits';
import type { Order, OrderItem } from '@/features/orders/order';
import { kind, type Stored } from '../records';
import { sampleOrders } from '../samples/store/orders';

export type OrderStatus = '待付款' | '待发货' | '已发货' | '已完成' | '已关闭';

/** A course or a package of courses as it is sold. */
export interface Offer {
  /** The courses that a payment opens. */
  courseIds: number[];
  price: number;
  /** The price in Apple's store. */
  marketPrice: number;
}

/** An item as the store keeps it. */
export interface StoredItem extends OrderItem {
  /** What the item was when it was ordered. Only courses and packages have this. */
  offer?: Offer;
  /** The essay credits that a piece holds, as its variant said when it was ordered. */
  essayCredits?: Partial<CreditCounts>;
}

export interface StoredOrder extends Omit<Order, 'awaitsReceipt' | 'ptOrderDetailsDto' | 'refundObjection'> {
  orderItemDaoList: StoredItem[];
  orderStatus: OrderStatus;
  /**
   * When the next step is due: an unpaid order closes then, and a paid one ships. The order of an open group is due when the
   * group runs out. Null while no step is planned.
   */
  dueAt: number | null;
  /** Null until the order is paid. */
  paidAt: number | null;
  /** The number of the order's group; empty for a single purchase. */
  superOrderSn: string;
  /** For an in-app order, the login whose phone may show the payment sheet, and until when the store assumes so. */
  openSheet?: { login: string; until: number } | null;
  /** The courses in which a lesson beyond the free ones was opened since this order has paid for them. */
  usedCourses?: number[];
}

export const orders = kind<StoredOrder>('order', sampleOrders, [
  ['userOpenid', 'orderStatus', 'refundStatus', 'createTime'],
  'orderSn',
  'orderStatus',
  'superOrderSn',
  'refundStatus',
  'dueAt',
]);

/** A transaction of the app store that has paid an order. */
export interface SpentTransaction extends Stored {
  transactionId: string;
  orderId: number;
}

export const spentTransactions = kind<SpentTransaction>('spentTransaction', undefined, ['transactionId']);
