// The kinds of thing that the store sells. Each kind knows its prices and what a payment delivers.
import { isMembershipItem } from '@/features/chat/membership';
import type { OrderItem } from '@/features/orders/order';
import { refuse, type Call } from '../call';
import { courseItems } from './courseItems';
import { essayCredits, essayCreditsId } from './essayCredits';
import { goods } from './goods';
import { membership } from './membership';
import { isCourseItem } from './offers';
import type { StoredOrder } from './orderRecords';

/** The order around an item, for kinds that allow no coupon, no group or no further items. */
export interface Purchase {
  items: OrderItem[];
  inGroup: boolean;
  hasCoupon: boolean;
}

/**
 * The members from `prices` to `reserve` run in the buyer's own call. The others may run in anybody's, so they take the
 * account from the order and never refuse.
 */
export interface ItemKind {
  /** The unit prices that the item may have. It refuses an item that is not for sale. */
  prices: (call: Call, item: OrderItem, purchase: Purchase) => number[];
  /** The store's own name, picture and postage for the item. Without it, the item costs no postage. */
  describe?: (call: Call, item: OrderItem) => Partial<OrderItem>;
  /** How many buyers a group needs. Without it, or with 0, the item is not sold to groups. */
  groupSize?: (call: Call, item: OrderItem) => number;
  /** Refuses an item that the buyer already has. It runs when the order is created, and again when it is signed. */
  refuseOwned?: (call: Call, item: OrderItem) => void;
  /**
   * Restores an item that the buyer has paid for and deleted. It then returns a message for her, and no order is made.
   */
  restore?: (call: Call, item: OrderItem) => string | undefined;
  /** Takes the item out of stock when its order is created, or refuses. */
  reserve?: (call: Call, item: OrderItem) => void;
  /** Puts the item back into stock when its order closes. */
  release?: (call: Call, item: OrderItem) => void;
  /** Hands over a virtual item in the payment's transaction. Such an order is complete at once and never ships. */
  deliver?: (call: Call, order: StoredOrder) => void;
  /** Whether the buyer has used up what was delivered, which rules out a refund. */
  isSpent?: (call: Call, order: StoredOrder) => boolean;
  /** Undoes `deliver` after a refund. */
  takeBack?: (call: Call, order: StoredOrder) => void;
}

/** A kind is told by `productId`, and for the negative ids by `categoryId` as well. */
export function kindOf(item: OrderItem | undefined): ItemKind {
  if (item?.productId === essayCreditsId) return essayCredits;
  if (item && item.productId > 0) return goods;
  if (isCourseItem(item)) return courseItems;
  if (isMembershipItem(item)) return membership;
  return refuse('商品不存在或已下架', 404);
}

/** All items of an order are of one kind. */
export const kindOfOrder = (order: StoredOrder): ItemKind => kindOf(order.orderItemDaoList[0]);
