// The state and the actions of a checkout page; `CheckoutView` draws them.
//
//   const request = useCheckoutRequest();
//   const checkout = useCheckout(request, { coupons: 'fitting' });
//   defineExpose({ userAddress: checkout.setAddress });
import { computed, ref, shallowRef, type Ref } from 'vue';
import { onOwnerChange, useLoaded } from '@/api/loaded';
import { checkLogin } from '@/components/actions/checkLogin';
import { useKeptForm, type KeptForm } from '@/components/form/useKeptForm';
import { toast } from '@/platform/dialogs';
import { onLoad, onShow, onUnload, push } from '@/shell';
import { jsonArg } from '@/utils/json';
import { readUserAddress } from './address';
import { purchaseOf, useHeldOrder } from './heldOrder';
import { isClosed, isPaid, orderUrl, readCheckoutRequest, type CheckoutRequest, type Order } from './order';
import { groupFields, readChoices, type Choices } from './orderBody';
import { cancleOrder, fetchAddresses, fetchUnusedCoupons } from './ordersApi';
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
  const held = useHeldOrder(() => request.value, choose);
  /** What the buyer chooses for this purchase. It stays on the phone until an order has it. */
  const form = shallowRef<KeptForm<Choices>>();
  const choices = computed(() => held.choices.value ?? form.value?.fields ?? readChoices({}));
  const note = computed({ get: () => choices.value.note, set: (typed) => choose({ note: typed }) });
  const way = computed({
    get: () => choices.value.way,
    set: (chosen) => (held.isHeld.value ? held.payBy(chosen) : choose({ way: chosen })),
  });
  const isConfirmed = ref(false);

  const addresses = useLoaded(fetchAddresses, '收货地址加载失败，请重试');
  const offered = useLoaded(fetchOfferedCoupons, '优惠券加载失败，请重试');

  /** The picked address as the address book has it now, or else the book's first. A held order keeps its own. */
  const address = computed(() => {
    const picked = choices.value.address;
    const book = addresses.value.value;
    if (held.isHeld.value || !book) return picked;
    return book.find(({ id }) => id === picked?.id) ?? book[0];
  });

  /** The chosen coupon as the store offers it now. A held order keeps its own. */
  const coupon = computed(() => {
    const chosen = choices.value.coupon;
    const offers = offered.value.value;
    if (held.isHeld.value || !offers) return chosen;
    return offers.find((offer) => offer.id === chosen?.id && leavesSomething(offer));
  });

  const totals = computed(() => totalsOf(items.value, coupon.value));

  /** The names of the choices in whose place the page now shows something else. */
  const lost = computed(() => {
    const chosen = choices.value;
    return [
      ...(chosen.address && chosen.address.id !== address.value?.id ? ['收货地址'] : []),
      ...(chosen.coupon && !coupon.value ? ['优惠券'] : []),
    ];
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
    form.value = useKeptForm(['checkout', ...purchaseOf(request.value)], readChoices);
    start();
  });
  onOwnerChange(start);
  onShow(async () => {
    if (items.value.length === 0 || payment.busy.value) return;
    await Promise.all([addresses.load(), held.isHeld.value ? followOrder() : offered.load()]);
  });
  // The buyer has seen here that the order is paid, so her next visit is a new purchase.
  onUnload(() => hasPaid.value && forgetPurchase());

  function choose(changed: Partial<Choices>): void {
    Object.assign(form.value?.fields ?? {}, changed);
  }

  const leavesSomething = (chosen: UserCoupon) => totalsOf(items.value, chosen).allprice > 0;

  function forgetPurchase(): void {
    held.unsave();
    form.value?.discard();
  }

  function start(): void {
    held.restore();
    isConfirmed.value = false;
  }

  async function fetchOfferedCoupons(): Promise<UserCoupon[]> {
    if (coupons === 'none') return [];
    const applies = coupons === 'own' ? isForProduct : fits;
    return (await fetchUnusedCoupons()).filter(
      (one) => !hasExpired(one, new Date()) && applies(one, items.value),
    );
  }

  /** The order may have been paid, cancelled or refunded on its own page. If it can't be read now, the next tap reads it. */
  async function followOrder(): Promise<void> {
    const order = await held.refresh().catch(() => undefined);
    if (!order || !isClosed(order) || payment.busy.value) return;
    held.release();
    isConfirmed.value = false;
    await offered.load();
  }

  /** Creates the order, or reads the held one again. It rejects with words for the buyer. */
  async function createOrders(): Promise<Order> {
    if (!address.value) throw new Error('请填写收货地址');
    const complete = { ...choices.value, address: address.value, coupon: coupon.value };
    try {
      const order = await held.obtain(complete);
      if (isPaid(order) || (!isClosed(order) && order.payAmount === totals.value.allprice)) return order;
      // An order from an earlier visit may cost something other than what the page shows now.
      if (isClosed(order)) held.release();
      else await cancelOrder(order);
      throw new Error('原订单已关闭，请确认后重新支付');
    } catch (failure) {
      if (!held.isHeld.value) void offered.load();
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
    const isAccepted = leavesSomething(chosen);
    if (isAccepted) choose({ coupon: chosen });
    else void toast(nothingToPayText, { duration: 2500 });
    return isAccepted;
  }

  /** The page exposes this as `userAddress`, for the address book. */
  function setAddress(picked: object): void {
    if (held.isHeld.value) return;
    const address = readUserAddress(picked);
    choose({ address });
    // The copy of the book may lack an address that was just added.
    addresses.change((book) => [...book.filter(({ id }) => id !== address.id), address]);
  }

  return {
    items,
    totals,
    address,
    addresses,
    setAddress,
    offersCoupons: coupons !== 'none',
    offered,
    coupon,
    lost,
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
