// An account's delivery addresses. At most one is the default; it is listed first, then the others from the oldest on.
import { MOST_ADDRESSES, readAddressFields, type UserAddress } from '@/features/orders/address';
import { addOnce } from '../attempts';
import { refuse, versioned, type Call } from '../call';
import { kind } from '../records';
import { sampleAddresses } from '../samples/store/orders';
import { storeCalls } from './orderSteps';

export const addresses = kind<UserAddress>('address', () => sampleAddresses);

/**
 * Refuses as soon as one field is empty, so neither adding nor changing can store an incomplete
 * address.
 */
function sentFields(call: Call) {
  const fields = readAddressFields(call.sent);
  return Object.values(fields).includes('') ? refuse('请将信息填写完整', 400) : fields;
}

/**
 * The version is built from the fields that readAddressFields picks out, not from the whole
 * record.
 */
const shown = (address: UserAddress) => ({ ...address, ...versioned(readAddressFields(address)) });

export default storeCalls({
  'GET /api/store/userAddress/page/:page/:size': (call) => {
    const own = call.records(addresses).where({ userOpenid: call.owner() });
    return call.page(own.toSorted((a, b) => b.ifDefault - a.ifDefault || a.id - b.id).map(shown));
  },

  // An address that the account already has is not added again.
  'POST /api/store/userAddress/add': (call) => {
    const fields = sentFields(call);
    const address = { ...fields, userOpenid: call.owner() };
    const book = call.records(addresses);
    // Comes before the limit, so an account with a full book still gets the id of an address it
    // already has.
    const known = book.find(address);
    if (known) return known.id;
    return addOnce(call, addresses, fields, () => {
      // Checked inside the callback, right before the address would be added.
      if (book.where({ userOpenid: address.userOpenid }).length >= MOST_ADDRESSES)
        refuse(`最多保存${MOST_ADDRESSES}个地址，请先删除不用的`, 409);
      return book.add({ ...address, ifDefault: 0 });
    }).id;
  },

  'PUT /api/store/userAddress/updateById': (call) => {
    const before = call.owned(addresses);
    // Must run before the change, while the stored address can still be compared with what the app
    // last saw.
    call.refuseOutdated(shown(before));
    return !!call.records(addresses).change(before.id, sentFields(call));
  },

  'GET /api/store/userAddress/updateDefaultAddress': (call) => {
    const { id, userOpenid } = call.owned(addresses);
    const ifDefault = Number(call.flag('ifDefault'));
    const book = call.records(addresses);
    const former = book.find({ userOpenid, ifDefault: 1 });
    // The former default gives way first, so two defaults never result. If it is the same address,
    // it is cleared and then set again. Sending 0 for the default leaves the account without one.
    if (former && ifDefault) book.change(former.id, { ifDefault: 0 });
    return !!book.change(id, { ifDefault });
  },

  'DELETE /api/store/userAddress/removeById/:id': (call) =>
    call.records(addresses).remove(call.owned(addresses).id),
});
