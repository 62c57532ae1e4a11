// The calls to the store with which an order is paid.
import { isRecord, number, record, text } from '@/api/read';
import { Refusal } from '@/api/refusal';
import { systemUrl } from '@/api/roots';
import { service, type ApiReply } from '@/api/service';
import { inChina, ToDateTime } from '@/utils/dateUtils';
import type { Order } from './order';
import { store } from './ordersApi';

export type PayWay = 'wxpay' | 'alipay';

export const readPayWay = (value: unknown): PayWay => (value === 'alipay' ? 'alipay' : 'wxpay');

/** Signing and the queries answer with a bare body. A body with a `code` is the envelope of a refusal. */
function bodyOf(reply: ApiReply, accepts: (body: unknown) => boolean = isRecord): unknown {
  if (reply.status !== 200 || reply.code !== 0 || !accepts(reply.body)) throw new Refusal(reply.msg, reply);
  return reply.body;
}

async function signForWeChat({ productAttr, orderSn, payAmount, userOpenid: owner }: Order) {
  const query = { type: 'app', proDesc: productAttr, orderNo: orderSn, price: payAmount, openId: '' };
  const reply = await store.reply('get', '/weChatPay/transactions', query, { owner });
  const signMap = record(record(bodyOf(reply, (body) => isRecord(record(body).signMap))).signMap);
  return {
    appid: text(signMap.appid),
    partnerid: text(signMap.partnerid),
    prepayid: text(signMap.prepayid),
    package: text(signMap.package),
    noncestr: text(signMap.nonceStr),
    timestamp: number(signMap.timeStamp),
    sign: text(signMap.sign),
  };
}

async function signForAlipay({ productAttr, orderSn, payAmount, userOpenid: owner }: Order) {
  const sent = { totalAmount: payAmount, outTradeNo: orderSn, subject: productAttr };
  const reply = await store.reply('post', '/aliPayApp/pay', sent, { owner });
  return text(bodyOf(reply, (body) => text(body) !== ''));
}

/** Gives the order in the signed form that the payment app takes. */
export const signOrder = (order: Order, way: PayWay): Promise<object | string> =>
  way === 'wxpay' ? signForWeChat(order) : signForAlipay(order);

/** What the provider knows about the order. Only WeChat Pay has `words` for it. */
export async function fetchTradeState({ orderSn, userOpenid: owner }: Order, way: PayWay) {
  if (way === 'wxpay') {
    const path = `/weChatPay/transactions/${encodeURIComponent(orderSn)}`;
    const trade = record(bodyOf(await store.reply('get', path, {}, { owner })));
    return { isPaid: trade.trade_state === 'SUCCESS', words: text(trade.trade_state_desc) };
  }
  const reply = await store.reply('get', '/aliPayApp/query', { outTradeNo: orderSn }, { owner });
  const trade = record(record(bodyOf(reply)).alipay_trade_query_response);
  return { isPaid: trade.code === '10000' && trade.trade_status === 'TRADE_SUCCESS', words: '' };
}

/** The paid update. It is true only when the store has confirmed the payment with the provider. */
export async function updatePaid(
  { id, userOpenid: owner }: Order,
  way: PayWay,
  group: object,
): Promise<boolean> {
  const sent = { id, payType: way === 'wxpay' ? 2 : 1, ...group };
  return (await store.post('/api/order/detail/paySuccessUpdateOrder', sent, { owner })) === true;
}

/** The official account from which the store sends its notices. */
export async function fetchNoticeAccount(): Promise<string> {
  const { context } = record(await service(systemUrl).get('/api/school/config/getById/2'));
  return text(record(context).publicOpenid);
}

/** Now, with no leading zero in month and day: 2024-3-5 09:07:02. */
function buyTime(): string {
  const { year, month, day } = inChina(new Date());
  return `${year}-${month}-${day} ${ToDateTime().slice(-8)}`;
}

/** Sends the paid notice. A failure is only logged. */
export async function tuisong(order: Order): Promise<void> {
  try {
    const notice = {
      publicOpenid: await fetchNoticeAccount(),
      orderId: order.id,
      productName: order.productAttr,
      nickName: order.receiverName,
      payMoney: order.payAmount,
      orderSn: order.orderSn,
      buyTime: buyTime(),
    };
    await store.post('/api/weChat/subscribe/wxPaySuccessNoticeAll', notice, { owner: order.userOpenid });
  } catch (failure) {
    console.info('The paid notice was not sent.', String(failure));
  }
}
