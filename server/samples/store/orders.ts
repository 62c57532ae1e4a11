// What the sample student has in the store: two addresses, her coupons, orders in all statuses, and refund requests.
import { membershipIds, membershipItem, type Plan } from '@/features/chat/membership';
import type { UserAddress } from '@/features/orders/address';
import { GROUP_LIFE } from '@/features/orders/order';
import { describeGoods, priceOf } from '@/features/orders/product';
import { totalsOf } from '@/features/orders/totals';
import { DateAddDay, formatTime2 } from '@/utils/dateUtils';
import { courseById } from '../../catalogue/courses/courses';
import type { StoredCoupon } from '../../store/couponRecords';
import { courseOffer } from '../../store/offers';
import type { OrderStatus, StoredItem, StoredOrder } from '../../store/orderRecords';
import type { Refund } from '../../store/refundSteps';
import { atTime, timeText } from '../../time';
import { monthPlan } from '../chat/memberships';
import { sampleProducts } from './products';

/**
 * The owner of all the sample orders, and so of the refund requests made from them.
 */
const userOpenid = 'qrv100001';
/** This student has only what she needs to buy the AI membership: an address and coupons. */
const nonMember = 'qrv100005';

/**
 * Besides being the first address, this is the receiver of every sample order and the base of the
 * other student's address. Its region must keep the form province/city/district, because
 * sampleOrder splits it at the slashes.
 */
const dormitory: UserAddress = {
  id: 1,
  userOpenid,
  name: '林知夏',
  phone: '13800000001',
  address: '湖北省/武汉市/洪山区',
  addressDetail: '江城大学梅园 3 栋 412',
  ifDefault: 1,
};

/**
 * The third entry spreads the dormitory and then replaces the id, owner and contact. It keeps the
 * region and the default flag, so each student has exactly one default address.
 */
export const sampleAddresses: UserAddress[] = [
  dormitory,
  {
    id: 2,
    userOpenid,
    name: '林建平',
    phone: '13800000091',
    address: '湖南省/长沙市/岳麓区',
    addressDetail: '枫林路 18 号桂花苑 2 单元 601',
    ifDefault: 0,
  },
  {
    ...dormitory,
    id: 3,
    userOpenid: nonMember,
    name: '许念安',
    phone: '13800000005',
    addressDetail: '江城大学桂园 6 栋 208',
  },
];

/**
 * In the rows, type 0 goes with a 折 rate and type 1 with an amount in 元 taken off. The days count
 * from now to the last valid day, so -3 makes a coupon that has run out.
 */
type CouponRow = [owner: string, name: string, productId: number, type: number, worth: number, days: number];

/** A coupon's id is its position here, so new ones go to the end. */
const couponRows: CouponRow[] = [
  [userOpenid, '开学季 8.5 折券', 0, 0, 8.5, 30],
  [userOpenid, '数学教材立减券', 1, 1, 10, 14],
  [userOpenid, '老学员 20 元券', 0, 1, 20, 60],
  [userOpenid, '暑期 7 折券', 0, 0, 7, -3],
  [userOpenid, '新人 5 元券', 0, 1, 5, 45],
  [nonMember, '答疑会员 8.5 折券', membershipIds.productId, 0, 8.5, 30],
  [nonMember, '答疑会员 5 元券', membershipIds.productId, 1, 5, 14],
  [nonMember, '答疑会员 50 元券', membershipIds.productId, 1, 50, 60],
  [nonMember, '答疑会员 7 折体验券', membershipIds.productId, 0, 7, -3],
  [nonMember, '商城 8 元券', 0, 1, 8, 45],
];

/**
 * Whether a coupon is used follows from the orders, not from its own row: coupon 5 is named by an
 * order and gets the text 'true', the others get 'false'. The orders are declared further down, so
 * this must not be called while the module is still loading.
 */
export const sampleCoupons = (now: Date): StoredCoupon[] =>
  couponRows.map(([owner, couponName, productId, discountType, discountIntensity, days], index) => ({
    id: index + 1,
    userOpenid: owner,
    couponName,
    endTime: `${formatTime2(DateAddDay(now, days))} 23:59:59`,
    ifUse: String(orderRows.some((row) => row.couponId === index + 1)),
    storeCouponDao: { productId, discountType, discountIntensity },
  }));

/**
 * The fields left out fall back to defaults in itemOf and sampleOrder, so a row states only what
 * is special about it.
 */
