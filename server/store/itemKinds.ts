// The kinds of thing that the store sells. Each kind knows its prices and what a payment delivers. The kinds register
// themselves here, so an order can move on without its steps importing what belongs to courses, essays and the AI.
import type { OrderItem } from '@/features/orders/order';
import { refuse, type Call } from '../call';
import type { StoredItem, StoredOrder } from './orderRecords';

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
  /** Whether an item is of this kind. No item is of two kinds. */
  includes: (item: OrderItem) => boolean;
  /** The unit prices that the item may have. It refuses an item that is not for sale. */
  prices: (call: Call, item: OrderItem, purchase: Purchase) => number[];
  /** The store's own name, picture and postage for the item. Without it, the item costs no postage. */
  describe?: (call: Call, item: OrderItem) => Partial<StoredItem>;
  /** How many buyers a group needs. Without it, or with 0, the item is not sold to groups. */
  groupSize?: (call: Call, item: OrderItem) => number;
  /** Refuses an item that the buyer already has. It runs when the order is created, and again when it is signed. */
  refuseOwned?: (call: Call, item: StoredItem) => void;
  /** Takes the item out of stock when its order is created, or refuses. */
  reserve?: (call: Call, item: OrderItem) => void;
  /** Puts the item back into stock when its order closes. */
  release?: (call: Call, item: OrderItem) => void;
  /** Hands over a virtual item in the payment's transaction. Such an order is complete at once and never ships. */
  deliver?: (call: Call, order: StoredOrder) => void;
  /** What the buyer has used of the delivered item, in words for her. It rules out a refund. */
  usedPart?: (call: Call, order: StoredOrder) => string | undefined;
  /** Undoes `deliver` after a refund. */
  takeBack?: (call: Call, order: StoredOrder) => void;
}

const kinds = new Map<string, ItemKind>();

/** Puts a kind on sale. The service loads every file in this folder, so a new kind needs no other entry. */
export function itemKind(name: string, kind: ItemKind): ItemKind {
  kinds.set(name, kind);
  return kind;
}

export const kindOf = (item: OrderItem | undefined): ItemKind =>
  (item && [...kinds.values()].find(({ includes }) => includes(item))) ?? refuse('商品不存在或已下架', 404);

/** All items of an order are of one kind. */
export const kindOfOrder = (order: StoredOrder): ItemKind => kindOf(order.orderItemDaoList[0]);
