/*
 * Follows an order from the book's page through address, payment and receipt, on one phone in one
 * long test. Each step needs the state that the one before it left, so the order cannot change.
 * Reloads come where a choice or a payment is pending, and the checks after them show that it was
 * kept.
 */
import { expect, it } from 'vitest';
import { expectAccessible, visit } from './journey';

it('buys a book with a coupon through reloads in the address book and during the payment, and confirms a receipt', async () => {
  const phone = await visit('/pages/shopList/shopList', { signedIn: true });
  const { page } = phone;
  // Where several buttons share a name, the last in the document is tapped.
  const tap = (name: string | RegExp) => page.getByRole('button', { name }).last().tap();

  await tap(/管综数学考点精讲/);
  await tap('立即购买');
  await page.getByRole('radio', { name: '数学精讲 + 习题册' }).tap();
  await expectAccessible(phone);
  await tap('立即购买');
  await tap(/3张可用/);
  await tap(/数学教材立减券/);
  await page.getByRole('radio', { name: '支付宝' }).tap();
  await expectAccessible(phone);

  await tap(/^林知夏/);
  await page.waitForURL(/myAddress/);
  await page.reload();
  await tap(/^林建平/);
  await page.waitForURL(/createOrder/);
  await page.getByRole('button', { name: /^林建平/ }).waitFor();
  // Chosen before the reload in the address book, so it must have outlived it.
  expect(await page.getByRole('radio', { name: '支付宝' }).isChecked()).toBe(true);

  // The payment goes through, but the store's confirmation never reaches this run of the app.
  await page.route('**/paySuccessUpdateOrder', (route) =>
    route.fulfill({ json: { code: 200, data: false } }),
  );
  await tap('确认支付');
  await page.getByText('支付结果尚未确认').waitFor();
  await page.reload();
  await tap('查看订单');
  await page.getByText('付款成功，等待商家安排发货').waitFor();
  await page.getByText('¥87.00').waitFor();
  await expectAccessible(phone);

  await tap('返回');
  await tap('我的订单');
  await page.getByText('数学精讲 + 习题册').first().waitFor();
  await expectAccessible(phone);
  await tap('待发货');
  // The end of the list has to show first, or the count could miss a late duplicate.
  await page.getByText('已显示全部订单').waitFor();
  expect(await page.getByText('数学精讲 + 习题册').count()).toBe(1);
  await tap('待收货');
  await page.getByText('逻辑真题 活页版').tap();
  await tap('确认收货');
  await page.getByText('订单已完成，感谢你的支持').waitFor();
});