interface OrderRow {
  /**
   * Below 1 it is a fraction of a day, and the order then keeps that moment instead of a made-up
   * hour.
   */
  daysAgo: number;
  status: OrderStatus;
  /** A row names a product of the shop, a course, or a plan of the AI membership. */
  product?: number;
  course?: number;
  plan?: Plan;
  /**
   * Bought in the app: the order is paid through 苹果支付 and the course costs its market price.
   */
  inApp?: boolean;
  /** The order has started a group. */
  inGroup?: boolean;
  refundStatus?: string;
  /**
   * The index in the product's attrList, 0 when absent.
   */
  variant?: number;
  count?: number;
  /**
   * Counted from 1, as the coupon ids are.
   */
  couponId?: number;
  note?: string;
}

/** An order's id is its position here. */
const orderRows: OrderRow[] = [
  { daysAgo: 58, status: '已完成', product: 1, variant: 1 },
  { daysAgo: 47, status: '已关闭', product: 5 },
  { daysAgo: 40, status: '已完成', product: 6 },
  { daysAgo: 31, status: '已完成', product: 7, variant: 1 },
  { daysAgo: 22, status: '已完成', product: 8, count: 2 },
  { daysAgo: 15, status: '已关闭', product: 3, variant: 1 },
  { daysAgo: 5, status: '已发货', product: 2, variant: 1, note: '请放在梅园快递柜，谢谢' },
  { daysAgo: 4, status: '已发货', product: 3 },
  { daysAgo: 2, status: '待发货', product: 4, variant: 1 },
  { daysAgo: 2, status: '待发货', product: 8 },
  { daysAgo: 1, status: '待付款', product: 6, variant: 1 },
  { daysAgo: 1, status: '待付款', product: 1, couponId: 5 },
  { daysAgo: 96, status: '已完成', course: 201 },
  { daysAgo: 75, status: '已完成', course: 301, inApp: true },
  { daysAgo: 63, status: '已完成', course: 401 },
  // These three groups are waiting, full and failed.
  { daysAgo: 0.4, status: '待发货', product: 4, inGroup: true },
  { daysAgo: 19, status: '已完成', product: 3, variant: 1, inGroup: true },
  { daysAgo: 9, status: '已关闭', product: 4, variant: 1, inGroup: true, refundStatus: '退款成功' },
  { daysAgo: 3, status: '待发货', product: 1, variant: 0, count: 2, refundStatus: '待处理' },
  { daysAgo: 27, status: '已完成', product: 5, refundStatus: '已拒绝' },
  { daysAgo: 6, status: '已完成', product: 6, refundStatus: '退货中' },
  { daysAgo: 35, status: '已关闭', course: 204, refundStatus: '退款成功' },
  { daysAgo: 12, status: '已完成', plan: monthPlan },
];

/**
 * The row's position gives the id, which also shapes the order's time and number. Inserting a row
 * in the middle changes all of these for the later orders.
 */
export const sampleOrders = (now: Date): StoredOrder[] =>
  orderRows.map((row, index) => sampleOrder(index + 1, row, now));

/**
 * Tries the plan first, then the course, then the product, and takes the first that the row names.
 */
function itemOf(row: OrderRow): StoredItem {
  if (row.plan) return membershipItem(row.plan, '/static/images/icon.svg');
  // A row without a course looks up 0, so no course may have that id, or it would take the place
  // of the product.
  const course = courseById(row.course ?? 0);
  if (course) return { ...courseOffer(course), productPrice: row.inApp ? course.marketPrice : course.price };
  const product = sampleProducts.find(({ id }) => id === row.product);
  const variant = product?.attrList[row.variant ?? 0];
  // Stops on a misspelt product id or a variant index beyond the list, rather than making an order
  // without goods.
  if (!product || !variant) throw new Error('A sample order names no sample product.');
  return {
    ...describeGoods(product, variant),
    essayCredits: variant.essayCredits,
    courseId: undefined,
    productPrice: priceOf(variant, !!row.inGroup),
    buyCount: row.count ?? 1,
  };
}

