// The calls that pay an order: signing it for a payment app, asking the provider about it, and the paid update. Signing
// and the queries answer in the provider's form, without the usual envelope.
import { randomUUID } from 'node:crypto';
import { isClosed, isPaid, isUnpaid } from '@/features/orders/order';
import { refuse, type Call } from '../call';
import { openTrade, type Trade } from '../outside/paymentProvider';
import { claimPayment } from './doublePayment';
import { kindOfOrder } from './itemKinds';
import { orders } from './orderRecords';
import { orderByNumber } from './orders';
import { storeCalls } from './orderSteps';

/** The amount is the order's own, whatever the call has sent. */
function signedTrade(call: Call, numberName: string): Trade {
  const order = orderByNumber(call, numberName);
  if (!isUnpaid(order)) refuse(isClosed(order) ? '订单已关闭' : '订单已支付，请勿重复付款', 409);
  for (const item of order.orderItemDaoList) kindOfOrder(order).refuseOwned?.(call, item);
  claimPayment(call, order);
  return openTrade(call, { orderSn: order.orderSn, amount: order.payAmount, closesAt: order.dueAt ?? 0 });
}

export default storeCalls({
  'GET /weChatPay/transactions': (call) => {
    const { orderSn, sign } = signedTrade(call, 'orderNo');
    const signMap = {
      appid: 'local-app',
      partnerid: 'local-merchant',
      package: 'Sign=WXPay',
      prepayid: `wx${orderSn}`,
      nonceStr: randomUUID(),
      timeStamp: String(Math.floor(call.now.getTime() / 1000)),
      sign,
    };
    return Response.json({ signMap });
  },

  'POST /aliPayApp/pay': (call) => {
    const { orderSn, amount, sign } = signedTrade(call, 'outTradeNo');
    const fields = new URLSearchParams({ out_trade_no: orderSn, total_amount: amount.toFixed(2), sign });
    return new Response(fields.toString());
  },

  'GET /weChatPay/transactions/:orderSn': (call) => {
    const order = orderByNumber(call);
    if (isPaid(order)) return Response.json({ trade_state: 'SUCCESS', trade_state_desc: '支付成功' });
    if (isClosed(order)) return Response.json({ trade_state: 'CLOSED', trade_state_desc: '订单已关闭' });
    return Response.json({ trade_state: 'NOTPAY', trade_state_desc: '订单未支付' });
  },

  'GET /aliPayApp/query': (call) => {
    const order = orderByNumber(call, 'outTradeNo');
    const unpaid = isClosed(order) ? 'TRADE_CLOSED' : 'WAIT_BUYER_PAY';
    const answer = { code: '10000', trade_status: isPaid(order) ? 'TRADE_SUCCESS' : unpaid };
    return Response.json({ alipay_trade_query_response: answer });
  },

  // The due steps have just asked the provider and recorded any payment, so nothing that the app claims counts.
  'POST /api/order/detail/paySuccessUpdateOrder': (call) => isPaid(call.owned(orders)),

  // No official account is connected that the notice could go to.
  'POST /api/weChat/subscribe/wxPaySuccessNoticeAll': (call) => isPaid(orderByNumber(call)),
});
