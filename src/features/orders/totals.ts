// What an order costs. The checkout shows these figures, and the service works them out again with the same functions.
import Big from 'big.js';
import { number, shape, text } from '@/api/read';
import { readDate } from '@/utils/dateUtils';
import { addPrecision, mulPrecision, subPrecision } from '@/utils/decimalUtils';
import { sum } from '@/utils/lists';
import type { OrderItem } from './order';

export const readCoupon = shape({
  id: number,
  couponName: text,
  endTime: text,
  /** The text "true" once an order has taken the coupon, otherwise "false". */
  ifUse: text,
  storeCouponDao: shape({
    /** 0 stands for any product. */
    productId: number,
    /** 0: `discountIntensity` is a rate in tenths (8.5 means 85 %). 1: it is an amount in yuan. */
    discountType: number,
    discountIntensity: number,
  }),
});
export type UserCoupon = ReturnType<typeof readCoupon>;

export const hasExpired = ({ endTime }: UserCoupon, now: Date): boolean => !(now <= readDate(endTime));

/** A coupon is matched against the first item of an order. */
export const isForProduct = ({ storeCouponDao }: UserCoupon, [first]: OrderItem[]): boolean =>
  storeCouponDao.productId === first?.productId;

export const fits = (coupon: UserCoupon, items: OrderItem[]): boolean =>
  coupon.storeCouponDao.productId === 0 || isForProduct(coupon, items);

/** No payment app takes an order of 0 yuan, so the checkout and the store both refuse such a coupon. */
export const nothingToPayText = '使用该优惠券后无需付款，暂不支持，请换一张';

interface Totals {
  /** The goods alone. */
  shopprice: number;
  /** The number of pieces. */
  allnum: number;
  /** The order's postage, which is the smallest postage among its items. */
  minpostage: number;
  /** What the coupon takes off. */
  yhPrice: number;
  /** What is left to pay. */
  allprice: number;
}

export function totalsOf(items: OrderItem[], coupon?: UserCoupon): Totals {
  const shopprice = items.reduce(
    (total, { productPrice, buyCount }) => addPrecision(total, mulPrecision(productPrice, buyCount)),
    0,
  );
  const minpostage = items.length > 0 ? Math.min(...items.map(({ postage }) => postage)) : 0;
  const allnum = sum(items.map(({ buyCount }) => buyCount));
  return { shopprice, allnum, minpostage, ...discounted(addPrecision(shopprice, minpostage), coupon) };
}

const roundToCents = (amount: number) => Number(new Big(amount).round(2, Big.roundHalfUp));

/** A coupon applies to goods and postage together. */
function discounted(base: number, coupon: UserCoupon | undefined) {
  const { discountType, discountIntensity = 0 } = coupon?.storeCouponDao ?? {};
  if (discountType === 0) {
    const allprice = roundToCents(mulPrecision(base, mulPrecision(discountIntensity, 0.1)));
    return { allprice, yhPrice: subPrecision(base, allprice) };
  }
  const yhPrice = discountType === 1 ? discountIntensity : 0;
  return { allprice: Math.max(0, roundToCents(subPrecision(base, yhPrice))), yhPrice };
}
