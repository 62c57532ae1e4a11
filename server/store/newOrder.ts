// Creates an order from what a checkout has sent. The store works out every figure itself and refuses another total.
import { randomInt } from 'node:crypto';
import { isRecord, number, text } from '@/api/read';
import { readOrder, type Order, type OrderItem } from '@/features/orders/order';
import { nothingToPayText, totalsOf } from '@/features/orders/totals';
import { grouped, sum } from '@/utils/lists';
import { refuse, type Call } from '../call';
import { timeText } from '../time';
import { takeCoupon } from './couponRecords';
import { admitNewOrder } from './doublePayment';
import { joinGroup, startGroup, type Place } from './groups';
import { kindOf, type Purchase } from './itemKinds';
import { orders, type StoredItem, type StoredOrder } from './orderRecords';
import { TIME_TO_PAY } from './orderSteps';

/**
 * Serves both the unit price of an item and the total of the order. `refuse` does not return, so
 * nothing after it runs.
 */
const priceChanged = () => refuse('商品价格已变化，请返回重新下单', 409);

/**
 * Every item is checked and reserved first, then the group and the coupon are settled, and only
 * then is the order recorded. The limits on unpaid orders come last because they count the new
 * order too.
 */
export function createOrder(call: Call): StoredOrder {
  const sent = readOrder(call.record('orderDetail'));
  const { userOpenid } = call.account;
  // A sent openid may be missing but not be another's. The order takes the caller's in either
  // case.
  if (sent.userOpenid && sent.userOpenid !== userOpenid) refuse('没有权限', 403);
  if (!sent.receiverName || !sent.receiverPhone || !sent.receiverDetailAddress) refuse('请填写收货地址', 400);

  const inGroup = isRecord(call.sent.pinTuanDao);
  const purchase = { items: sent.orderItemDaoList, inGroup, hasCoupon: sent.couponId !== 0 };
  const items = purchase.items.map((item) => reserved(call, item, purchase));
  // An empty list runs through `map` without any check, so it is refused here.
  const first = items[0] ?? refuse('订单中没有商品', 400);
  // Needed before the group, because a group that starts now is named by this number.
  const orderSn = newOrderSn(call);
  const place = inGroup ? placeFor(call, orderSn, first) : undefined;

  const order = call.records(orders).add({
    ...receiverOf(sent),
    ...amountsOf(call, sent, items),
    orderSn,
    userOpenid,
    wxOpenid: '',
    orderStatus: '待付款',
    orderType: inGroup ? '拼团订单' : '正常订单',
    superOrderSn: place?.superOrderSn ?? '',
    payType: '未支付',
    refundStatus: '未申请',
    productAttr: first.productAttr,
    productType: sent.productType,
    orderItemDaoList: items,
    orderNote: sent.orderNote,
    deliveryCompany: '',
    deliveryId: '',
    createTime: timeText(call.now),
    // An unpaid order closes with its group at the latest, so nobody pays for a group that has run out.
    dueAt: Math.min(call.now.getTime() + TIME_TO_PAY, place?.endsAt ?? Infinity),
    paidAt: null,
  });
  refuseHoarding(call, userOpenid);
  admitNewOrder(call, order);
  return order;
}

const mostUnpaid = 10;
/** They close after 30 minutes, so nobody who only changes her mind gets this far. */
const mostUnpaidOrders = 20;

/** Unpaid orders hold pieces that nobody else can buy. */
function refuseHoarding(call: Call, userOpenid: string): void {
  // The new order is already among these, so the twenty-first is refused and the twentieth is not.
  const unpaid = call.records(orders).where({ userOpenid, orderStatus: '待付款' });
  if (unpaid.length > mostUnpaidOrders)
    refuse(`最多可有${mostUnpaidOrders}个待付款订单，请先付款或取消原订单`, 409);
  // Kinds without `reserve` take nothing out of stock, so their items do not count here.
  const held = unpaid
    .flatMap(({ orderItemDaoList }) => orderItemDaoList)
    .filter((item) => kindOf(item).reserve);
  // Pieces are added up over all unpaid orders. With 8 of a product waiting, an order for 3 more
  // makes 11 and is refused, while one for 2 passes.
  for (const [, those] of grouped(held, ({ productId }) => String(productId)))
    if (sum(those.map(({ buyCount }) => buyCount)) > mostUnpaid)
      refuse(`同一商品最多可有${mostUnpaid}件待付款，请先付款或取消原订单`, 409);
}

