// Stands in for the store behind in-app purchases. It issues receipts, and remembers each transaction as open until the
// app finishes it, so a purchase outlasts a killed app. No money moves. A real store knows its customer. This one takes
// her from the login, because an open purchase keeps its buyer from paying for the product in another way.
import { randomBytes, randomUUID } from 'node:crypto';
import { iapProductIdOf } from '@/features/orders/courseItem';
import { calls, type Call } from '../call';
import { kind, type Stored } from '../records';
import { offerItems } from '../store/offers';

export interface Transaction extends Stored {
  transactionId: string;
  receipt: string;
  productId: string;
  price: number;
  /** The name that the app has given for its own account. */
  userName: string;
  isOpen: boolean;
}

const transactions = kind<Transaction>('appStoreTransaction', undefined, ['receipt', 'userName']);

/** The transaction for which this receipt was issued. A forged receipt has none. */
export const transactionOf = (call: Call, receipt: string): Transaction | undefined =>
  call.records(transactions).find({ receipt });

export const openTransactionsOf = (call: Call, userName: string): Transaction[] =>
  call.records(transactions).where({ userName, isOpen: true });

/** The name of a buyer is her account id, so her transactions are deleted with her account. */
export const forgetBuyer = (call: Call, userName: string): void =>
  call.records(transactions).removeNaming(['userName'], userName);

function productOf(call: Call) {
  const productId = call.text('productId');
  const price = offerItems().find((item) => iapProductIdOf(item) === productId)?.offer.marketPrice;
  return price ? { productId, price } : undefined;
}

const sentTransaction = ({ transactionId, receipt, productId }: Transaction) => ({
  transactionId,
  receipt,
  productId,
});

// Every answer is a list, which is empty when nothing was found or bought.
export default calls({
  'POST /appStore/products': (call) => [productOf(call) ?? []].flat(),

  'POST /appStore/purchase': (call) => {
    const product = productOf(call);
    if (!product) return [];
    const userName = call.owner('userName');
    // A course is a product that an app store charges for only once. Buying it again reopens the first transaction.
    const bought = call.records(transactions).find({ userName, productId: product.productId });
    if (bought) {
      call.records(transactions).change(bought.id, { isOpen: true });
      return [sentTransaction(bought)];
    }
    const transaction = call.records(transactions).add({
      ...product,
      transactionId: randomUUID(),
      receipt: randomBytes(48).toString('base64'),
      userName,
      isOpen: true,
    });
    return [sentTransaction(transaction)];
  },

  'POST /appStore/openTransactions': (call) =>
    openTransactionsOf(call, call.owner('userName')).map(sentTransaction),

  'POST /appStore/finish': (call) => {
    const transaction = transactionOf(call, call.text('receipt'));
    if (transaction) call.records(transactions).change(transaction.id, { isOpen: false });
    return [];
  },
});
