// The calls to the store about orders, coupons and addresses.
import { readPage } from '@/api/pages';
import { isRecord, listOf, record, text } from '@/api/read';
import { storeUrl } from '@/api/roots';
import { service } from '@/api/service';
import { currentOwner } from '@/api/user';
import { MOST_ADDRESSES, readUserAddress } from './address';
import { readOrder, type Order } from './order';
import { readCoupon } from './totals';

export const store = service(storeUrl);

/** The options of a write that the store confirms with `true`. */
export const confirmedWrite = (owner: string) => ({ owner, accepts: (data: unknown) => data === true });

/** The store creates one order for a `sessionId`, however often it is sent. */
export async function addOrder(sessionId: string, body: object, owner: string): Promise<Order> {
  const path = `/api/order/detail/addOrder?sessionId=${encodeURIComponent(sessionId)}`;
  return readOrder(await store.post(path, body, { owner, accepts: isRecord }));
}

export const fetchOrder = async (id: number | string): Promise<Order> =>
  readOrder(
    await store.get(`/api/order/detail/getById/${encodeURIComponent(id)}`, {}, { accepts: isRecord }),
  );

export const cancleOrder = ({ orderSn, userOpenid, orderType }: Order) =>
  store.post(
    '/api/order/detail/wxUserCancelOrder',
    { orderSn, userOpenid, orderType },
    confirmedWrite(userOpenid),
  );

export const takeOverOrder = ({ id, userOpenid }: Order) =>
  store.post(
    '/api/order/detail/wxOrderTakeOver',
    { id, handleOpenid: userOpenid },
    confirmedWrite(userOpenid),
  );

export const fetchReturnReasons = async (): Promise<string[]> =>
  listOf((reason) => text(record(reason).returnName))(
    await store.get('/api/order/returnReason/allReturnReason'),
  );

export async function fetchUnusedCoupons() {
  const filter = { userOpenid: currentOwner(), ifUse: 'false' };
  return readPage(await store.post('/api/userCoupon/pageItems/1/50', filter), readCoupon).records;
}

/** Tells the store that the order's coupon, if it has one, is used or free again. A failure is only logged. */
export async function updateUserCouPon(
  { couponId, userOpenid }: Order,
  ifUse: 'true' | 'false',
): Promise<void> {
  if (!couponId) return;
  await store
    .put('/api/userCoupon/updateById', { id: couponId, ifUse }, { owner: userOpenid })
    .catch((failure: unknown) => console.info('The coupon flag was not sent.', String(failure)));
}

export async function fetchAddresses() {
  const data = await store.get(`/api/store/userAddress/page/1/${MOST_ADDRESSES}`, {
    userOpenid: currentOwner(),
  });
  return readPage(data, readUserAddress).records;
}
