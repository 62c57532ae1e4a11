// The calls about refund requests. The amount of a refund is always what the order has cost.
import { isPaid } from '@/features/orders/order';
import {
  LONGEST_DESCRIPTION,
  MOST_PROOF_PICS,
  PROOF_PIC_END,
  type AfterSalesOrder,
} from '@/features/orders/refund';
import { isEqual } from '@/api/laidOver';
import { addOnce } from '../attempts';
import { refuse, refuseRepeat, type Call } from '../call';
import { returnAddress, returnReasons } from './returns';
import { isOwnPicture } from '../system/uploads';
import { timeText } from '../time';
import { orders, type StoredOrder } from './orderRecords';
import { orderByNumber, sentOrder } from './orders';
import { storeCalls } from './orderSteps';
import { hasShipped, REFUND_STEP, refunds, type Refund } from './refundSteps';

function sentFields(call: Call) {
  const reason = call.text('reason');
  const description = call.text('description').trim();
  const proofPics = call.text('proofPics').split(PROOF_PIC_END).filter(Boolean);
  if (!returnReasons.includes(reason)) refuse('请重新选择售后原因', 400);
  if (!description) refuse('请填写问题描述', 400);
  if (description.length > LONGEST_DESCRIPTION) refuse(`问题描述不能超过${LONGEST_DESCRIPTION}字`, 400);
  if (proofPics.length > MOST_PROOF_PICS) refuse(`最多上传${MOST_PROOF_PICS}张图片`, 400);
  if (!proofPics.every((address) => isOwnPicture(call, address))) refuse('图片无效，请重新上传', 400);
  return { reason, description, proofPics };
}

/** An order whose request is open or was granted gets no second one. Other content is refused, because it would be lost. */
function ask(call: Call, order: StoredOrder, fields: ReturnType<typeof sentFields>): Refund {
  const { id: orderId, userOpenid } = order;
  const known = call.records(refunds).find({ orderId });
  if (known && order.refundStatus !== '已拒绝')
    return isEqual(known, { ...known, ...fields }) ? known : refuseRepeat(known.id);
  if (order.payType === '苹果支付') refuse('iOS 内购订单退款需通过 Apple 官方申请', 409);
  if (!isPaid(order)) refuse('该订单未支付或已关闭，不能申请退款', 409);
  const askedAt = call.now.getTime();
  call.records(orders).change(orderId, { refundStatus: '待处理' });
  return call.records(refunds).add({ ...fields, userOpenid, orderId, askedAt, dueAt: askedAt + REFUND_STEP });
}

export default storeCalls({
  // A retry makes no second request even when the first has been refused in the meantime.
  'POST /api/order/return/add': (call) => {
    const order = call.owned(orders, 'orderId');
    const fields = sentFields(call);
    return addOnce(call, refunds, fields, () => ask(call, order, fields)).id;
  },

  'GET /api/order/detail/wxGetAfterOrder': (call): AfterSalesOrder => {
    const order = call.owned(orders, 'orderId');
    const refund = call.records(refunds).find({ orderId: order.id });
    const goesBack = hasShipped(order) && ['退货中', '退款成功'].includes(order.refundStatus);
    return {
      ...sentOrder(call, order),
      returnApply: refund && {
        reason: refund.reason,
        refusal: refund.refusal ?? '',
        description: refund.description,
        returnAmount: order.payAmount,
        createTime: timeText(new Date(refund.askedAt)),
      },
      companyArea: goesBack ? returnAddress : undefined,
    };
  },

  // No official account is connected that the notice could go to.
  'POST /api/weChat/subscribe/wxRefundNoticeAll': (call) => orderByNumber(call).refundStatus !== '未申请',
});
