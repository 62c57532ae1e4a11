// The calls that change the address book.
import type { Attempt } from '@/api/attempt';
import { isNewId } from '@/api/service';
import { currentOwner } from '@/api/user';
import type { AddressFields, UserAddress } from '@/features/orders/address';
import { confirmedWrite, store } from '@/features/orders/ordersApi';

const path = '/api/store/userAddress';

/**
 * userOpenid follows the spread, so it overrides one in the fields, and the body and the owner
 * name the same account.
 */
export function addAddress(fields: AddressFields & Attempt): Promise<unknown> {
  const sent = { ...fields, userOpenid: currentOwner() };
  return store.post(`${path}/add`, sent, { owner: sent.userOpenid, accepts: isNewId });
}

/**
 * The owner comes from the address itself, not from whoever is signed in at the time.
 */
export const updateAddress = ({ id, userOpenid }: UserAddress, fields: AddressFields) =>
  store.put(`${path}/updateById`, { ...fields, id, userOpenid }, confirmedWrite(userOpenid));

/**
 * The new value is worked out from the address passed in, so repeating the call with the same
 * object does not flip it back.
 */
export const flipDefault = ({ id, ifDefault, userOpenid }: UserAddress) =>
  store.get(
    `${path}/updateDefaultAddress`,
    { id, ifDefault: ifDefault === 1 ? 0 : 1 },
    confirmedWrite(userOpenid),
  );

export const removeAddress = ({ id, userOpenid }: UserAddress) =>
  store.delete(`${path}/removeById/${id}`, {}, confirmedWrite(userOpenid));
