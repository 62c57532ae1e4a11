// A delivery address.
import { number, shape, text, withRest } from '@/api/read';

/** The app reads one page of the address book, so the store keeps no more addresses than fit on it. */
export const MOST_ADDRESSES = 20;

export const readUserAddress = withRest(
  shape({
    id: number,
    userOpenid: text,
    name: text,
    phone: text,
    /** Province, city and district, joined by "/". */
    address: text,
    addressDetail: text,
    /** 1 for the default address, otherwise 0. */
    ifDefault: number,
  }),
);
export type UserAddress = ReturnType<typeof readUserAddress>;
