// What the sample student has in the store: two addresses, her coupons, and twelve orders over all statuses.
import type { UserAddress } from '@/features/orders/address';
import { describeGoods } from '@/features/orders/product';
import { totalsOf } from '@/features/orders/totals';
import { DateAddDay, formatTime2 } from '@/utils/dateUtils';
import type { StoredCoupon } from '../store/couponRecords';
import type { OrderStatus, StoredOrder } from '../store/orderRecords';
import { atTime, timeText } from '../time';
import { sampleProducts } from './products';

const userOpenid = 'qrv100001';

export const returnReasons = [
  '不想要了',
  '买错了规格或数量',
  '商品破损或缺页',
  '与描述不符',
  '发货太慢',
  '其他原因',
];

/**
 * The address must keep its three parts divided by slashes, because sampleOrder splits it into
 * province, city and region. Every sample order is sent here.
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
 * Only one address has ifDefault 1.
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
];

/**
 * The days count from now to the last valid day, so -3 is a coupon that ran out three days ago. In
 * the rows below, type 0 goes with the 折 coupons and type 1 with the fixed sums.
 */
type CouponRow = [owner: string, name: string, productId: number, type: number, worth: number, days: number];

/** A coupon's id is its position here, so new ones go to the end. */
const couponRows: CouponRow[] = [
  [userOpenid, '开学季 8.5 折券', 0, 0, 8.5, 30],
  [userOpenid, '数学教材立减券', 1, 1, 10, 14],
  [userOpenid, '老学员 20 元券', 0, 1, 20, 60],
  [userOpenid, '暑期 7 折券', 0, 0, 7, -3],
  [userOpenid, '新人 5 元券', 0, 1, 5, 45],
];

/**
 * Whether a coupon is used is read from the orders, not stored in its row: the last order names
 * coupon 5, so that one gets the string 'true' and the others 'false'. orderRows is declared
 * further down, so this must not be called while the module is still loading.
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
 * The product is a position in sampleProducts counted from 1, but the variant is an index into its
 * attrList counted from 0. Left out, the variant is the first, the count is 1 and there is no
 * coupon.
 */
interface OrderRow {
  daysAgo: number;
  status: OrderStatus;
  product: number;
  variant?: number;
  count?: number;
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
];

export const sampleOrders = (now: Date): StoredOrder[] =>
  orderRows.map((row, index) => sampleOrder(index + 1, row, now));

/**
 * Turns a row into a full order; everything that depends on the status is derived here, so that
 * payment, delivery and due time agree with it.
 */
function sampleOrder(id: number, row: OrderRow, now: Date): StoredOrder {
  const { status, couponId = 0 } = row;
  const product = sampleProducts[row.product - 1];
  const variant = product?.attrList[row.variant ?? 0];
  // Reached when a row points past the products or past the variants of its product, so a change
  // to the catalogue fails loudly here.
  if (!product || !variant) throw new Error(`Sample order ${id} names no sample product.`);
  const item = {
    ...describeGoods(product, variant),
    courseId: undefined,
    productPrice: variant.productPrice,
    buyCount: row.count ?? 1,
  };
  // Without a coupon the index is -1, which finds nothing, and the totals are worked out with no
  // coupon.
  const totals = totalsOf([item], sampleCoupons(now)[couponId - 1]);
  // The id spreads the orders over the day: order 1 is made at 10:17, order 12 at 21:24. From id
  // 15 on the hour would pass 23.
  const created = atTime(DateAddDay(now, -row.daysAgo), 9 + id, (id * 17) % 60);
  // The digits of the creation time, then a number that grows with the id: 4137 for order 1, 4544
  // for order 12.
  const orderSn = timeText(created).replace(/\D/g, '') + String(4100 + id * 37);
  // A closed order counts as one that was never paid, so it gets no paidAt.
  const wasPaid = status !== '待付款' && status !== '已关闭';
  // Goods without deliveryDao get no parcel number, even when their order is completed.
  const wasShipped = wasPaid && status !== '待发货' && product.deliveryDao !== undefined;
  const [receiverProvince = '', receiverCity = '', receiverRegion = ''] = dormitory.address.split('/');
  return {
    id,
    orderSn,
    userOpenid,
    wxOpenid: '',
    orderStatus: status,
    orderType: '正常订单',
    superOrderSn: '',
    payType: wasPaid ? '微信支付' : '未支付',
    refundStatus: '未申请',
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
    dueAt: status === '待付款' || status === '待发货' ? DateAddDay(now, 7).getTime() : null,
    paidAt: wasPaid ? created.getTime() : null,
  };
}
