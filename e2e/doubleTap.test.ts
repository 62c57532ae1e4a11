import { setTimeout as pause } from 'node:timers/promises';
import type { Locator } from 'playwright-core';
import { expect, it } from 'vitest';
import { visit } from './journey';

/** Taps the same place twice. Unlike `tap`, the second one does not wait until its target can be reached. */
async function doubleTap(control: Locator): Promise<void> {
  await control.tap({ trial: true });
  const { x = 0, y = 0, width = 0, height = 0 } = (await control.boundingBox()) ?? {};
  const tap = () => control.page().touchscreen.tap(x + width / 2, y + height / 2);
  await tap();
  await pause(60);
  await tap();
}

it('keeps a sheet open after a double tap, and the page below a closing dialog untouched', async () => {
  const { page } = await visit('/pages/my/systemSet/systemSet', { signedIn: true });
  await doubleTap(page.getByRole('button', { name: /信息/ }));
  await page.getByRole('button', { name: '关闭信息修改' }).tap();

  await page.getByRole('button', { name: '退出登录' }).tap();
  await page.locator('#app').evaluate((app) => {
    app.addEventListener('click', () => app.setAttribute('data-tapped', ''), true);
  });
  await doubleTap(page.getByRole('button', { name: '取消' }));
  expect(await page.locator('[data-tapped]').count()).toBe(0);
});
