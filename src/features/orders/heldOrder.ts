// The one order of a checkout page. It gets its id and is saved on the phone before it is sent, so that neither a lost
// reply nor a restart of the app leads to a second order.
import { computed, shallowRef } from 'vue';
import { finite, maybe, record, shape, text } from '@/api/read';
import { isFinalRefusal, mayHaveArrived } from '@/api/refusal';
import { currentOwner, readUser } from '@/api/user';
import { storage } from '@/platform/storage';
import { ownedKey } from '@/utils/ownedKey';
import { randomId } from '@/utils/randomId';
import type { CheckoutRequest, Order } from './order';
import { orderBody, readChoices, type Choices, type CompleteChoices } from './orderBody';
import { addOrder, fetchOrder, updateUserCouPon } from './ordersApi';
import type { PayWay } from './paymentApi';

const readSubmission = shape({
  owner: text,
  sessionId: text,
  body: record,
  choices: readChoices,
  /** Undefined until the store's reply has come. */
  orderId: finite,
});
type Submission = ReturnType<typeof readSubmission>;

/** Names what is bought and how, but not its price, which a page may still change after it has opened. */
export function purchaseOf({ orderItemDaoList, shopDetail }: CheckoutRequest): unknown[] {
  const items = orderItemDaoList.map((item) => [
    item.productId,
    item.courseId,
    item.productAttr,
    item.buyCount,
  ]);
  return [items, shopDetail.isPt, shopDetail.ptOrdersn];
}

const keyOf = (owner: string, request: CheckoutRequest) => ownedKey('checkout', owner, purchaseOf(request));

/** `released` receives the choices of an order that has closed or was not made, so that the buyer can go on from them. */
export function useHeldOrder(request: () => CheckoutRequest, released: (choices: Choices) => void) {
  const submission = shallowRef<Submission>();
  /** The order as the store has last shown it. */
  const order = shallowRef<Order>();

  async function save(next: Submission): Promise<void> {
    submission.value = next;
    // A phone without room can still pay; it only loses the protection against a restart.
    await storage
      .save(keyOf(next.owner, request()), next)
      .catch((failure: unknown) => console.info('The order was not saved on the phone.', failure));
  }

  /** Takes up the order that an earlier visit has left behind for the same purchase. */
  function restore(): void {
    order.value = undefined;
    submission.value = maybe(readSubmission)(storage.get(keyOf(currentOwner(), request())));
  }

  /** Changes the payment method, the only choice that is still open once the order was sent. */
  function payBy(way: PayWay): void {
    const sent = submission.value;
    if (sent) submission.value = { ...sent, choices: { ...sent.choices, way } };
  }

  /** From now on, a new visit to the checkout starts a new order. This page still holds its own. */
  function unsave(): void {
    if (submission.value) storage.remove(keyOf(submission.value.owner, request()));
  }

  function release(): void {
    unsave();
    if (submission.value) released(submission.value.choices);
    submission.value = order.value = undefined;
  }

  /** Reads the order again. It never creates one, so it gives nothing while the first reply is missing. */
  async function refresh(): Promise<Order | undefined> {
    const orderId = submission.value?.orderId;
    if (orderId === undefined) return undefined;
    const fresh = await fetchOrder(orderId);
    if (submission.value?.orderId !== orderId) return undefined;
    return (order.value = fresh);
  }

  /** Gives the held order, or creates it. A retry sends the first request unchanged, whatever `choices` says now. */
  async function obtain(choices: CompleteChoices): Promise<Order> {
    const isRetry = submission.value !== undefined;
    const sent = submission.value ?? newSubmission(choices);
    await save(sent);
    const obtained = await (
      sent.orderId === undefined ? addOrder(sent.sessionId, sent.body, sent.owner) : fetchOrder(sent.orderId)
    ).catch((failure: unknown) => {
      // Once a request may have arrived, only the store's own refusal proves that no order exists.
      if (isRetry ? isFinalRefusal(failure) : !mayHaveArrived(failure)) release();
      throw failure;
    });
    order.value = obtained;
    if (sent.orderId === undefined) {
      await save({ ...sent, orderId: obtained.id });
      void updateUserCouPon(obtained, 'true');
    }
    return obtained;
  }

  const newSubmission = (choices: CompleteChoices): Submission => ({
    owner: currentOwner(),
    sessionId: randomId(),
    body: orderBody(request(), choices, readUser()),
    choices,
    orderId: undefined,
  });

  return {
    order: computed(() => order.value),
    isHeld: computed(() => submission.value !== undefined),
    /** What the order was made with. */
    choices: computed(() => submission.value?.choices),
    restore,
    payBy,
    refresh,
    obtain,
    unsave,
    release,
  };
}
