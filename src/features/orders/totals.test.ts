/*
 * Pins down the arithmetic of `totalsOf` on items and coupons built through the readers, first
 * without a coupon, then with one coupon per case.
 */
import { expect, it } from 'vitest';
import { readOrderItem } from './order';
import { readCoupon, totalsOf } from './totals';

const item = (productPrice: number, buyCount = 1, postage = 0) =>
  readOrderItem({ productPrice, buyCount, postage });
const coupon = (discountType: number, discountIntensity: number) =>
  readCoupon({ storeCouponDao: { discountType, discountIntensity } });

it('adds exactly, and charges the smallest postage once', () => {
  // Postage is the smaller of 10 and 6, not their sum, so 0.5 + 6 leaves 6.5.
  expect(totalsOf([item(0.1, 3, 10), item(0.2, 1, 6)])).toEqual({
    shopprice: 0.5,
    allnum: 4,
    minpostage: 6,
    yhPrice: 0,
    allprice: 6.5,
  });
});

// In the second row half of 2.01 is 1.005, charged as 1.01, so the discount is the remaining 1.
it.each([
  ['a rate applies to goods and postage', item(92, 1, 8), coupon(0, 8.5), 85, 15],
  ['half a cent is rounded up', item(2.01), coupon(0, 5), 1.01, 1],
  ['an amount keeps its face value above the base', item(15), coupon(1, 20), 0, 20],
  ['an unknown type takes nothing off', item(15), coupon(2, 5), 15, 0],
])('prices a coupon: %s', (_, goods, chosen, allprice, yhPrice) => {
  expect(totalsOf([goods], chosen)).toMatchObject({ allprice, yhPrice });
});
