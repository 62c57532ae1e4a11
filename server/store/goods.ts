// The shop's products as a kind of item, with their stock.
import type { OrderItem } from '@/features/orders/order';
import type { CreditCounts } from '@/features/essays/credits';
import { describeGoods, priceOf, type StoreProduct, type Variant } from '@/features/orders/product';
import { essayCreditsId } from '@/features/orders/virtualItems';
import { refuse, type Call } from '../call';
import { kind } from '../records';
import { sampleProducts } from '../samples/store/products';
import { itemKind } from './itemKinds';

/** A product as the store keeps it. */
export interface StoredProduct extends StoreProduct {
  attrList: (Variant & {
    /** What a piece adds to the buyer's account. Only the variants of the essay credits have this. */
    essayCredits?: Partial<CreditCounts>;
  })[];
}

export const products = kind<StoredProduct>('product', () => sampleProducts);

export const productById = (call: Call, id: number): StoredProduct =>
  call.records(products).get(id) ?? refuse('商品不存在或已下架', 404);

export function goodsOf(call: Call, { productId, productAttr }: OrderItem) {
  const product = productById(call, productId);
  const variant = product.attrList.find(({ attrName }) => attrName === productAttr);
  return { product, variant: variant ?? refuse('该规格已下架，请重新选择', 404) };
}

/** Moves pieces from the stock to the sales figure, or back when `count` is negative. */
function sell(call: Call, { productId, productAttr }: OrderItem, count: number): void {
  const product = call.records(products).get(productId);
  if (!product) return;
  const attrList = product.attrList.map((variant) =>
    variant.attrName === productAttr ? { ...variant, productStock: variant.productStock - count } : variant,
  );
  call.records(products).change(productId, { attrList, sales: product.sales + count });
}

export const goods = itemKind('goods', {
  includes: ({ productId }) => productId > 0 && productId !== essayCreditsId,

  prices: (call, item, { inGroup }) => [priceOf(goodsOf(call, item).variant, inGroup)],

  describe(call, item) {
    const { product, variant } = goodsOf(call, item);
    return describeGoods(product, variant);
  },

  groupSize(call, item) {
    const { isPt, ptCount } = productById(call, item.productId);
    return isPt === 'true' ? ptCount : 0;
  },

  reserve(call, item) {
    const stock = goodsOf(call, item).variant.productStock;
    if (stock < item.buyCount) refuse(stock > 0 ? `库存不足，仅剩${stock}件` : '库存不足，该规格已售罄', 409);
    sell(call, item, item.buyCount);
  },

  release: (call, item) => sell(call, item, -item.buyCount),
});
