// The way from an order's page into a refund request: the checks, the sheet of reasons, and the request page.
import { ref, shallowRef } from 'vue';
import { useAction } from '@/components/actions/useAction';
import type { Order } from '@/features/orders/order';
import { fetchReturnReasons } from '@/features/orders/ordersApi';
import type { ReturnApply } from '@/features/orders/refund';
import { modal, toast } from '@/platform/dialogs';
import { openInBrowser } from '@/platform/systemBrowser';
import { settings } from '@/settings';
import { push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';

/** The two order pages word their refusals differently. */
export interface AfterSalesTexts {
  alreadyRequested: string;
  notRefundable: string;
  /** The title of the indicator while the reasons load. Without it, neither the load nor its failure is shown. */
  loading?: string;
}

/** The refund request as far as the order and the reason fill it. */
const returnApplyOf = (order: Order, reason: string): ReturnApply => ({
  userOpenid: order.userOpenid,
  orderId: order.id,
  orderSn: order.orderSn,
  wxOpenid: order.wxOpenid,
  shopName: order.orderItemDaoList[0]?.productAttr ?? '',
  productType: order.productType,
  companyAddId: 0,
  totalAmount: order.totalAmount,
  payAmount: order.payAmount,
  returnAmount: order.payAmount,
  returnName: order.receiverName,
  returnPhone: order.receiverPhone,
  returnStatus: 1,
  orderType: order.orderType,
  reason,
  sourceType: 'Quorvi考研App',
});

async function leadToApple(): Promise<void> {
  const content = 'iOS 内购订单退款需通过 Apple 官方申请，Apple 审核通过后将自动回收权益。';
  if (await modal({ title: '温馨提示', content, confirmText: '前往 Apple' }))
    openInBrowser(settings.appleRefundUrl);
}

export function useAfterSales({ alreadyRequested, notRefundable, loading }: AfterSalesTexts) {
  const reasonList = shallowRef<string[]>([]);
  const showReason = ref(false);

  const opening = useAction(
    async () => {
      try {
        if (reasonList.value.length === 0) reasonList.value = await fetchReturnReasons();
        showReason.value = true;
      } catch (failure) {
        if (loading) throw failure;
        console.info('The refund reasons were not loaded.', String(failure));
      }
    },
    { loading, failed: '退款原因加载失败，请稍后重试', readOnly: true },
  );

  async function bindReason(order: Order): Promise<void> {
    const { payType, refundStatus, orderStatus, refundObjection } = order;
    if (payType === '苹果支付') await leadToApple();
    else if (!['未申请', '已拒绝'].includes(refundStatus)) void toast(alreadyRequested);
    else if (!['待发货', '已发货', '已完成'].includes(orderStatus)) void toast(notRefundable);
    else if (refundObjection)
      void toast(`${refundObjection}，不能申请退款。如有问题，请联系商家`, { duration: 3000 });
    else await opening.run();
  }

  async function confirmReason(order: Order, reason: string): Promise<void> {
    showReason.value = false;
    const replyinfo = returnApplyOf(order, reason);
    await push(pageUrl('/pages/orderList/applyAfterSales/applyAfterSales', { replyinfo }));
  }

  return { reasonList, showReason, bindReason, confirmReason };
}
