// A delivery address.
import { number, shape, text } from '@/api/read';

export const readUserAddress = shape({
  id: number,
  userOpenid: text,
  name: text,
  phone: text,
  /** Province, city and district, joined by "/". */
  address: text,
  addressDetail: text,
  /** 1 for the default address, otherwise 0. */
  ifDefault: number,
});
export type UserAddress = ReturnType<typeof readUserAddress>;

export const formatAddress = ({ address, addressDetail }: UserAddress): string =>
  address.replaceAll('/', '') + addressDetail;
