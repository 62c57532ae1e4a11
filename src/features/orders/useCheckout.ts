// The state and the actions of a checkout page; `CheckoutView` draws them.
//
//   const request = useCheckoutRequest();
//   const checkout = useCheckout(request, { coupons: 'fitting' });
//   defineExpose({ userAddress: checkout.setAddress });
import { computed, ref, shallowRef, type Ref } from 'vue';
import { onOwnerChange, useLoaded } from '@/api/loaded';
import { shape, text } from '@/api/read';
import { checkLogin } from '@/components/actions/checkLogin';
import { useKeptForm, type KeptForm } from '@/components/form/useKeptForm';
import { toast } from '@/platform/dialogs';
import { onLoad, onShow, onUnload, push } from '@/shell';
import { jsonArg } from '@/utils/json';
import { readUserAddress, type UserAddress } from './address';
import { purchaseOf, useHeldOrder } from './heldOrder';
import { isClosed, isPaid, orderUrl, readCheckoutRequest, type CheckoutRequest, type Order } from './order';
import { groupFields } from './orderBody';
import { cancleOrder, fetchAddresses, fetchUnusedCoupons } from './ordersApi';
import type { PayWay } from './paymentApi';
import { fits, hasExpired, isForProduct, nothingToPayText, totalsOf, type UserCoupon } from './totals';
import { usePayment } from './usePayment';

/** Reads the page's argument `orderDetail`. An unreadable one gives a request without items. */
export function useCheckoutRequest() {
  const request = shallowRef(readCheckoutRequest(undefined));
  onLoad((query) => (request.value = readCheckoutRequest(jsonArg(query.orderDetail))));
  return request;
}

interface CheckoutOptions {
  /** "fitting" offers the coupons for this product and those for any product, "own" only the former. */
  coupons: 'fitting' | 'own' | 'none';
  /** Runs after the store has confirmed the payment, in place of opening the order's page. */
  paid?: (order: Order) => unknown;
}

