// Stands in for the providers behind both payment apps. It keeps one trade for an order, whichever app pays it, so an
// order can be paid only once. No money moves.
import { randomBytes } from 'node:crypto';
import { text } from '@/api/read';
import { calls, type Call } from '../call';
import { kind, type Stored } from '../records';

export interface Trade extends Stored {
  orderSn: string;
  amount: number;
  /** The proof that the store has signed this trade. A payment app must present it. */
  sign: string;
  /** The provider takes no payment from this time on. */
  closesAt: number;
  payment?: { channel: 'wxpay' | 'alipay'; at: number };
  /** The store has not been told of the payment yet. */
  isNews?: boolean;
  /** When the payment went back to the buyer. */
  refundedAt?: number;
}

export const trades = kind<Trade>('trade', undefined, ['orderSn', 'isNews']);

export const tradeOf = (call: Call, orderSn: string): Trade | undefined =>
  call.records(trades).find({ orderSn });

/** Gives the order's trade, and opens it when there is none yet. */
export const openTrade = (call: Call, terms: Pick<Trade, 'orderSn' | 'amount' | 'closesAt'>): Trade =>
  tradeOf(call, terms.orderSn) ??
  call.records(trades).add({ ...terms, sign: randomBytes(16).toString('hex') });

export function closeTrade(call: Call, orderSn: string): void {
  const trade = tradeOf(call, orderSn);
  if (trade) call.records(trades).change(trade.id, { closesAt: 0 });
}

/** Tells the store of each payment once, with the oldest first. The buyer's app may never have heard of it. */
export function newPayments(call: Call) {
  const news = call.records(trades).where({ isNews: true }).reverse();
  for (const { id } of news) call.records(trades).change(id, { isNews: undefined });
  return news.flatMap(({ orderSn, payment }) => (payment ? { orderSn, ...payment } : []));
}

/** Returns the payment to the buyer. An order that was paid in the app store has no trade here. */
export function refundTrade(call: Call, orderSn: string): void {
  const trade = tradeOf(call, orderSn);
  if (trade) call.records(trades).change(trade.id, { refundedAt: call.now.getTime() });
}

/** WeChat Pay gets its order as a record, Alipay as a query string. */
function presented(call: Call, channel: string) {
  if (channel === 'wxpay') {
    const { prepayid, sign } = call.record('order');
    return { orderSn: text(prepayid).replace(/^wx/, ''), sign };
  }
  const fields = new URLSearchParams(call.text('order'));
  return { orderSn: fields.get('out_trade_no') ?? '', sign: fields.get('sign') };
}

export default calls({
  'POST /payment/pay': (call) => {
    const channel = call.text('channel') === 'wxpay' ? 'wxpay' : 'alipay';
    const { orderSn, sign } = presented(call, channel);
    const trade = tradeOf(call, orderSn);
    if (!trade || trade.sign !== sign) return { result: 'bad signature' };
    if (trade.payment) return { result: 'already paid' };
    if (call.now.getTime() >= trade.closesAt) return { result: 'order closed' };
    call.records(trades).change(trade.id, { payment: { channel, at: call.now.getTime() }, isNews: true });
    return { result: 'paid' };
  },
});
