// What a buyer chooses in a checkout, and the body with which it then creates the order.
import { maybe, shape, text } from '@/api/read';
import type { UserRecord } from '@/api/user';
import { readUserAddress, type UserAddress } from './address';
import type { CheckoutRequest, Order, OrderItem } from './order';
import { readPayWay } from './paymentApi';
import { readCoupon, totalsOf } from './totals';

export const readChoices = shape({
  /** Undefined until the buyer has picked one. The checkout then offers the first of her address book. */
  address: maybe(readUserAddress),
  coupon: maybe(readCoupon),
  note: text,
  way: readPayWay,
});
export type Choices = ReturnType<typeof readChoices>;

/** Choices with which an order can be made. */
export type CompleteChoices = Choices & { address: UserAddress };

/** 0 or 1 when goods have only that type. Mixed goods, types given as text, courses and memberships give 2. */
function productTypeOf(items: OrderItem[]): number {
  const [hasZero, hasOne] = [0, 1].map((type) =>
    items.some(({ productId, productType }) => productId > 0 && productType === type),
  );
  return hasZero === hasOne ? 2 : Number(hasOne);
}

export function orderBody(
  request: CheckoutRequest,
  { address, coupon, note }: CompleteChoices,
  user: UserRecord,
) {
  const { orderItemDaoList: items, shopDetail } = request;
  const { allprice, allnum, minpostage, yhPrice } = totalsOf(items, coupon);
  const [receiverProvince = '', receiverCity = '', receiverRegion = ''] = address.address.split('/');
  const inGroup = shopDetail.isPt === 'true';
  const orderDetail = {
    productAttr: items[0]?.productAttr,
    userOpenid: user.userOpenid,
    wxOpenid: '',
    totalAmount: allprice,
    payAmount: allprice,
    allCount: allnum,
    freightAmount: minpostage,
    couponAmount: yhPrice,
    couponId: coupon?.id,
    payType: 0,
    sourceType: 1,
    orderStatus: 0,
    orderType: Number(inGroup),
    productType: productTypeOf(items),
    receiverName: address.name,
    receiverPhone: address.phone,
    receiverPostCode: '',
    receiverProvince,
    receiverCity,
    receiverRegion,
    receiverDetailAddress: address.addressDetail,
    orderItemDaoList: items,
    orderNote: note,
  };
  const pinTuanDao = {
    userAvatar: user.avatar,
    nickName: user.nickName,
    userOpenid: user.userOpenid,
    productId: items[0]?.productId,
    ptStatus: 0,
    ptNumber: shopDetail.peopleNumber,
    isSponsor: shopDetail.isSponsor,
    sponsorOrderSn: shopDetail.ptOrdersn,
    validHour: 24,
  };
  return { orderDetail, shopCartDaoList: request.shopCartList, ...(inGroup && { pinTuanDao }) };
}

/** The group's fields in a checkout's paid update. A single purchase has neither. */
export const groupFields = ({ shopDetail }: CheckoutRequest, order: Order) => ({
  sponsorOrderSn: shopDetail.isSponsor === 1 ? order.orderSn : shopDetail.ptOrdersn,
  surplusNum: shopDetail.surplusnum,
});
