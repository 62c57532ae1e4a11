// The state and the actions of a page that shows one order; `parts/OrderPage.vue` draws them.
import { useLoaded } from '@/api/loaded';
import { refusalText } from '@/api/refusal';
import { checkLogin } from '@/components/actions/checkLogin';
import { useAction } from '@/components/actions/useAction';
import { isPaid, type Order } from '@/features/orders/order';
import { cancleOrder, takeOverOrder, updateUserCouPon } from '@/features/orders/ordersApi';
import { resendReceipts } from '@/features/orders/receipts';
import { usePayment } from '@/features/orders/usePayment';
import { isVirtual } from '@/features/orders/virtualItems';
import { toast } from '@/platform/dialogs';
import { callMember, leave, onLoad, onShow, pageBelow, push, switchTab } from '@/shell';
import { useAfterSales, type AfterSalesTexts } from './afterSales';
import { fetchNamedOrder, noNetworkText } from './orderListApi';

interface OrderPageOptions {
  /** The page's argument that names the order. */
  argument: 'orderId' | 'orderSn';
  fetch: (orderKey: string) => Promise<Order>;
  /** The group's fields in the paid update. */
  group: (order: Order) => object;
  /** Runs once after the store has confirmed a payment made on this page. */
  paid?: (order: Order) => unknown;
  afterSales: AfterSalesTexts;
}

/** A finished checkout is not shown again. */
async function goBack(): Promise<void> {
  callMember(pageBelow('/pages/orderList/orderList'), 'nextPageUpdate');
  const checkout =
    pageBelow('/pages/shopList/createOrder/createOrder') ??
    pageBelow('/pages/teach/courseCreateOrder/courseCreateOrder');
  await (checkout ? switchTab('/pages/my/my') : leave());
}

async function moreProduct(): Promise<void> {
  if (checkLogin({ title: '提示', content: '登录后才能使用该功能！' }))
    await push('/pages/shopList/shopList');
}

export function useOrderPage(options: OrderPageOptions) {
  let orderKey = '';

  async function fetchOwnOrder(): Promise<Order> {
    const order = await fetchNamedOrder(orderKey, options.fetch);
    if (!order.awaitsReceipt) return order;
    await resendReceipts();
    return fetchNamedOrder(orderKey, options.fetch);
  }
  const loaded = useLoaded(fetchOwnOrder, noNetworkText);
  const loadOrder = () => loaded.load();

  onLoad((query) => (orderKey = query[options.argument] ?? ''));
  // Meanwhile the order may have shipped or closed, or a refund may have been requested.
  onShow(loadOrder);

  /** Shows the new status at once, and then reads what else the store has changed with it. */
  function showStatus(orderStatus: string): void {
    loaded.change((order) => ({ ...order, orderStatus }));
    void loadOrder();
  }

  const payment = usePayment({
    // The order is read again, because another phone may have paid or cancelled it.
    order: fetchOwnOrder,
    group: options.group,
    async paid(order) {
      const paidStatus = isVirtual(order.orderItemDaoList) ? '已完成' : '待发货';
      showStatus(isPaid(order) ? order.orderStatus : paidStatus);
      await options.paid?.(order);
    },
    unpaid({ orderStatus }, words, icon) {
      const failed = orderStatus === '已关闭' ? words : '支付失败';
      void toast(words ? failed : '操作成功', { icon });
      void loadOrder();
    },
  });

  /** When a request fails, the page may have shown a status that the order no longer has. */
  function reloadAndFail(failure: unknown): never {
    void loadOrder();
    throw failure;
  }

  const cancelling = useAction(
    async (order: Order) => {
      await cancleOrder(order).catch(reloadAndFail);
      showStatus('已关闭');
      void toast('订单取消成功');
      void updateUserCouPon(order, 'false');
    },
    { failed: refusalText('操作失败，请稍后再试！') },
  );

  const { run: comfirmReceipt } = useAction(
    async (order: Order) => {
      await takeOverOrder(order).catch(reloadAndFail);
      showStatus('已完成');
      void toast('确认成功');
    },
    { loading: '确认收货中', failed: refusalText('操作失败，请稍后再试') },
  );

  return {
    order: loaded.value,
    loading: loaded.loading,
    failure: loaded.failure,
    loadOrder,
    payment,
    cancelling,
    comfirmReceipt,
    afterSales: useAfterSales(options.afterSales),
    moreProduct,
    goBack,
  };
}

export type OrderPageState = ReturnType<typeof useOrderPage>;
