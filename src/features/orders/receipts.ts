// Takes a paid in-app purchase to the store. A transaction is finished only after the store has answered for good, so
// one whose receipt has not arrived stays open and is sent again.
import { finite, isRecord, shape, text } from '@/api/read';
import { isFinalRefusal } from '@/api/refusal';
import { currentOwner } from '@/api/user';
import {
  finishTransaction,
  listPaymentChannels,
  openTransactions,
  type Transaction,
} from '@/platform/payment';
import { storage } from '@/platform/storage';
import { ownedKey } from '@/utils/ownedKey';
import { readOrder, type Order } from './order';
import { store } from './ordersApi';

const readSavedOrder = shape({ id: finite, orderSn: text });

const keyOf = (owner: string, productId: string) => ownedKey('in-app-purchase', owner, [productId]);

/** Saves which order a purchase of this product pays, because the transaction itself does not say. */
export const saveOrder = ({ id, orderSn, userOpenid }: Order, productId: string): Promise<void> =>
  storage.save(keyOf(userOpenid, productId), { id, orderSn });

/** A later purchase of the product, made on another phone, must not be taken for this order's. */
export const forgetOrder = ({ userOpenid }: Order, productId: string): void =>
  storage.remove(keyOf(userOpenid, productId));

/** Resolves with the paid order, or with undefined when the store refuses the receipt. It rejects while that is unknown. */
export async function settle(owner: string, transaction: Transaction): Promise<Order | undefined> {
  const { productId, receipt, transactionId } = transaction;
  const key = keyOf(owner, productId);
  const sent = { ...readSavedOrder(storage.get(key)), payType: 3, receipt, transactionId };
  const order = await store
    .post('/api/appleIap/verifyReceipt', sent, { owner, accepts: isRecord })
    .then(readOrder, (failure: unknown) => {
      if (isFinalRefusal(failure)) return undefined;
      throw failure;
    });
  await finishTransaction(transaction).then(
    () => storage.remove(key),
    // The next visit sends the receipt again, and the store gives the same answer.
    (failure: unknown) => console.info('The transaction was not finished.', String(failure)),
  );
  return order;
}

export const hasAppStore = async (): Promise<boolean> => (await listPaymentChannels()).includes('appleiap');

/** Sends the receipts that have not reached the store yet. What fails is left for the next occasion. */
export async function resendReceipts(): Promise<void> {
  const owner = currentOwner();
  try {
    if (!owner || !(await hasAppStore())) return;
    for (const transaction of await openTransactions(owner)) await settle(owner, transaction);
  } catch (failure) {
    console.info('A receipt has not reached the store yet.', String(failure));
  }
}
