// A product of the shop, and a group buy of it that still has a free place.
import { listOf, maybe, number, shape, text } from '@/api/read';

const readPictures = listOf(shape({ url: text }));

const readVariant = shape({
  attrName: text,
  attrImage: readPictures,
  productPrice: number,
  /** The price in a group buy. */
  discountPrice: number,
  productStock: number,
});
export type Variant = ReturnType<typeof readVariant>;

export const readProduct = shape({
  id: number,
  productName: text,
  categoryId: number,
  productType: text,
  /** The price in the shop's list. */
  productPrice: number,
  sales: number,
  productImage: readPictures,
  /** HTML. */
  description: text,
  /** The text "true" when the product can be bought in a group of `ptCount` buyers. */
  isPt: text,
  ptCount: number,
  attrList: listOf(readVariant),
  deliveryDao: maybe(shape({ templateName: text, remark: text, postage: number })),
  companyAddDao: maybe(shape({ addressName: text })),
});
export type StoreProduct = ReturnType<typeof readProduct>;

export const readOpenGroup = shape({ orderSn: text, nickName: text, userAvatar: text, surplusNum: number });
export type OpenGroupBuy = ReturnType<typeof readOpenGroup>;

/** Virtual goods, and goods without a delivery rule, cost no postage. */
const postageOf = ({ productType, deliveryDao }: StoreProduct): number =>
  ['只有虚拟', '虚拟商品'].includes(productType) ? 0 : (deliveryDao?.postage ?? 0);

export const priceOf = (variant: Variant, inGroup: boolean): number =>
  inGroup ? variant.discountPrice : variant.productPrice;

/** The members of an order's item that follow from the product alone. */
export const describeGoods = (product: StoreProduct, variant: Variant) => ({
  productId: product.id,
  productName: product.productName,
  categoryId: product.categoryId,
  productPic: variant.attrImage[0]?.url ?? '',
  productAttr: variant.attrName,
  productBrand: 'Quorvi',
  productType: product.productType,
  postage: postageOf(product),
});
