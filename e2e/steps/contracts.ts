// Steps in the contract viewer and on the signature pad.
import type { FrameLocator, Page } from 'playwright-core';
import { smsCode } from '../browser';
import { drag } from './gestures';

/** Passes the SMS check that comes before signing. `maskedNumber` is the phone number as the viewer shows it. */
export async function passSmsCheck(viewer: FrameLocator, maskedNumber: string): Promise<void> {
  await viewer.getByText('签署合同').tap();
  await viewer.getByText('发送验证码').tap();
  await viewer.getByText(`已向手机号${maskedNumber}`).waitFor();
  await viewer.getByPlaceholder('验证码').fill(smsCode);
  await viewer.getByText('确定').tap();
}

/** Writes along the upper edge of the pad's left half. The phone is upright, so the pad lies on its side. */
export async function writeSignature(page: Page, tool: 'finger' | 'mouse'): Promise<void> {
  await page.getByRole('img', { name: '签名框' }).waitFor();
  await drag(page, { x: 300, y: 60 }, { x: 300, y: 380 }, tool);
  await page.getByRole('button', { name: '完成签名' }).tap();
}
