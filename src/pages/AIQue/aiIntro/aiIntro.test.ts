// The offer page together with the checkout and the order page that it leads to.
import { accounts, signOut } from '@server/accounts';
import { essayConfigs } from '@server/exam/essays/essayConfig';
import { samplePlans } from '@server/samples/chat/memberships';
import { orders } from '@server/store/orderRecords';
import { listen } from '@tests/listen';
import { loseReply } from '@tests/loseReply';
import { openApp, student, type App, type AppOptions } from '@tests/openApp';
import { describe, expect, it } from 'vitest';
import { setDevice } from '@/platform/simulated/device';
import { pageUrl } from '@/utils/pageUrl';

/**
 * The default account has no membership yet. The options come last, so a test can replace the
 * account or the address.
 */
const openOffer = (options: AppOptions = {}) =>
  openApp({ at: '/pages/AIQue/aiIntro/aiIntro', signedIn: '13800000005', ...options });

/**
 * No plan is tapped, so this buys the one that is selected at the start, a week.
 */
async function payWeek({ tap }: App): Promise<void> {
  await tap('立即开通');
  await tap('确认支付');
}

/**
 * These are the orders in the service's store, so a second order is found even if no page shows
 * it.
 */
const ownOrders = ({ service }: App) => service.store.of(orders).where({ userOpenid: 'qrv100005' });
/**
 * The dots accept both ways of writing the date, with hyphens or with slashes. The test day is 9
 * March, and seven days lead to the 16th.
 */
const oneWeek = /^2026.03.16 08:05到期$/;

describe('the offer', () => {
  it("shows a member's end, and the later end after she has bought again", async () => {
    const app = await openOffer({ signedIn: student });
    app.screen.getByText('2026-03-27 08:05到期');
    await payWeek(app);
    // The seven days are added to the old end, 27 March, and not to the day of the purchase.
    app.screen.getByText('2026/04/03 08:05到期');
  });

  it('offers a retry, and no button, when the plans fail to load', async () => {
    // A flag and not a count of calls decides, so the plans keep failing until the test brings
    // them back.
    let isDown = true;
    const plans = listen('correctConfig', () => (isDown ? Response.json({ code: 500 }) : undefined));
    const { screen, tap } = await openOffer({ answer: plans.answer });
    screen.getByText('会员套餐加载失败，请重试');
    expect(screen.queryByText('立即开通')).toBeNull();
    isDown = false;
    await tap('重新加载');
    screen.getByText('立即开通');
  });

  it('hides the plans and the button while nothing is for sale', async () => {
    // The plans are in the record, so it is `isShow` alone that hides them.
    const content = [{ isShow: false, serviceList: samplePlans }];
    const { screen } = await openOffer({ records: (store) => store.of(essayConfigs).change(9, { content }) });
    screen.getByText('您还不是会员');
    expect(screen.queryByText(/月卡|立即开通/)).toBeNull();
  });
});

describe('the checkout', () => {
  it.each(['微信支付', '支付宝'])('sells a year with a coupon by %s', async (payType) => {
    const grant = listen('addAuth');
    const app = await openOffer({ answer: grant.answer });
    const { screen, tap } = app;
    await tap('年卡');
    await tap('立即开通');
    await tap('3张可用');
    await tap(/8.5 折券/);
    await tap(payType);
    await tap('确认支付');

    screen.getByText('开通成功');
    screen.getByText('2027/03/09 08:05到期');
    // The two amounts add up to a price of 99.90. At 85 percent that is 84.915, which is rounded
    // to 84.92, and the coupon takes the remaining 14.98.
    expect(ownOrders(app)).toMatchObject([
      { payAmount: 84.92, couponAmount: 14.98, payType, orderStatus: '已完成' },
    ]);
    // Exactly one grant goes out, and its 365 days lead from 9 March 2026 to 9 March 2027.
    expect(grant.bodies).toEqual([{ userOpenid: 'qrv100005', days: 365, handleOpenid: 'system' }]);
  });

  it('tells why a price from a changed address is refused', async () => {
    // The address names a price of 1 for the year. The service must compare it with its own price
    // and store no order.
    const item = { productId: -3, categoryId: 5, productAttr: '年卡', productPrice: 1, buyCount: 1 };
    const at = pageUrl('/pages/AIQue/createOrder/createOrder', { orderDetail: { orderItemDaoList: [item] } });
    const app = await openOffer({ at });
    await app.tap('确认支付');
    app.screen.getByText('商品价格已变化，请返回重新下单');
    expect(ownOrders(app)).toEqual([]);
  });

  it('offers a retry when the reply to the grant is lost, and the days count once', async () => {
    // The grant is carried out and just its reply is lost, so the retry sends it a second time.
    // Counted twice, the days would end on the 23rd.
    const app: App = await openOffer({ answer: loseReply('addAuth', () => app) });
    await payWeek(app);
    await app.screen.findByText(/未能确认会员是否开通/);
    await app.tap('重试');
    app.screen.getByText(oneWeek);
  });

  it('opens the paid order, and makes no second one, when the retry is declined', async () => {
    const app: App = await openOffer({ answer: loseReply('addAuth', () => app) });
    await payWeek(app);
    await app.screen.findByText(/未能确认会员是否开通/);
    await app.tap('稍后查看');
    // The payment has gone through, so the button now has to lead to the order that exists instead
    // of starting another checkout.
    await app.tap('查看订单');
    app.screen.getByText('订单已完成，感谢你的支持');
    expect(ownOrders(app)).toHaveLength(1);
  });

  it('has the days, and makes no second order, when the login ends between payment and grant', async () => {
    // The account is signed out at the moment the grant arrives, when the payment is already made.
    // Returning undefined lets the simulated service answer as usual.
    const grant = listen('addAuth', () => {
      const account = app.service.store.of(accounts).find({ userOpenid: 'qrv100005' });
      if (account) signOut(app.service.store, account);
      return undefined;
    });
    const app: App = await openOffer({ answer: grant.answer });
    await payWeek(app);
    await app.screen.findByText('去登录');
    await app.tap('取消');
    // The same student logs in again, so the paid order and its days must still be found.
    await app.switchAccount('13800000005');
    app.screen.getByText('查看订单');
    await app.userBack();
    app.screen.getByText(oneWeek);
    expect(ownOrders(app)).toHaveLength(1);
  });

  it('grants once when the payment app answers after "已完成支付"', async () => {
    const grant = listen('addAuth');
    // The payment app's own answer comes late. The student's tap and that answer both report the
    // payment, and together they may cause just one grant.
    const app = await openOffer({ device: { payment: 'paidLate' }, answer: grant.answer });
    await payWeek(app);
    await app.pass(2000);
    await app.tap('已完成支付');
    // This gives the late answer time to arrive. Without it, a second grant could go unnoticed.
    await app.pass(5000);
    app.screen.getByText(oneWeek);
    expect(grant.bodies).toHaveLength(1);
  });

  it('shows the membership on the offer after the order was paid on its own page', async () => {
    // The refused payment leaves an unpaid order, which is then paid from its own page.
    const app = await openOffer({ device: { payment: 'refused' } });
    await payWeek(app);
    setDevice({ payment: 'paid' });
    await app.tap(/立即付款/);
    app.screen.getByText('开通成功');
    // Two steps back, through the checkout, lead to the offer. It has been open since before the
    // payment and must show the new end.
    await app.userBack();
    app.screen.getByText('查看订单');
    await app.userBack();
    app.screen.getByText(oneWeek);
  });
});
