import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { expectAccessible, openPage, tap, visit } from './journey';

/**
 * Starts the app anew, lets it reach the store with its receipts again, and resolves with the store's answer. Until then,
 * a blank page is open, because the last run of the app would also send the receipts after a while.
 */
async function restart(page: Page): Promise<unknown> {
  await page.goto('about:blank');
  await page.unroute('**/verifyReceipt');
  const [answer] = await Promise.all([page.waitForResponse('**/verifyReceipt'), page.goBack()]);
  return answer.json();
}

it('buys a package in the app store across a reload, and asks for a refund of a group order with photos', async () => {
  const phone = await visit('/pages/teach/courseMultipleDetail/courseMultipleDetail?id=156', {
    signedIn: true,
  });
  const { page } = phone;
  const tap = (name: string | RegExp) => page.getByRole('button', { name }).last().tap();
  await page.evaluate(() => {
    localStorage.setItem('device', JSON.stringify({ profile: { platform: 'ios', pictures: 'sample' } }));
  });
  await page.reload();

  await tap(/立即报名/);
  await page.getByText('苹果内购').waitFor();
  await expectAccessible(phone);
  // The purchase is paid, but the store's answer about its receipt is no verdict.
  await page.route('**/verifyReceipt', (route) => route.fulfill({ json: { code: 500 } }));
  await tap('确认支付');
  await page.getByText('支付结果尚未确认').waitFor();
  await restart(page);
  await page.getByText('订单已完成，感谢你的支持').waitFor();
  await page.getByText('¥1048.00').first().waitFor();

  await tap('返回');
  await tap('我的订单');
  await page.getByText('拼团 模拟 6 套卷').first().tap();
  await page.getByRole('timer').waitFor();
  await expectAccessible(phone);
  await tap('申请售后');
  await tap('不想要了');
  await page.getByRole('textbox').fill('同学已经帮我买了');
  await tap('添加图片');
  await page.getByText('4/4').waitFor();
  await expectAccessible(phone);
  await tap('提交申请');
  await page.getByText('查看申请与处理进度').waitFor();
  await page.getByText('拼团 模拟 6 套卷').first().tap();
  await page.getByText('同学已经帮我买了').waitFor();
  expect(await page.getByRole('heading', { name: '待处理' }).count()).toBe(1);
  await expectAccessible(phone);
});

it('delivers at the next start what was paid through Apple', async () => {
  const { page, errors } = await visit('/pages/teach/courseDetails/courseDetails?id=202', {
    signedIn: '13800000005',
  });
  await page.evaluate(() => localStorage.setItem('device', JSON.stringify({ profile: { platform: 'ios' } })));
  await page.reload();
  await page.route('**/verifyReceipt', (route) => route.abort());
  await tap(page, '立即报名');
  await page.getByText('苹果内购').waitFor();
  await tap(page, '确认支付');
  await page.getByText('支付结果尚未确认').waitFor();
  await openPage(page, '/pages/index/index');
  await page.getByRole('heading', { name: '首页' }).waitFor();
  expect(await restart(page)).toMatchObject({ code: 200 });
  // The requests that were broken off.
  errors.length = 0;
});
