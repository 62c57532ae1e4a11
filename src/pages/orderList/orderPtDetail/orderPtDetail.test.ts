/*
 * Follows a group order from its creation to the end of its group, either by time or by the
 * payment that fills it. The order is created through the service on a buyer's behalf, and its
 * page is then pushed onto the running app. Both tests pay on that page and read the timer and the
 * status text.
 */
import { buyer } from '@tests/buyer';
import { openApp, student, type App } from '@tests/openApp';
import { expect, it, vi } from 'vitest';
import { orderUrl } from '@/features/orders/order';

const cards = {
  item: { productId: 3, productAttr: '高频 800 词卡', productPrice: 29.9, buyCount: 1 },
  payAmount: 29.9,
};

/** Opens the page of the student's new unpaid order, which starts a group of two or joins the one named. */
async function openNewOrder(app: App, sponsorOrderSn?: string): Promise<void> {
  const pinTuanDao = { isSponsor: sponsorOrderSn ? 0 : 1, sponsorOrderSn };
  await app.shell.push(orderUrl(await buyer(app.service, student).create({ ...cards, pinTuanDao })));
  await app.settle();
}

it('counts down from the start of the group, also after a pause, and then offers the result', async () => {
  const app = await openApp({ at: '/pages/my/my', signedIn: student });
  const { screen, tap, pass } = app;
  await openNewOrder(app);
  expect(screen.queryByRole('timer')).toBeNull();
  await pass(60_000);
  await tap(/立即付款/);
  // One of the 24 hours' minutes passed before the payment, so the count starts with the group and
  // not with the payment.
  expect(screen.getByRole('timer').textContent).toBe('23:59:00');

  // The clock moves on while no timer runs, as it does in the background.
  vi.setSystemTime(Date.now() + (23 * 60 + 58) * 60_000);
  // The jump takes 23:58:00 off 23:59:00, and the second that passes here leaves 00:00:59. A timer
  // that merely counted its own ticks would miss the jump.
  await pass(1000);
  expect(screen.getByRole('timer').textContent).toBe('00:00:59');
  await pass(59_000);
  expect(screen.getByText('正在等待其他成员加入拼团')).toBeTruthy();
  await tap('刷新');
  expect(screen.getByText('拼团失败，已退款')).toBeTruthy();
  await app.shell.push('/pages/orderList/orderList');
  await app.settle();
  expect(screen.getAllByRole('article')[0]?.textContent).toContain('拼团失败，已退款');
});

it('shows the group as complete after the payment that fills it', async () => {
  const app = await openApp({ at: '/pages/my/my', signedIn: student });
  // Another account starts the group and pays, so the student's payment is the second of two.
  const { orderSn } = await buyer(app.service, '13800000005').buy({ ...cards, pinTuanDao: { isSponsor: 1 } });
  await openNewOrder(app, orderSn);
  await app.tap(/立即付款/);
  expect(app.screen.getByText('付款成功，等待商家安排发货')).toBeTruthy();
  expect(app.screen.queryByRole('timer')).toBeNull();
});
