// The store's order as the app and the service both know it, and the request with which a checkout page is opened.
import { asSent, finite, flag, list, listOf, maybe, number, shape, text } from '@/api/read';
import { pageUrl } from '@/utils/pageUrl';

export const readOrderItem = shape({
  /** A product of the shop; -2 for a course, -3 for a course package and for the AI membership. */
  productId: number,
  /** The id of the course or package; goods have none. */
  courseId: finite,
  categoryId: number,
  productName: text,
  /** The name of the chosen variant or plan. */
  productAttr: text,
  productPic: text,
  productBrand: text,
  productPrice: number,
  buyCount: number,
  /** A text for goods ("虚拟商品") and a number for everything else. */
  productType: (value): string | number => (typeof value === 'number' ? value : text(value)),
  postage: number,
});
export type OrderItem = ReturnType<typeof readOrderItem>;

/** How long a group takes members, in ms from its `createTimestamp`. */
export const GROUP_LIFE = 24 * 3_600_000;

const readGroupPart = shape({
  /** "拼团中", "拼团成功" or "拼团失败". */
  ptStatus: text,
  createTimestamp: number,
  /** The number of the order that started the group, which also names the group. */
  superOrderSn: text,
  /** How many members the group still lacks. */
  surplusNum: number,
});
export type GroupPart = ReturnType<typeof readGroupPart>;

export const readOrder = shape({
  id: number,
  orderSn: text,
  userOpenid: text,
  wxOpenid: text,
  /** "待付款", "待发货", "已发货", "已完成" or "已关闭". */
  orderStatus: text,
  /** "正常订单" or "拼团订单". */
  orderType: text,
  /** Apple's store has taken the money for this unpaid order, and the phone has not sent the receipt yet. */
  awaitsReceipt: flag,
  /** "未支付", "支付宝", "微信支付" or "苹果支付". */
  payType: text,
  /** "未申请", and after a refund request "待处理", "已拒绝", "退货中" or "退款成功". */
  refundStatus: text,
  /**
   * Why the store would refuse a refund that is asked for now, in words for the buyer. Lists leave it empty, and so does an
   * unpaid order, unless only Apple can refund it.
   */
  refundObjection: text,
  /** The order's title, taken from its first item. */
  productAttr: text,
  productType: number,
  orderItemDaoList: listOf(readOrderItem),
  allCount: number,
  totalAmount: number,
  payAmount: number,
  freightAmount: number,
  couponAmount: number,
  /** 0 when no coupon was used. */
  couponId: number,
  receiverName: text,
  receiverPhone: text,
  receiverProvince: text,
  receiverCity: text,
  receiverRegion: text,
  receiverDetailAddress: text,
  deliveryCompany: text,
  deliveryId: text,
  orderNote: text,
  createTime: text,
  ptOrderDetailsDto: maybe(readGroupPart),
});
export type Order = ReturnType<typeof readOrder>;

export const isGroupOrder = ({ orderType }: Pick<Order, 'orderType'>) => orderType === '拼团订单';
export const isUnpaid = ({ orderStatus }: Pick<Order, 'orderStatus'>) => orderStatus === '待付款';
export const isClosed = ({ orderStatus }: Pick<Order, 'orderStatus'>) => orderStatus === '已关闭';
export const isPaid = (order: Pick<Order, 'orderStatus'>) => !isUnpaid(order) && !isClosed(order);
/** Whether a refund has been requested, and is neither refused nor paid out yet. */
export const hasOpenRefund = ({ refundStatus }: Pick<Order, 'refundStatus'>) =>
  refundStatus === '待处理' || refundStatus === '退货中';

/** The address of the page that shows this order. */
export const orderUrl = (order: Order): PageUrl =>
  isGroupOrder(order)
    ? pageUrl('/pages/orderList/orderPtDetail/orderPtDetail', { orderSn: order.orderSn })
    : pageUrl('/pages/orderList/orderDetail/orderDetail', { orderId: order.id });

/** The members after `isPt` are present for a group buy only. */
const readWayOfBuying = shape({
  /** The text "true" for a group buy, "false" for a single purchase. */
  isPt: text,
  peopleNumber: finite,
  /** 1 when the buyer starts the group, 0 when she joins it. */
  isSponsor: finite,
  /** The number of the group that is joined; empty when one is started. */
  ptOrdersn: (value) => (value === undefined ? undefined : text(value)),
  surplusnum: finite,
});

export const readCheckoutRequest = shape({
  orderItemDaoList: listOf(readOrderItem),
  shopDetail: readWayOfBuying,
  shopCartList: list,
  /** Courses and packages only: their id in Apple's store, and their two prices. */
  iapProductId: text,
  coursePrices: maybe(shape({ standard: asSent, appleIap: asSent })),
  /** The names of a package's courses that the buyer has already. */
  ownedCourses: listOf(text),
});
export type CheckoutRequest = ReturnType<typeof readCheckoutRequest>;
