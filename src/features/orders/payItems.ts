// The payment apps that every paying page offers.
import type { PayWay } from './paymentApi';

export interface PayItem<Way extends string = PayWay> {
  value: Way;
  name: string;
  logo: string;
}

export const payItems: PayItem[] = [
  { value: 'wxpay', name: '微信支付', logo: '/static/images/wxzf_logo.png' },
  { value: 'alipay', name: '支付宝', logo: '/static/images/zfb_logo.png' },
];
