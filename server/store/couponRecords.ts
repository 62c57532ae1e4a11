// The coupons that accounts hold. Only an order takes a coupon. It comes back when the order closes unpaid or its group
// fails.
import type { OrderItem } from '@/features/orders/order';
import { fits, hasExpired, type UserCoupon } from '@/features/orders/totals';
import { refuse, type Call } from '../call';
import { kind } from '../records';
import { sampleCoupons } from '../samples/store/orders';

export interface StoredCoupon extends UserCoupon {
  userOpenid: string;
}

export const coupons = kind<StoredCoupon>('userCoupon', sampleCoupons);

/** Marks the caller's coupon as used for these items, or refuses. */
export function takeCoupon(call: Call, id: number, items: OrderItem[]): StoredCoupon {
  const coupon = call.records(coupons).get(id);
  if (coupon?.userOpenid !== call.account.userOpenid) refuse('优惠券不存在', 404);
  if (coupon.ifUse === 'true') refuse('该优惠券已被使用，请重新选择', 409);
  if (hasExpired(coupon, call.now)) refuse('该优惠券已过期，请重新选择', 409);
  if (!fits(coupon, items)) refuse('该优惠券不适用于此商品', 409);
  call.records(coupons).change(id, { ifUse: 'true' });
  return coupon;
}

export const returnCoupon = (call: Call, id: number) => call.records(coupons).change(id, { ifUse: 'false' });
