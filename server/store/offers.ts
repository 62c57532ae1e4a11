// The courses and the packages of courses as the store sells them today, and what an order has bought of them.
import { courseItem, iapProductIdOf, isCourseItem, type OfferKind } from '@/features/orders/courseItem';
import type { Order, OrderItem } from '@/features/orders/order';
import { courseById, courses, coursesInPackage, packages, type Course } from '../catalogue/courses/courses';
import type { Offer, StoredItem, StoredOrder } from './orderRecords';

type OfferItem = Omit<StoredItem, 'productPrice'> & { offer: Offer };

function offerItem(kind: OfferKind, sold: Omit<Course, 'tab'>, contained: Course[]): OfferItem {
  const { price, marketPrice } = sold;
  const offer = { courseIds: contained.map(({ id }) => id), price, marketPrice };
  return { ...courseItem(kind, sold, sold.courseImg[0]?.url ?? ''), offer };
}

export const courseOffer = (course: Course) => offerItem('course', course, [course]);

/** The items that are on sale. An order keeps its own copy, so that a change of the catalogue takes nothing from a buyer. */
export const offerItems = (): OfferItem[] => [
  ...courses.map(courseOffer),
  ...packages.map((one) => offerItem('package', one, coursesInPackage(one))),
];

export const offerItemOf = (sent: OrderItem): OfferItem | undefined =>
  isCourseItem(sent)
    ? offerItems().find((item) => item.productId === sent.productId && item.courseId === sent.courseId)
    : undefined;

type Bought = Pick<StoredOrder, 'orderItemDaoList'>;

/** What an order has bought, as it was then. An order of another kind has none. */
export const offerIn = ({ orderItemDaoList: [item] }: Bought): Offer | undefined => item?.offer;

/** The courses that an order opens. */
export const coursesIn = (order: Bought): Course[] => coursesOf(offerIn(order));

export const coursesOf = (offer: Offer | undefined): Course[] =>
  (offer?.courseIds ?? []).flatMap((id) => courseById(id) ?? []);

export const covers = (order: Bought, { id }: Course): boolean => !!offerIn(order)?.courseIds.includes(id);

/** The id under which Apple's store sells what the order has bought. */
export const productIdIn = ({ orderItemDaoList: [item] }: Pick<Order, 'orderItemDaoList'>): string =>
  item && isCourseItem(item) ? iapProductIdOf(item) : '';
