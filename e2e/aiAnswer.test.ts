// Asking the AI with a real picture and a real socket, which signs in by cookie: page tests bypass both.
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { expectAccessible, visit } from './journey';

async function tap(page: Page, ...names: string[]) {
  for (const name of names) await page.getByRole('button', { name, exact: true }).tap();
}

it('answers a photographed question for one use, also after a reload without the cookie', async () => {
  const phone = await visit('', { signedIn: '13800000005' });
  const { page } = phone;
  await page.evaluate(() => localStorage.setItem('device', '{"profile":{"camera":"questions"}}'));
  await page.goto(`${new URL(page.url()).origin}/?anew#/pages/AIQue/camera/camera`);
  await page.getByText('3次').waitFor();
  await expectAccessible(phone);

  // The first frame lies on the second question of the sheet.
  await tap(page, '拍照', '拼接', '确定');
  await page.getByText('图片拼接完成，拼接模式已关闭').waitFor();
  await tap(page, '确定');
  await page.getByText('这是本地示例解答').waitFor();

  await page.context().clearCookies();
  await page.reload();
  await tap(page, '有帮助');
  await page.getByText('韦达定理：不必解方程').waitFor();
  await page.getByText('2次').waitFor();
  await expectAccessible(phone);
  // The browser reports the socket that was refused before the cookie was back.
  expect(phone.errors.splice(0).filter((error) => !error.includes('WebSocket'))).toEqual([]);

  await tap(page, '历史');
  await page.getByRole('button', { name: /^韦达定理/ }).tap();
  await page.getByRole('button', { name: '有帮助', exact: true, pressed: true }).waitFor();
});
