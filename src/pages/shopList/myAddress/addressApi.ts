// The calls that change the address book.
import { number } from '@/api/read';
import { isNewId } from '@/api/service';
import { currentOwner } from '@/api/user';
import type { UserAddress } from '@/features/orders/address';
import { confirmedWrite, store } from '@/features/orders/ordersApi';

const path = '/api/store/userAddress';

export type AddressFields = Pick<UserAddress, 'name' | 'phone' | 'address' | 'addressDetail'>;

export async function addAddress(fields: AddressFields): Promise<UserAddress> {
  const sent = { ...fields, userOpenid: currentOwner() };
  const id = await store.post(`${path}/add`, sent, { owner: sent.userOpenid, accepts: isNewId });
  return { ...sent, id: number(id), ifDefault: 0 };
}

export const updateAddress = ({ id, userOpenid }: UserAddress, fields: AddressFields) =>
  store.put(`${path}/updateById`, { ...fields, id, userOpenid }, confirmedWrite(userOpenid));

export const flipDefault = ({ id, ifDefault, userOpenid }: UserAddress) =>
  store.get(
    `${path}/updateDefaultAddress`,
    { id, ifDefault: ifDefault === 1 ? 0 : 1 },
    confirmedWrite(userOpenid),
  );

export const removeAddress = ({ id, userOpenid }: UserAddress) =>
  store.delete(`${path}/removeById/${id}`, {}, confirmedWrite(userOpenid));
