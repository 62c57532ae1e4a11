/*
 * Plays a sale from two sides: a student buys a membership with coupons on one phone, and an
 * administrator ends it on another. Both visits keep the default clock and so share one service,
 * through which the closing reaches the buyer.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { administrator } from './browser';
import { expectAccessible, visit } from './journey';

async function tap(page: Page, ...names: (string | RegExp)[]) {
  for (const name of names) await page.getByRole('button', { name }).last().tap();
}

it('buys a month from the camera, and loses it when an administrator closes it', async () => {
  const [buyer, staff] = await Promise.all([
    visit('/pages/AIQue/camera/camera', { signedIn: '13800000005' }),
    visit('/pages/systemBg/AIAnswerQueAuth/AIAnswerQueAuth', { signedIn: administrator }),
  ]);
  const { page } = buyer;
  await tap(page, '3次');
  await page.getByText('您还不是会员').waitFor();
  await page.getByRole('radio', { name: /月卡/ }).tap();
  await tap(page, '立即开通', /3张可用/, /会员 5 元券/, '确认支付');
  await page.getByText(/\d到期$/).waitFor();
  await expectAccessible(buyer);
  await tap(page, '返回', 'VIP');
  await page.getByText(/\d到期$/).waitFor();

  await tap(staff.page, '查询');
  // The search takes a moment, so the first row is read again until it is the buyer's.
  await expect.poll(() => staff.page.getByRole('listitem').first().textContent()).toContain('qrv100005');
  await expectAccessible(staff);
  await tap(staff.page, '编辑：qrv100005', '关闭会员', '确定');
  await staff.page.getByText('修改成功').waitFor();

  // The count of three is back in place of the expiry date.
  await tap(page, '返回');
  await page.getByText('3次').waitFor();
});
