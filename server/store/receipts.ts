// The check of an in-app purchase. A genuine receipt pays one order, which must be for its product and its price.
import { isUnpaid } from '@/features/orders/order';
import { refuse, type Call } from '../call';
import { transactionOf, type Transaction } from '../outside/appStore';
import { closeTrade } from '../outside/paymentProvider';
import { closeSignedRivals, refundSecondPayment } from './doublePayment';
import { canPay } from './inAppOrders';
import { orders, spentTransactions, type SpentTransaction } from './orderRecords';
import { sentOrder } from './orders';
import { closeUnpaid, recordPayment, storeCalls } from './orderSteps';

const badReceipt = () => refuse('支付凭证无效', 400);

/** Pays the order that the call names. Another phone of the buyer cannot name it, so the newest that fits is taken. */
function spend(call: Call, transaction: Transaction): SpentTransaction {
  const candidates = call.has('id')
    ? [call.owned(orders)]
    : call.records(orders).where({ userOpenid: call.account.userOpenid });
  const order = candidates.find((one) => canPay(transaction, one)) ?? badReceipt();
  closeTrade(call, order.orderSn);
  closeSignedRivals(call, order);
  recordPayment(call, order, '苹果支付', call.now.getTime());
  refundSecondPayment(call, order);
  return call.records(spentTransactions).add({ transactionId: transaction.transactionId, orderId: order.id });
}

/** Two phones that buy one product get the same transaction. The order of the later phone is then no longer needed. */
function closeSecondOrder(call: Call, transaction: Transaction): void {
  const order = call.owned(orders);
  if (!canPay(transaction, order)) badReceipt();
  if (isUnpaid(order)) closeUnpaid(call, order);
  call.records(orders).change(order.id, { openSheet: null });
}

export default storeCalls({
  'POST /api/appleIap/verifyReceipt': (call) => {
    const transactionId = call.text('transactionId');
    const transaction = transactionOf(call, call.text('receipt')) ?? badReceipt();
    if (transaction.transactionId !== transactionId || transaction.userName !== call.account.userOpenid)
      badReceipt();
    const { orderId } = call.records(spentTransactions).find({ transactionId }) ?? spend(call, transaction);
    if (call.has('id') && call.number('id') !== orderId) closeSecondOrder(call, transaction);
    return sentOrder(call, call.records(orders).get(orderId) ?? badReceipt());
  },
});
