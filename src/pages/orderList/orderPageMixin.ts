// What all order pages share: how amounts and statuses are shown, the way back, and the merchant's chat.
import { finite } from '@/api/read';
import { copyText } from '@/components/actions/copyText';
import { openCustomerService, tellChatFailure } from '@/components/actions/customerService';
import { toast } from '@/platform/dialogs';
import { back, pages, switchTab } from '@/shell';
import type { Order } from '@/features/orders/order';

export const formatOrderMoney = (value: unknown): string => (finite(value) ?? 0).toFixed(2);

export const yuan = (amount: number): string => `¥${formatOrderMoney(amount)}`;

type StatusTone = 'success' | 'muted' | 'pending';

export function orderStatusTone(status = ''): StatusTone {
  if (/完成|成功/.test(status)) return 'success';
  return /关闭|取消|失败|拒绝/.test(status) ? 'muted' : 'pending';
}

const descriptions: Partial<Record<string, string>> = {
  待付款: '订单已创建，请完成付款',
  待发货: '付款成功，等待商家安排发货',
  已发货: '商品已发出，收货后可确认收货',
  待收货: '商品已发出，收货后可确认收货',
  已完成: '订单已完成，感谢你的支持',
  已关闭: '订单已关闭，可前往商城选购',
  拼团中: '正在等待其他成员加入拼团',
  拼团失败: '拼团未成功，可联系商家了解详情',
  '拼团失败，已退款': '24 小时内没有成团，已付的款项已原路退回',
  付款确认中: '已通过苹果内购付款，请在付款的 iPhone 上打开 App 完成确认',
};

export const statusDescription = (status: string, otherwise: string): string =>
  descriptions[status] ?? otherwise;

/** What has become of an order whose own status would mislead its buyer. */
export function outcomeOf({ awaitsReceipt, refundStatus, ptOrderDetailsDto }: Order): string | undefined {
  if (awaitsReceipt) return '付款确认中';
  const isGroupRefunded = ptOrderDetailsDto?.ptStatus === '拼团失败' && refundStatus === '退款成功';
  return isGroupRefunded ? '拼团失败，已退款' : undefined;
}

/** A paid order shows the status of its group until that is complete. */
export function displayStatus(order: Order): string {
  const { orderStatus, ptOrderDetailsDto } = order;
  const outcome = outcomeOf(order);
  if (outcome) return outcome;
  const ptStatus = ptOrderDetailsDto?.ptStatus;
  return orderStatus === '待发货' && ptStatus && ptStatus !== '拼团成功' ? ptStatus : orderStatus;
}

export const goBack = () => (pages().length > 1 ? back() : switchTab('/pages/my/my'));

export const copytext = (value: string) => copyText(value, '复制成功', { icon: 'success' });

/** Opens the merchant's customer-service chat. */
export const gokefu = () =>
  openCustomerService(tellChatFailure, () => toast('暂时无法联系商家，请稍后重试', { icon: 'error' }));
