// The courses and the packages of courses as things that are sold.
import { iapProductIdOf } from '@/features/orders/iapProduct';
import type { Order, OrderItem } from '@/features/orders/order';
import { courses, coursesInPackage, packages, type Course } from '../samples/courses/courses';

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

const COURSE = -2;
const PACKAGE = -3;
const CATEGORY = 8;

const offer = (productId: number, sold: Omit<Course, 'tab'>, contained: Course[]): Offer => ({
  item: {
    productId,
    courseId: sold.id,
    categoryId: CATEGORY,
    productName: sold.name,
    productAttr: sold.name,
    productPic: sold.courseImg[0]?.url ?? '',
    productBrand: 'Quorvi',
    productType: 2,
    buyCount: 1,
    postage: 0,
  },
  iapProductId: iapProductIdOf({ productId, courseId: sold.id }),
  price: sold.price,
  marketPrice: sold.marketPrice,
  courses: contained,
});

export const offers: Offer[] = [
  ...courses.map((course) => offer(COURSE, course, [course])),
  ...packages.map((one) => offer(PACKAGE, one, coursesInPackage(one))),
];

export const isCourseItem = (item: OrderItem | undefined): boolean =>
  item?.categoryId === CATEGORY && [COURSE, PACKAGE].includes(item.productId);

export const offerOf = (sent: OrderItem | undefined): Offer | undefined =>
  isCourseItem(sent)
    ? offers.find(({ item }) => item.productId === sent?.productId && item.courseId === sent.courseId)
    : undefined;

type Bought = Pick<Order, 'orderItemDaoList'>;

export const offerIn = (order: Bought): Offer | undefined => offerOf(order.orderItemDaoList[0]);

/** The courses that an order opens. An order of another kind has none. */
export const coursesIn = (order: Bought): Course[] => offerIn(order)?.courses ?? [];

export const covers = (order: Bought, { id }: Course): boolean =>
  coursesIn(order).some((course) => course.id === id);
