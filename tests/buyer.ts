// An account that orders, pays and asks for refunds at the store without the app, for the tests of the service.
import { asking, askingAs, type Ask } from '@server/asking';
import type { Service } from '@server/service';
import { record } from '@/api/read';
import { readOrder, type Order } from '@/features/orders/order';
import { readAfterSalesOrder } from '@/features/orders/refund';

const receiver = { receiverName: '林知夏', receiverPhone: '13800000001', receiverDetailAddress: '梅园 3 栋' };

export interface Wish {
  item: object;
  /**
   * Sent as given, not worked out from the item.
   */
  payAmount: number;
  couponId?: number;
  pinTuanDao?: object;
  /**
   * Two wishes with the same id go out under one session. Without an id, each order gets a new
   * UUID.
   */
  sessionId?: string;
}

export const sendOrder = (ask: Ask, { item, payAmount, couponId, pinTuanDao, sessionId }: Wish) =>
  ask(`POST /store/api/order/detail/addOrder?sessionId=${sessionId ?? crypto.randomUUID()}`, {
    orderDetail: { ...receiver, orderItemDaoList: [item], payAmount, couponId },
    pinTuanDao,
  });

/**
 * Signing goes by the order's number, while `read` and `askRefund` go by its `id`.
 */
export const signOrder = (ask: Ask, { orderSn }: Order) =>
  ask('GET /store/weChatPay/transactions', { orderNo: orderSn });

/** What a payment app does with a signed order. The store hears nothing of it. */
export async function payAtProvider(service: Service, signed: unknown) {
  const sent = { channel: 'wxpay', order: record(signed).signMap };
  return record(await asking(service)('POST /outside/payment/pay', sent)).result;
}

/**
 * Binds the calls to one account. `buy` runs create, sign and pay in turn; a test that has to stop
 * in between calls the steps itself. `send` gives the raw answer, where `create` reads an order
 * out of it.
 */
export function buyer(service: Service, phone: string) {
  const ask = askingAs(service, phone);
  const send = (wish: Wish) => sendOrder(ask, wish);
  const create = async (wish: Wish) => readOrder((await send(wish)).data);
  const sign = (order: Order) => signOrder(ask, order);
  const paySigned = (signed: unknown) => payAtProvider(service, signed);

  // The returned order was read at its creation, so it doesn't show the payment.
  async function buy(wish: Wish): Promise<Order> {
    const order = await create(wish);
    await paySigned(await sign(order));
    return order;
  }

  const read = async ({ id }: Pick<Order, 'id'>) =>
    readAfterSalesOrder((await ask('GET /store/api/order/detail/wxGetAfterOrder', { orderId: id })).data);

  // `changes` is spread last, so it can replace the reason, the description and even `orderId`.
  const askRefund = ({ id }: Pick<Order, 'id'>, changes: object = {}) =>
    ask('POST /store/api/order/return/add', {
      orderId: id,
      reason: '不想要了',
      description: '请退款',
      ...changes,
    });

  return { ask, send, create, sign, paySigned, buy, read, askRefund };
}

export type Buyer = ReturnType<typeof buyer>;
