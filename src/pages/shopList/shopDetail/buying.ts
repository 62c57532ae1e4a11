// The three ways to buy a product, and the request that the checkout gets for each.
import {
  describeGoods,
  priceOf,
  type OpenGroupBuy,
  type StoreProduct,
  type Variant,
} from '@/features/orders/product';
import { pageUrl } from '@/utils/pageUrl';

export type BuyingMode = { kind: 'buy' | 'start' } | { kind: 'join'; group: OpenGroupBuy };

export const confirmTexts = { buy: '立即购买', start: '发起拼团', join: '参加拼团' };

/**
 * Both ways of group buying pay the group price. A variant at 45 alone and 35 in a group costs 35
 * to start or to join.
 */
export const priceIn = ({ kind }: BuyingMode, variant: Variant): number => priceOf(variant, kind !== 'buy');

/**
 * A plain purchase sends only `isPt: 'false'`, a string, even for a product that can be bought in
 * a group.
 */
function shopDetailOf({ isPt, ptCount }: StoreProduct, mode: BuyingMode) {
  if (mode.kind === 'buy') return { isPt: 'false' };
  // For a group of 3, starting sends sponsor 1, an empty order number and 3 open places. Joining
  // order 77 with one place left sends 0, '77' and 1.
  const group = mode.kind === 'join' ? mode.group : undefined;
  return {
    isPt,
    peopleNumber: ptCount,
    isSponsor: group ? 0 : 1,
    ptOrdersn: group?.orderSn ?? '',
    surplusnum: group?.surplusNum ?? ptCount,
  };
}

export function checkoutUrl(
  product: StoreProduct,
  variant: Variant,
  buyCount: number,
  mode: BuyingMode,
): PageUrl {
  // The price stands after the spread, so the mode's price wins over a field of that name in the
  // description.
  const item = { ...describeGoods(product, variant), productPrice: priceIn(mode, variant), buyCount };
  const orderDetail = { orderItemDaoList: [item], shopDetail: shopDetailOf(product, mode), shopCartList: [] };
  return pageUrl('/pages/shopList/createOrder/createOrder', { orderDetail });
}
