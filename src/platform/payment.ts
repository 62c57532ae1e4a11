// The payment apps and in-app purchases. Their answers say only how the payment went on this phone. Whether an order is
// paid is known only to the store service.
import { settings } from '@/settings';
import { pause } from '@/utils/pause';
import { NoResponse, PlatformFailure } from './failure';
import { request } from './http';
import { device, recordCall } from './simulated/device';
import { storage } from './storage';

type PaymentChannel = 'wxpay' | 'alipay' | 'appleiap';

const LATE_ANSWER = 5000;
/** An in-app purchase without an answer fails after this many ms. A payment app may never answer. */
const PURCHASE_TIMEOUT = 15_000;

const never = () => new Promise<void>(() => {});

/**
 * Passes an order that the service has signed to a payment app. Rejects when the student cancels. The promise may never
 * settle, because a payment app need not answer.
 */
export async function requestPayment(channel: PaymentChannel, order: string | object): Promise<void> {
  // The order is left out of the device panel's log, because it contains its signature.
  recordCall('requestPayment', channel);
  const { payment } = device();
  if (payment === 'refused') throw new PlatformFailure('requestPayment:fail cancel');
  if (payment === 'silent') return never();
  await payAtProvider(channel, order).catch((failure: unknown) => {
    // If the provider does not reply, the payment app does not know the outcome and never answers.
    if (failure instanceof NoResponse) return never();
    throw failure;
  });
  if (payment === 'paidSilent') return never();
  if (payment === 'paidLate') await pause(LATE_ANSWER);
}

/** The simulated payment app pays at the local service's stand-in for the provider. */
async function payAtProvider(channel: PaymentChannel, order: string | object): Promise<void> {
  const url = `${settings.apiOrigin}/outside/payment/pay`;
  const { data } = await request({ url, method: 'POST', data: { channel, order } }).reply;
  const isPaid = typeof data === 'object' && data !== null && 'result' in data && data.result === 'paid';
  if (!isPaid) throw new PlatformFailure('requestPayment:fail refused by the provider');
}

/** A product of the store behind in-app purchases. */
export interface InAppProduct {
  productId: string;
  price: number;
}

/** A paid in-app purchase. It stays open until `finishTransaction` is called, even if the app restarts before that. */
export interface Transaction {
  productId: string;
  transactionId: string;
  receipt: string;
}

export function listPaymentChannels(): Promise<PaymentChannel[]> {
  recordCall('listPaymentChannels');
  const { platform, appStore } = device();
  if (platform !== 'ios' || appStore === 'noChannel') return Promise.resolve(['wxpay', 'alipay']);
  if (appStore === 'failing') return Promise.reject(new PlatformFailure('getChannels:fail'));
  return Promise.resolve(['wxpay', 'alipay', 'appleiap']);
}

/** Resolves with undefined when the store does not sell this product. */
export async function requestProduct(productId: string): Promise<InAppProduct | undefined> {
  recordCall('requestProduct', productId);
  if (device().appStore === 'noProduct') return undefined;
  return (await askAppStore<InAppProduct>('products', { productId }))[0];
}

/**
 * Buys a product for the account `userName`. A purchase that rejects may still have been paid, and is then among the
 * open transactions.
 */
export async function purchaseProduct(productId: string, userName: string): Promise<Transaction> {
  recordCall('purchaseProduct', productId);
  const { payment } = device();
  if (payment === 'refused') throw new PlatformFailure('用户取消了支付');
  const [transaction] =
    payment === 'silent' ? [] : await askAppStore<Transaction>('purchase', { productId, userName });
  if (payment === 'silent' || payment === 'paidSilent') {
    await pause(PURCHASE_TIMEOUT);
    throw new PlatformFailure('支付超时');
  }
  if (!transaction) throw new PlatformFailure('商品不存在');
  if (payment === 'paidLate') await pause(LATE_ANSWER);
  return transaction;
}

export function openTransactions(userName: string): Promise<Transaction[]> {
  recordCall('openTransactions');
  return askAppStore<Transaction>('openTransactions', { userName });
}

export async function finishTransaction({ productId, receipt }: Transaction): Promise<void> {
  recordCall('finishTransaction', productId);
  await askAppStore('finish', { receipt });
}

/** Sends a request to the local service's stand-in for the app store, which always answers with a list. */
async function askAppStore<Entry>(name: string, sent: object): Promise<Entry[]> {
  const url = `${settings.apiOrigin}/outside/appStore/${name}`;
  const header = { Authorization: `Bearer ${storage.get('token') ?? ''}` };
  const { data } = await request({ url, method: 'POST', header, data: sent }).reply;
  const isList = (answer: unknown): answer is Entry[] => Array.isArray(answer);
  if (!isList(data)) throw new PlatformFailure('无法连接到应用商店');
  return data;
}
