// Courses and packages of courses as things that are sold, for the app and the service: their order item, and their ids
// in Apple's store.
import type { OrderItem } from './order';

/** The shop has one product id for all courses, and one for all packages. */
const kinds = {
  course: { productId: -2, iapPrefix: 'courseId' },
  package: { productId: -3, iapPrefix: 'coursePackageId' },
};
export type OfferKind = keyof typeof kinds;

/** The AI membership has the product id of the packages, so only both values together identify a course or a package. */
const categoryId = 8;

const kindOf = (item: Pick<OrderItem, 'productId'>) =>
  Object.values(kinds).find(({ productId }) => productId === item.productId);

export const isCourseItem = (item: OrderItem): boolean =>
  item.categoryId === categoryId && kindOf(item) !== undefined;

/** The item without its price, because Apple's store has another one than the payment apps. */
export const courseItem = (
  kind: OfferKind,
  { id, name }: { id: number; name: string },
  productPic: string,
) => ({
  productId: kinds[kind].productId,
  courseId: id,
  categoryId,
  productName: name,
  productAttr: name,
  productPic,
  productBrand: 'Quorvi',
  productType: 2,
  buyCount: 1,
  postage: 0,
});

/** The id under which Apple's store sells the item. It is empty for an item that is neither a course nor a package. */
export function iapProductIdOf(item: Pick<OrderItem, 'productId' | 'courseId'>): string {
  const { iapPrefix } = kindOf(item) ?? {};
  return iapPrefix && item.courseId !== undefined ? `${iapPrefix}${item.courseId}` : '';
}

/** Tells a buyer which courses of a package she has already. */
export const ownedText = (names: string[]): string => `您已拥有其中${names.length}门：${names.join('、')}`;

/** The `checkStatus` of a course that the student owns but has taken off her list. She gets it back without a payment. */
export const RESTORABLE = '可恢复';
