// The courses and the packages of courses with their prices, as the store sells them.
import { courseItem, iapProductIdOf, isCourseItem, type OfferKind } from '@/features/orders/courseItem';
import type { Order, OrderItem } from '@/features/orders/order';
import { courses, coursesInPackage, packages, type Course } from '../catalogue/courses/courses';

interface Offer {
  /** What an order's item says about the offer. */
  item: Omit<OrderItem, 'productPrice'>;
  /** The offer's product id in Apple's store. */
  iapProductId: string;
  price: number;
  /** The price in Apple's store. */
  marketPrice: number;
  /** The courses that a payment opens. */
  courses: Course[];
}

function offer(kind: OfferKind, sold: Omit<Course, 'tab'>, contained: Course[]): Offer {
  const item = courseItem(kind, sold, sold.courseImg[0]?.url ?? '');
  const { price, marketPrice } = sold;
  return { item, iapProductId: iapProductIdOf(item), price, marketPrice, courses: contained };
}

export const offers: Offer[] = [
  ...courses.map((course) => offer('course', course, [course])),
  ...packages.map((one) => offer('package', one, coursesInPackage(one))),
];

export const offerOf = (sent: OrderItem | undefined): Offer | undefined =>
  sent && isCourseItem(sent)
    ? offers.find(({ item }) => item.productId === sent.productId && item.courseId === sent.courseId)
    : undefined;

type Bought = Pick<Order, 'orderItemDaoList'>;

export const offerIn = (order: Bought): Offer | undefined => offerOf(order.orderItemDaoList[0]);

/** The courses that an order opens. An order of another kind has none. */
export const coursesIn = (order: Bought): Course[] => offerIn(order)?.courses ?? [];

export const covers = (order: Bought, { id }: Course): boolean =>
  coursesIn(order).some((course) => course.id === id);
