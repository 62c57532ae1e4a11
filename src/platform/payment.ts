// The payment apps. An answer tells how it went here; whether an order is paid, only the store service knows.
import { PlatformFailure } from './failure';
import { device, recordCall } from './simulated/device';

export type PaymentChannel = 'wxpay' | 'alipay' | 'appleiap';

/** Hands an order, signed by the service, to a payment app. Rejects when the student cancels; may never settle. */
export async function requestPayment(channel: PaymentChannel, order: string | object): Promise<void> {
  recordCall('requestPayment', { channel, order });
  const { payment } = device();
  if (payment === 'refused') return Promise.reject(new PlatformFailure('requestPayment:fail cancel'));
  return payment === 'paid' ? Promise.resolve() : new Promise(() => {});
}
