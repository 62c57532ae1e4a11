// Steps in a checkout.
import type { Page } from 'playwright-core';
import { tap } from '../journey';

/** Pays in the open checkout as a student who has no delivery address yet. */
export async function payWithNewAddress(page: Page): Promise<void> {
  await tap(page, '请选择收货地址', '添加收货地址');
  await page.getByLabel('姓名').fill('林晓');
  await page.getByLabel('手机号码').fill('13912340000');
  await page.getByLabel('详细地址').fill('学院路 1 号');
  await tap(page, /^所属地区/, '确定', '保存', /^林晓/, '确认支付');
}
