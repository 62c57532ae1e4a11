// The AI membership as a thing that is sold, for the app and the service: its plans and its order item.
import { flag, listOf, number, shape, text } from '@/api/read';
import type { Order, OrderItem } from '@/features/orders/order';

/** The id of the `correctConfig` record that holds the offer. */
export const OFFER_CONFIG = 9;

const readPlan = shape({
  /** The plan's name, which decides its days (`planDays`). */
  serviceType: text,
  /** Both prices are in yuan, and are shown as the record spells them. */
  price: text,
  originalprice: text,
});
export type Plan = ReturnType<typeof readPlan>;

export const readOffer = shape({
  /** While this is false, no plan is shown or sold. */
  isShow: flag,
  serviceList: listOf(readPlan),
});

/** A course package has the same product id, so only both values together identify the membership. */
export const membershipIds = { productId: -3, categoryId: 5 };

export const isMembershipItem = (item: OrderItem | undefined): boolean =>
  item?.productId === membershipIds.productId && item.categoryId === membershipIds.categoryId;

export const membershipItem = ({ serviceType, price }: Plan, productPic: string): OrderItem => ({
  ...membershipIds,
  courseId: undefined,
  productName: 'Quorvi在线答疑助手VIP',
  productPic,
  productAttr: serviceType,
  productBrand: 'Quorvi',
  productPrice: number(price),
  buyCount: 1,
  productType: 0,
  postage: 0,
});

/** The name of the plan that an order buys, or undefined when the order is for something else. */
export const planOf = ({ orderItemDaoList: [item] }: Pick<Order, 'orderItemDaoList'>): string | undefined =>
  isMembershipItem(item) ? item?.productAttr : undefined;
