// Builds the body with which a checkout creates its order.
import type { UserRecord } from '@/api/user';
import type { UserAddress } from './address';
import type { CheckoutRequest, Order, OrderItem } from './order';
import { totalsOf, type UserCoupon } from './totals';

export interface Choices {
  address: UserAddress;
  coupon: UserCoupon | undefined;
  note: string;
}

/** 0 or 1 when goods have only that type. Mixed goods, types given as text, courses and memberships give 2. */
function productTypeOf(items: OrderItem[]): number {
  const [hasZero, hasOne] = [0, 1].map((type) =>
    items.some(({ productId, productType }) => productId > 0 && productType === type),
  );
  return hasZero === hasOne ? 2 : Number(hasOne);
}

export function orderBody(request: CheckoutRequest, { address, coupon, note }: Choices, user: UserRecord) {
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
