// The payment apps. An answer tells how it went here; whether an order is paid, only the store service knows.
import { settings } from '@/settings';
import { NoResponse, PlatformFailure } from './failure';
import { request } from './http';
import { device, recordCall } from './simulated/device';

export type PaymentChannel = 'wxpay' | 'alipay' | 'appleiap';

const LATE_ANSWER = 5000;

const never = () => new Promise<void>(() => {});

/** Hands an order, signed by the service, to a payment app. Rejects when the student cancels; may never settle. */
export async function requestPayment(channel: PaymentChannel, order: string | object): Promise<void> {
  // The order carries its signature, so it stays out of the device's log.
  recordCall('requestPayment', channel);
  const { payment } = device();
  if (payment === 'refused') throw new PlatformFailure('requestPayment:fail cancel');
  if (payment === 'silent') return never();
  await payAtProvider(channel, order).catch((failure: unknown) => {
    // Without the provider's reply, the payment app cannot say how it went either.
    if (failure instanceof NoResponse) return never();
    throw failure;
  });
  if (payment === 'paidSilent') return never();
  if (payment === 'paidLate') await new Promise((resolve) => setTimeout(resolve, LATE_ANSWER));
}

/** The simulated payment app pays at the local service's stand-in for the provider. */
async function payAtProvider(channel: PaymentChannel, order: string | object): Promise<void> {
  const url = `${settings.apiOrigin}/outside/payment/pay`;
  const { data } = await request({ url, method: 'POST', data: { channel, order } }).reply;
  const isPaid = typeof data === 'object' && data !== null && 'result' in data && data.result === 'paid';
  if (!isPaid) throw new PlatformFailure('requestPayment:fail refused by the provider');
}
