// What the store knows of the orders that are paid in Apple's store. It learns of a purchase before the phone has sent the
// receipt, which is what pays the order.
import { openTransactionsOf, type Transaction } from '../outside/appStore';
import type { Call } from '../call';
import { offerIn, productIdIn } from './offers';
import { spentTransactions, type StoredOrder } from './orderRecords';

export const isAtInAppPrice = (order: StoredOrder) => offerIn(order)?.marketPrice === order.payAmount;

/** A payment app cannot pay this order, because its price is the one in Apple's store. */
export const isForAppStore = (order: StoredOrder) =>
  isAtInAppPrice(order) && offerIn(order)?.price !== order.payAmount;

/** An order that has closed unpaid can still be paid, because the buyer's money has already been taken. */
export const canPay = ({ productId, price }: Transaction, order: StoredOrder): boolean =>
  order.paidAt === null && order.payAmount === price && productIdIn(order) === productId;

/** Whether the app store has taken the money for this order, and the receipt has not reached the store yet. */
export const awaitsReceipt = (call: Call, order: StoredOrder): boolean =>
  openTransactionsOf(call, order.userOpenid)
    .filter(({ transactionId }) => !call.records(spentTransactions).find({ transactionId }))
    .some((transaction) => canPay(transaction, order));