export function useCheckout(request: Readonly<Ref<CheckoutRequest>>, { coupons, paid }: CheckoutOptions) {
  const items = computed(() => request.value.orderItemDaoList);
  const held = useHeldOrder(() => request.value);
  const pickedAddress = shallowRef<UserAddress>();
  const coupon = shallowRef<UserCoupon>();
  /** What the buyer types for this purchase. It stays on the phone until an order has it. */
  const remark = shallowRef<KeptForm<{ note: string }>>();
  const note = computed({
    get: () => remark.value?.fields.note ?? '',
    set: (typed) => void Object.assign(remark.value?.fields ?? {}, { note: typed }),
  });
  const way = ref<PayWay>('wxpay');
  const isConfirmed = ref(false);
  const totals = computed(() => totalsOf(items.value, coupon.value));

  const addresses = useLoaded(fetchAddresses, '收货地址加载失败，请重试');
  const offered = useLoaded(fetchOfferedCoupons, '优惠券加载失败，请重试');

  /** The picked address as the address book has it now, or else the book's first. A held order keeps its own. */
  const address = computed(() => {
    const book = addresses.value.value;
    if (held.isHeld.value || !book) return pickedAddress.value;
    return book.find(({ id }) => id === pickedAddress.value?.id) ?? book[0];
  });

  const payment = usePayment({
    order: createOrders,
    group: (order) => groupFields(request.value, order),
    async paid(order) {
      isConfirmed.value = true;
      forgetPurchase();
      await (paid ?? openOrder)(order);
    },
    async unpaid(order, words, icon) {
      if (words) void toast(words, { icon });
      await openOrder(order);
    },
  });

  onLoad(() => {
    remark.value = useKeptForm(['checkout', ...purchaseOf(request.value)], shape({ note: text }));
    start();
  });
  onOwnerChange(start);
  onShow(async () => {
    if (items.value.length === 0 || payment.busy.value) return;
    await Promise.all([addresses.load(), held.isHeld.value ? followOrder() : loadCoupons()]);
  });
  // The buyer has seen here that the order is paid, so her next visit is a new purchase.
  onUnload(() => hasPaid.value && forgetPurchase());

  function forgetPurchase(): void {
    held.unsave();
    remark.value?.markSaved();
  }

  function start(): void {
    const choices = held.restore();
    pickedAddress.value = choices?.address;
    coupon.value = choices?.coupon;
    if (choices) note.value = choices.note;
    isConfirmed.value = false;
  }

  async function fetchOfferedCoupons(): Promise<UserCoupon[]> {
    if (coupons === 'none') return [];
    const applies = coupons === 'own' ? isForProduct : fits;
    return (await fetchUnusedCoupons()).filter(
      (one) => !hasExpired(one, new Date()) && applies(one, items.value),
    );
  }

  /** A chosen coupon that is no longer on offer is taken off. */
  async function loadCoupons(): Promise<void> {
    if (!(await offered.load()) || held.isHeld.value) return;
    coupon.value = offered.value.value?.find(({ id }) => id === coupon.value?.id);
  }

  /** The order may have been paid, cancelled or refunded on its own page. If it can't be read now, the next tap reads it. */
  async function followOrder(): Promise<void> {
    const order = await held.refresh().catch(() => undefined);
    if (!order || !isClosed(order) || payment.busy.value) return;
    held.release();
    isConfirmed.value = false;
    await loadCoupons();
  }

  /** Creates the order, or reads the held one again. It rejects with words for the buyer. */
  async function createOrders(): Promise<Order> {
    if (!address.value) throw new Error('请填写收货地址');
    pickedAddress.value = address.value;
    try {
      const order = await held.obtain({ address: address.value, coupon: coupon.value, note: note.value });
      if (isPaid(order) || (!isClosed(order) && order.payAmount === totals.value.allprice)) return order;
      // An order from an earlier visit may cost something other than what the page shows now.
      if (isClosed(order)) held.release();
      else await cancelOrder(order);
      throw new Error('原订单已关闭，请确认后重新支付');
    } catch (failure) {
      if (!held.isHeld.value) void loadCoupons();
      throw failure;
    }
  }

  /** Cancels the held order, which unlocks the page. */
  async function cancelOrder(order: Order): Promise<void> {
    await cancleOrder(order);
    held.release();
  }

  async function openOrder(order: Order): Promise<void> {
    forgetPurchase();
    await push(orderUrl(order));
  }

  const hasPaid = computed(() => isConfirmed.value || (!!held.order.value && isPaid(held.order.value)));

  /** Behind the page's main button: pays the order, or opens it once it is paid. */
  async function submit(): Promise<void> {
    if (payment.busy.value || !checkLogin()) return;
    if (held.order.value && hasPaid.value) await openOrder(held.order.value);
    else await payment.pay(way.value);
  }

  /** Applies a coupon in place of the one before, and tells whether it was accepted. */
  function confirmSelect(chosen: UserCoupon): boolean {
    const leavesSomething = totalsOf(items.value, chosen).allprice > 0;
    if (leavesSomething) coupon.value = chosen;
    else void toast(nothingToPayText, { duration: 2500 });
    return leavesSomething;
  }

  /** The page exposes this as `userAddress`, for the address book. */
  function setAddress(picked: object): void {
    if (held.isHeld.value) return;
    pickedAddress.value = readUserAddress(picked);
    // The copy of the book may lack an address that was just added; the page reads it again when it shows.
    addresses.drop();
  }

  return {
    items,
    totals,
    address,
    addresses,
    setAddress,
    offersCoupons: coupons !== 'none',
    offered,
    coupon: computed(() => coupon.value),
    confirmSelect,
    note,
    way,
    /** While an order is held, or its reply is missing, address, coupon and note can't be changed. */
    isLocked: held.isHeld,
    hasPaid,
    /** The held order as the store has last shown it. */
    order: held.order,
    payment,
    submit,
    createOrders,
    cancelOrder,
    openOrder,
    followOrder,
  };
}

export type Checkout = ReturnType<typeof useCheckout>;