function sampleOrder(id: number, row: OrderRow, now: Date): StoredOrder {
  const { status, couponId = 0, inGroup, refundStatus = '未申请' } = row;
  const item = itemOf(row);
  // Without a coupon the index is -1, which yields undefined, and the totals are reckoned without
  // one.
  const totals = totalsOf([item], sampleCoupons(now)[couponId - 1]);
  const day = DateAddDay(now, -row.daysAgo);
  // The id spreads the orders over the day, between 9:00 and 21:59. Order 7 was made at 9 + 7 = 16
  // hours and 119 % 60 = 59 minutes. An order of today keeps its exact moment, since a fixed hour
  // could still lie ahead.
  const created = row.daysAgo < 1 ? day : atTime(day, 9 + (id % 13), (id * 17) % 60);
  // The digits of the time are followed by a number from the id, 4359 for order 7, so orders of
  // the same second still differ.
  const orderSn = timeText(created).replace(/\D/g, '') + String(4100 + id * 37);
  // A closed order counts as paid only if its money was returned; otherwise it was closed without
  // a payment.
  const wasPaid = status !== '待付款' && (status !== '已关闭' || refundStatus === '退款成功');
  // The id inside the callback is the product's and hides the order's. Courses and plans name no
  // product, so they never count as parcels and get no delivery number.
  const isParcel = sampleProducts.some(({ id, deliveryDao }) => id === row.product && deliveryDao);
  const wasShipped = ['已发货', '已完成'].includes(status) && isParcel;
  const paidBy = row.inApp ? '苹果支付' : '微信支付';
  const hasNextStep = status === '待付款' || status === '待发货';
  // A group's deadline runs from its creation, while the other open orders get a week from now.
  const nextStepAt = inGroup ? created.getTime() + GROUP_LIFE : DateAddDay(now, 7).getTime();
  const [receiverProvince = '', receiverCity = '', receiverRegion = ''] = dormitory.address.split('/');
  // A group order carries its own number as superOrderSn too. sampleGroups finds the started
  // groups by that equality, and sampleRefunds tells a failed group by the field being filled.
  return {
    id,
    orderSn,
    userOpenid,
    wxOpenid: '',
    orderStatus: status,
    orderType: inGroup ? '拼团订单' : '正常订单',
    superOrderSn: inGroup ? orderSn : '',
    payType: wasPaid ? paidBy : '未支付',
    refundStatus,
    productAttr: item.productAttr,
    productType: 2,
    orderItemDaoList: [item],
    allCount: totals.allnum,
    totalAmount: totals.allprice,
    payAmount: totals.allprice,
    freightAmount: totals.minpostage,
    couponAmount: totals.yhPrice,
    couponId,
    receiverName: dormitory.name,
    receiverPhone: dormitory.phone,
    receiverProvince,
    receiverCity,
    receiverRegion,
    receiverDetailAddress: dormitory.addressDetail,
    deliveryCompany: wasShipped ? '青禾速运' : '',
    deliveryId: wasShipped ? `QH${orderSn.slice(-12)}` : '',
    orderNote: row.note ?? '',
    createTime: timeText(created),
    // The next step lies days ahead, so that the samples keep their statuses while somebody tries the app.
    dueAt: hasNextStep ? nextStepAt : null,
    paidAt: wasPaid ? created.getTime() : null,
  };
}

/**
 * Looked up by the order's refund status. A status without an entry, such as 未申请, yields no
 * request.
 */
const complaints: Partial<Record<string, [daysAfterPayment: number, reason: string, description: string]>> = {
  待处理: [1, '买错了规格或数量', '手滑多拍了一本，想退掉重新下单。'],
  已拒绝: [12, '不想要了', '自习室里已经有计时器了，几乎没用过。'],
  退货中: [3, '商品破损或缺页', '第 33 到 48 页装订重复，缺了两周的计划页。'],
  退款成功: [1, '其他原因', '和学校的课程时间冲突，暂时学不了。'],
};

/** The store refunds a failed group by itself, a day after the payment. */
const failedGroup: (typeof complaints)[string] = [1, '拼团失败', '24 小时内没有成团，已付的款项已原路退回。'];

/** One request for each order that has a refund status. Like the orders, open requests wait a week for their next step. */
export const sampleRefunds = (now: Date, orders: StoredOrder[]): Refund[] =>
  orders.flatMap(({ id, userOpenid, refundStatus, superOrderSn, paidAt }) => {
    // Two orders were refunded: the closed group gets the store's own reason, and the course,
    // which has no superOrderSn, the student's.
    const complaint = superOrderSn && refundStatus === '退款成功' ? failedGroup : complaints[refundStatus];
    if (!complaint) return [];
    const [days, reason, description] = complaint;
    // Each row with a refund status counts as paid, so the fallback of 0 is not reached. The
    // refused request came 12 days after a payment 27 days ago, which makes it 15 days old and
    // fits the refusal's limit of 7 days.
    const askedAt = DateAddDay(new Date(paidAt ?? 0), days).getTime();
    const dueAt = ['待处理', '退货中'].includes(refundStatus) ? DateAddDay(now, 7).getTime() : null;
    const refusal = refundStatus === '已拒绝' ? '付款已超过 7 天' : undefined;
    // The request takes the order's id as its own, which allows one request for each order and
    // leaves gaps: these run from 18 to 22.
    return { id, userOpenid, orderId: id, reason, description, proofPics: [], askedAt, dueAt, refusal };
  });
