// The tabs of the order list, and the loads of the order pages with their failure texts.
import { readPage } from '@/api/pages';
import { isRecord, record } from '@/api/read';
import { LOGIN_EXPIRED, Refusal } from '@/api/refusal';
import { currentOwner } from '@/api/user';
import { readOrder } from '@/features/orders/order';
import { store } from '@/features/orders/ordersApi';
import { readAfterSalesOrder } from '@/features/orders/refund';

export const orderTabs = ['全部', '待付款', '待发货', '待收货', '已完成', '已关闭', '退款售后'] as const;
export type OrderTab = (typeof orderTabs)[number];

export const PAGE_SIZE = 10;

export const noNetworkText = '网络连接失败，请稍后重试';

/** The order pages tell every refusal of a load in the same words, except for a missing login. */
function rewordRefusal(failure: unknown): never {
  throw failure instanceof Refusal && !failure.needsLogin ? new Error('订单加载失败，请稍后重试') : failure;
}

/** Loads the order that a page's argument names. */
export async function fetchNamedOrder<Found>(orderKey: string, fetch: (orderKey: string) => Promise<Found>) {
  if (!orderKey) throw new Error('订单信息不完整，请返回订单列表重试');
  return fetch(orderKey).catch(rewordRefusal);
}

export const fetchGroupOrder = async (orderSn: string) =>
  readOrder(
    await store.get('/api/order/detail/wxGetPtOrderDetail', { orderSn, orderType: 1 }, { accepts: isRecord }),
  );

export const fetchAfterSalesOrder = async (orderId: string) =>
  readAfterSalesOrder(
    await store.get('/api/order/detail/wxGetAfterOrder', { orderId }, { accepts: isRecord }),
  );

export async function fetchOrders(page: number, tab: OrderTab) {
  const userOpenid = currentOwner();
  if (!userOpenid) throw new Refusal('登录后可查看你的订单', { code: LOGIN_EXPIRED });
  const orderStatus = tab === '全部' ? -100 : orderTabs.indexOf(tab) - 1;
  const [segment, query] =
    tab === '退款售后'
      ? ['wxGetUserAfterSalesOrder', { userOpenid }]
      : ['wxPageByUserOrder', { userOpenid, orderStatus }];
  const data = await store
    .get(`/api/order/detail/${segment}/${page}/${PAGE_SIZE}`, query, {
      accepts: (sent) => Array.isArray(record(sent).records),
    })
    .catch(rewordRefusal);
  return readPage(data, readOrder);
}
