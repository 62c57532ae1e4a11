// The calls about orders. An order is its owner's alone; staff are no exception.
import { isClosed, isPaid, isUnpaid, type Order } from '@/features/orders/order';
import { refuse, type Call } from '../call';
import { returnReasons } from './returns';
import { groupPartOf } from './groups';
import { awaitsReceipt, isForAppStore } from './inAppOrders';
import { createOrder } from './newOrder';
import { orders, type OrderStatus, type StoredOrder } from './orderRecords';
import { closeUnpaid, storeCalls } from './orderSteps';
import { objectionTo } from './refundSteps';

/** The position is the number by which a list asks for the status. Any other number asks for all orders. */
const statuses: OrderStatus[] = ['待付款', '待发货', '已发货', '已完成', '已关闭'];

/** The order as a list shows it. */
function listedOrder(call: Call, stored: StoredOrder): Omit<Order, 'refundObjection'> {
  const { dueAt, paidAt, superOrderSn, openSheet, usedCourses, ...order } = stored;
  return {
    ...order,
    awaitsReceipt: isUnpaid(stored) && awaitsReceipt(call, stored),
    ptOrderDetailsDto: groupPartOf(call, stored),
  };
}

/** The order as its own page gets it. What the buyer has used takes too long to find out for a whole list. */
export const sentOrder = (call: Call, stored: StoredOrder): Order => ({
  ...listedOrder(call, stored),
  refundObjection:
    ((isPaid(stored) || isForAppStore(stored)) && objectionTo(call, stored, call.now.getTime())) || '',
});

/** The caller's order whose number the call has sent under this name. */
export const orderByNumber = (call: Call, name = 'orderSn'): StoredOrder =>
  call.records(orders).find({ orderSn: call.text(name), userOpenid: call.account.userOpenid }) ??
  refuse('订单不存在', 404);

/** The page of those orders of the caller that are listed. Only the page's own orders are read. */
function pageOf(call: Call, isListed: (order: Pick<StoredOrder, 'orderStatus' | 'refundStatus'>) => boolean) {
  const records = call.records(orders);
  const own = records.pick({ userOpenid: call.owner() }, ['orderStatus', 'refundStatus', 'createTime']);
  const page = call.page(own.filter(isListed).sort((a, b) => b.createTime.localeCompare(a.createTime)));
  return { ...page, records: records.whole(page.records).map((order) => listedOrder(call, order)) };
}

export default storeCalls({
  // Only the id is remembered, so a repeated request is answered with the order as it stands now.
  'POST /api/order/detail/addOrder': (call) => {
    const id = call.once(() => createOrder(call).id);
    return sentOrder(call, call.records(orders).get(id) ?? refuse('订单不存在', 404));
  },

  'GET /api/order/detail/getById/:id': (call) => sentOrder(call, call.owned(orders)),

  'GET /api/order/detail/wxGetPtOrderDetail': (call) => sentOrder(call, orderByNumber(call)),

  'GET /api/order/detail/wxPageByUserOrder/:page/:size': (call) => {
    const asked = statuses[call.number('orderStatus')];
    return pageOf(call, ({ orderStatus }) => !asked || orderStatus === asked);
  },

  'GET /api/order/detail/wxGetUserAfterSalesOrder/:page/:size': (call) =>
    pageOf(call, ({ refundStatus }) => refundStatus !== '未申请'),

  'POST /api/order/detail/wxUserCancelOrder': (call) => {
    const order = orderByNumber(call);
    if (isUnpaid(order) && awaitsReceipt(call, order)) refuse('已通过苹果内购付款，不能取消', 409);
    if (isUnpaid(order)) closeUnpaid(call, order);
    else if (!isClosed(order)) refuse('订单已支付，不能取消', 409);
    // The phone that has shown the payment sheet can cancel only after the sheet has closed.
    if (order.openSheet?.login === call.login) call.records(orders).change(order.id, { openSheet: null });
    return true;
  },

  'POST /api/order/detail/wxOrderTakeOver': (call) => {
    const { id, orderStatus } = call.owned(orders);
    if (orderStatus !== '已发货' && orderStatus !== '已完成') refuse(`订单${orderStatus}，不能确认收货`, 409);
    call.records(orders).change(id, { orderStatus: '已完成' });
    return true;
  },

  'GET /api/order/returnReason/allReturnReason': () =>
    returnReasons.map((returnName, index) => ({ id: index + 1, returnName })),
});
