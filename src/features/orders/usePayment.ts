// The payment routine of every paying page: it gets the order, has it signed, hands it to the payment app, and lets the
// store confirm the payment. Draw `<PaymentQuestion :payment />` for the dialog that opens when the app stays silent.
import { computed, shallowRef } from 'vue';
import { failureText, mayHaveArrived } from '@/api/refusal';
import { tellFailure } from '@/components/actions/checkLogin';
import { useAction } from '@/components/actions/useAction';
import { modal, toast } from '@/platform/dialogs';
import { requestPayment } from '@/platform/payment';
import { onLoad, onUnload, pages, type PageEntry } from '@/shell';
import { isClosed, isPaid, type Order } from './order';
import { fetchTradeState, signOrder, tuisong, updatePaid, type PayWay } from './paymentApi';

/** `paid` and `unpaid` are called only while the page is on top, so they may navigate. */
interface PaymentOptions {
  /** Creates the order, or gives the present state of the one that the page holds. */
  order: () => Promise<Order>;
  /** The further fields of the paid update. */
  group: (order: Order) => object;
  /** Called once for an order, after the store has confirmed its payment. */
  paid: (order: Order) => unknown;
  /** The attempt has ended without a payment. `words` is empty when the buyer herself has said so. */
  unpaid: (order: Order, words: string, icon?: 'error') => unknown;
}

interface Attempt {
  order: Order;
  way: PayWay;
}

/** While "waiting" the payment app has the order; "asking" is the same, with the confirmation dialog open. */
type PaymentState =
  { phase: 'idle' | 'preparing' | 'confirming' } | { phase: 'waiting' | 'asking'; attempt: Attempt };

/** How long a payment app may stay silent before the dialog opens, in ms. */
const dialogDelays: Record<PayWay, number> = { wxpay: 2000, alipay: 2600 };

const notConfirmedText = '支付结果尚未确认，请稍后再点一次查询';

export function usePayment(options: PaymentOptions) {
  const state = shallowRef<PaymentState>({ phase: 'idle' });
  const confirmedIds = new Set<number>();
  const claimedId = shallowRef<number>();
  let page: PageEntry | undefined;
  let dialogTimer: ReturnType<typeof setTimeout> | undefined;

  onLoad(() => (page = pages().at(-1)));
  onUnload(() => enter({ phase: 'idle' }));

  const isOnTop = () => pages().at(-1) === page;
  const isRunning = (attempt: Attempt) => 'attempt' in state.value && state.value.attempt === attempt;
  const askedAttempt = () => (state.value.phase === 'asking' ? state.value.attempt : undefined);

  function enter(next: PaymentState): void {
    clearTimeout(dialogTimer);
    state.value = next;
  }

  /** Does nothing while an attempt runs. It resolves once the payment app has the order, not when that has answered. */
  async function pay(way: PayWay): Promise<void> {
    if (state.value.phase !== 'idle') return;
    enter({ phase: 'preparing' });
    try {
      const attempt = { order: await options.order(), way };
      if (isPaid(attempt.order)) return await confirm(attempt);
      if (isClosed(attempt.order)) return await giveUp(attempt, '订单已关闭');
      const signed = await signOrder(attempt.order, way);
      // A buyer who has left the page meanwhile no longer expects a payment app.
      if (isOnTop()) void handOver(attempt, signed);
      else enter({ phase: 'idle' });
    } catch (failure) {
      enter({ phase: 'idle' });
      const words = mayHaveArrived(failure)
        ? '网络异常，订单状态未确认，请再试一次'
        : failureText(failure, '暂时无法发起支付，请检查网络后重试');
      tellFailure(failure, words);
    }
  }

  async function handOver(attempt: Attempt, signed: object | string): Promise<void> {
    enter({ phase: 'waiting', attempt });
    dialogTimer = setTimeout(() => enter({ phase: 'asking', attempt }), dialogDelays[attempt.way]);
    const hasPaid = await requestPayment(attempt.way, signed).then(
      () => true,
      () => false,
    );
    if (isRunning(attempt)) await (hasPaid ? confirm(attempt) : giveUp(attempt, '支付失败', 'error'));
    // The dialog has already ended this attempt, but a late success is still a payment.
    else if (hasPaid) await reportPayment(attempt);
  }

  async function confirm(attempt: Attempt): Promise<void> {
    enter({ phase: 'confirming' });
    try {
      await reportPayment(attempt);
    } finally {
      enter({ phase: 'idle' });
    }
  }

  /** Sends the paid update. The payment app's own report never makes an order paid. */
  async function reportPayment({ order, way }: Attempt): Promise<void> {
    if (confirmedIds.has(order.id)) return;
    claimedId.value = order.id;
    try {
      if (!(await updatePaid(order, way, options.group(order))))
        return void toast(notConfirmedText, { duration: 3000 });
    } catch (failure) {
      return tellFailure(failure, notConfirmedText);
    }
    // A late answer of the payment app and the status check may both have come this far.
    if (confirmedIds.has(order.id)) return;
    confirmedIds.add(order.id);
    void toast('支付成功', { icon: 'success' });
    void tuisong(order);
    if (isOnTop()) await options.paid(order);
  }

  async function giveUp({ order }: Attempt, words: string, icon?: 'error'): Promise<void> {
    enter({ phase: 'confirming' });
    try {
      if (isOnTop()) await options.unpaid(order, words, icon);
    } finally {
      enter({ phase: 'idle' });
    }
  }

  /** Behind "已完成支付": asks the provider once. The dialog stays open when no answer comes. */
  const { run: check } = useAction(
    async () => {
      const attempt = askedAttempt();
      if (!attempt) return;
      const trade = await fetchTradeState(attempt.order, attempt.way);
      if (isRunning(attempt))
        await (trade.isPaid ? confirm(attempt) : giveUp(attempt, trade.words || '支付失败'));
    },
    { loading: 'Loading...', failed: '支付结果查询失败，请再试一次', readOnly: true },
  );

  /** Behind "未完成支付". */
  async function deny(): Promise<void> {
    const attempt = askedAttempt();
    if (!attempt) return;
    const isSure = await modal({ title: '温馨提示', content: '您确定未支付吗？' });
    if (isSure && isRunning(attempt)) await giveUp(attempt, '');
  }

  return {
    state: computed(() => state.value),
    /** True from the tap to the attempt's outcome. */
    busy: computed(() => state.value.phase !== 'idle'),
    /** The id of the order that a payment app has last called paid, whether or not the store has confirmed it. */
    claimedId: computed(() => claimedId.value),
    /** Whether the paying page is still the page on top. */
    isOnTop,
    pay,
    check,
    deny,
  };
}

export type Payment = ReturnType<typeof usePayment>;
