// A delivery address.
import { number, shape, text, withRest } from '@/api/read';

/** The app reads one page of the address book, so the store keeps no more addresses than fit on it. */
export const MOST_ADDRESSES = 20;

/** What the buyer fills in. The first field tells her addresses apart, which often have the same name. */
const typedFields = {
  addressDetail: text,
  name: text,
  phone: text,
  /** Province, city and district, joined by "/". */
  address: text,
};
export const readAddressFields = shape(typedFields);
export type AddressFields = ReturnType<typeof readAddressFields>;

export const readUserAddress = withRest(
  shape({
    ...typedFields,
    id: number,
    userOpenid: text,
    /** 1 for the default address, otherwise 0. */
    ifDefault: number,
  }),
);
export type UserAddress = ReturnType<typeof readUserAddress>;