/** Checks one item, takes it out of stock, and gives it as the store describes it. */
function reserved(call: Call, item: OrderItem, purchase: Purchase): StoredItem {
  const kind = kindOf(item);
  // `kindOfOrder` looks only at the first item, so an order of mixed kinds would be delivered and
  // released by the wrong one.
  if (kind !== kindOf(purchase.items[0])) refuse('这些商品需要分开下单', 400);
  // Also keeps out fractions and NaN, which would spoil both the stock and the total.
  if (!Number.isSafeInteger(item.buyCount) || item.buyCount < 1) refuse('购买数量有误', 400);
  if (purchase.inGroup && (purchase.items.length > 1 || !kind.groupSize?.(call, item)))
    refuse('该商品不支持拼团', 400);
  // The sent price only chooses among the prices that the kind allows. Any other figure is
  // refused, not corrected.
  if (!kind.prices(call, item, purchase).includes(item.productPrice)) priceChanged();
  // The store's description comes last and wins over what was sent, but fields that it leaves out
  // stay as sent. Postage is 0 unless the kind sets it.
  const described = { ...item, postage: 0, ...kind.describe?.(call, item) };
  kind.refuseOwned?.(call, described);
  // Comes after all checks of this item, so a refused item never takes stock itself.
  kind.reserve?.(call, item);
  return described;
}

/**
 * A `couponId` of 0 means no coupon. The total comes from the checked items, and the sent
 * `payAmount` is only compared with it.
 */
function amountsOf(call: Call, { couponId, payAmount }: Order, items: OrderItem[]) {
  const coupon = couponId ? takeCoupon(call, couponId, items) : undefined;
  const { allprice, allnum, minpostage, yhPrice } = totalsOf(items, coupon);
  if (allprice <= 0) refuse(coupon ? nothingToPayText : '该商品无需购买', 409);
  if (allprice !== payAmount) priceChanged();
  return {
    totalAmount: allprice,
    payAmount: allprice,
    allCount: allnum,
    freightAmount: minpostage,
    couponAmount: yhPrice,
    couponId,
  };
}

/**
 * Picks the fields by name, so nothing else in the sent order gets into the record with them.
 */
const receiverOf = (sent: Order) => ({
  receiverName: sent.receiverName,
  receiverPhone: sent.receiverPhone,
  receiverProvince: sent.receiverProvince,
  receiverCity: sent.receiverCity,
  receiverRegion: sent.receiverRegion,
  receiverDetailAddress: sent.receiverDetailAddress,
});

/**
 * Anything but 1 in `isSponsor` means joining the group named by `sponsorOrderSn`. A size of 0
 * does not occur here, because `reserved` has already refused items without a group size.
 */
function placeFor(call: Call, orderSn: string, item: OrderItem): Place {
  const { isSponsor, sponsorOrderSn } = call.record('pinTuanDao');
  if (number(isSponsor) !== 1) return joinGroup(call, text(sponsorOrderSn), item);
  return startGroup(call, orderSn, item, kindOf(item).groupSize?.(call, item) ?? 0);
}

/** The time of the order followed by four random digits. */
function newOrderSn(call: Call): string {
  // The upper bound is exclusive, so the digits run from 1000 to 9999 and the length stays the
  // same. If the number is taken, the next attempt keeps the time and draws new digits.
  const orderSn = timeText(call.now).replace(/\D/g, '') + String(randomInt(1000, 10_000));
  return call.records(orders).find({ orderSn }) ? newOrderSn(call) : orderSn;
}
