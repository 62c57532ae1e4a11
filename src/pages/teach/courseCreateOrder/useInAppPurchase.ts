// Pays the course checkout's order by in-app purchase, and settles the purchases that earlier visits have left open.
import { computed, ref, shallowRef, type Ref } from 'vue';
import { failureText } from '@/api/refusal';
import { currentOwner } from '@/api/user';
import { checkLogin } from '@/components/actions/checkLogin';
import { useAction } from '@/components/actions/useAction';
import { iapProductIdOf } from '@/features/orders/courseItem';
import { isPaid, type CheckoutRequest, type Order } from '@/features/orders/order';
import { tuisong } from '@/features/orders/paymentApi';
import { forgetOrder, hasAppStore, saveOrder, settle } from '@/features/orders/receipts';
import type { Checkout } from '@/features/orders/useCheckout';
import { modal, showLoading, toast } from '@/platform/dialogs';
import { NoResponse } from '@/platform/failure';
import {
  openTransactions,
  purchaseProduct,
  requestProduct,
  type InAppProduct,
  type Transaction,
} from '@/platform/payment';

/** Returns the app store's message, such as "用户取消了支付", but not the technical one of a request, "request:fail". */
function reasonOf(failure: unknown): string {
  const words = failure instanceof Error ? failure.message : '';
  return words === '' || /^\w+:fail/.test(words) ? '网络异常' : words;
}

export function useInAppPurchase(checkout: Checkout, request: Readonly<Ref<CheckoutRequest>>) {
  /** Undefined until Apple's store has confirmed that it sells the product. */
  const product = shallowRef<InAppProduct>();
  /** True while a purchase may have been paid and the store has not answered about it. */
  const isUnconfirmed = ref(false);
  const { isOnTop } = checkout.payment;

  /** Settles the open purchases, which is done in either mode. With `isOffered` it also looks up the product. */
  async function prepare(isOffered: boolean): Promise<void> {
    product.value = undefined;
    isUnconfirmed.value = false;
    if (await hasAppStore().catch(() => false))
      await Promise.all([
        settleOpen().then((isBought) => isBought || openIfPaid()),
        isOffered && checkProduct(),
      ]);
    else if (isOffered) void modal({ content: '暂不支持苹果 iap 支付', showCancel: false });
  }

  async function checkProduct(): Promise<void> {
    const {
      iapProductId,
      orderItemDaoList: [item],
    } = request.value;
    // The page's address can be edited. Apple would charge for another product, and the store would refuse its receipt.
    if (!item || iapProductId !== iapProductIdOf(item)) return;
    const hideLoading = showLoading('检测支付环境...');
    product.value = await requestProduct(iapProductId).catch(() => undefined);
    hideLoading();
  }

  /** Resolves with true when one of the account's open purchases has paid for this page's product. */
  async function settleOpen(): Promise<boolean> {
    const owner = currentOwner();
    let isBought = false;
    for (const transaction of owner ? await openTransactions(owner) : []) {
      if (await verify(owner, transaction)) isBought = true;
    }
    isUnconfirmed.value = false;
    return isBought;
  }

  /** Sends the receipt and tells the outcome. Resolves with true when it has paid for this page's product. */
  async function verify(owner: string, transaction: Transaction): Promise<boolean> {
    isUnconfirmed.value = true;
    const order = await settle(owner, transaction);
    isUnconfirmed.value = false;
    if (!order) {
      void toast('支付失败！', { icon: 'error' });
      return false;
    }
    void tuisong(order);
    if (transaction.productId !== request.value.iapProductId) {
      void toast(`上次购买的「${order.productAttr}」已开通`, { duration: 3000 });
      return false;
    }
    await checkout.followOrder();
    void toast('支付成功！', { icon: 'success' });
    await openOrder(order);
    return true;
  }

  async function openOrder(order: Order): Promise<void> {
    if (isOnTop()) await checkout.openOrder(order);
  }

  /** The start of the app or another phone may have settled the purchase in the meantime. */
  async function openIfPaid(): Promise<boolean> {
    await checkout.followOrder();
    const order = checkout.order.value;
    if (!order || !isPaid(order)) return false;
    await openOrder(order);
    return true;
  }

  /**
   * An in-app purchase is not signed. Only a new order makes the store service check that the buyer does not have the
   * course yet.
   */
  async function newOrder(): Promise<Order> {
    const wasHeld = checkout.isLocked.value;
    const order = await checkout.createOrders();
    if (!wasHeld || isPaid(order)) return order;
    await checkout.cancelOrder(order);
    return checkout.createOrders();
  }

  async function purchase(order: Order, productId: string): Promise<void> {
    await saveOrder(order, productId).catch((failure: unknown) =>
      // Without the saved order, the store service finds the order by its product.
      console.info('The order was not saved on the phone.', String(failure)),
    );
    let transaction: Transaction;
    try {
      transaction = await purchaseProduct(productId, order.userOpenid);
    } catch (failure) {
      return giveUp(order, productId, failure);
    }
    await verify(order.userOpenid, transaction);
  }

  /** A purchase that reports a failure may have been paid all the same, so the open ones are settled first. */
  async function giveUp(order: Order, productId: string, failure: unknown): Promise<void> {
    isUnconfirmed.value = failure instanceof NoResponse;
    const isBought = await settleOpen().catch((unsettled: unknown) => {
      if (isUnconfirmed.value) throw unsettled;
      return false;
    });
    if (isBought) return;
    forgetOrder(order, productId);
    if (await openIfPaid()) return;
    void modal({ content: `支付失败,原因为: ${reasonOf(failure)}`, showCancel: false });
    await checkout
      .cancelOrder(order)
      .catch((refusal: unknown) => console.info('The order was not cancelled.', String(refusal)));
  }

  const buying = useAction(
    async ({ productId, price }: InAppProduct) => {
      if (await settleOpen()) return;
      // Apple charges its own price, and the store would then refuse the receipt for an order at another one.
      if (price !== checkout.totals.value.allprice) throw new Error('商品价格已变化，请返回重新下单');
      const order = await newOrder();
      if (isPaid(order)) await openOrder(order);
      // A buyer who has left the page meanwhile no longer expects to be asked to pay.
      else if (isOnTop()) await purchase(order, productId);
    },
    {
      loading: '支付处理中...',
      // A missing response needs no message of its own, because the next tap repeats every step safely.
      readOnly: true,
      failed: (failure) =>
        failureText(
          failure,
          isUnconfirmed.value ? '网络异常，未能确认付款' : '暂时无法发起支付，请检查网络后重试',
        ),
    },
  );

  async function buy(): Promise<void> {
    if (!product.value) void toast('商品ID有误，暂时无法购买', { duration: 2000 });
    else if (checkLogin()) await buying.run(product.value);
  }

  return { prepare, buy, busy: buying.busy, isUnconfirmed: computed(() => isUnconfirmed.value) };
}
