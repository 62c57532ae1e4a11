/*
 * Signs a long contract in the viewer's frame and then reads the pixels of the signed PDF. The
 * signature is written twice, by finger and by mouse, each time on a page outside the frame that
 * hands the picture back to the viewer. The address of the signed file is taken from the app's own
 * request, and `hasInk` checks the last page drawn from it.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { expectAccessible, visit } from './journey';
import { passSmsCheck, writeSignature } from './steps/contracts';

/** Runs in the page. Tells whether a part of a canvas, given in fractions of its size, holds a dark pixel. */
function hasInk(canvas: HTMLCanvasElement, part: { x: number; y: number; width: number; height: number }) {
  const { width, height } = canvas;
  const image = canvas
    .getContext('2d')
    ?.getImageData(part.x * width, part.y * height, part.width * width, part.height * height);
  // The data holds four bytes per pixel: red, green, blue, alpha. Only every fourth byte is a red
  // one, and its alpha is three further on. Untouched pixels are 0 in all four, so without the
  // alpha check they would pass as black.
  return image?.data.some((red, at, all) => at % 4 === 0 && red < 200 && all[at + 3] === 255) ?? false;
}

it('signs a contract of 30 pages, and finds the signature in its place in the signed PDF', async () => {
  const phone = await visit('/pages/contract/myContract/myContract', { signedIn: true });
  const { page } = phone;
  const row = page.getByRole('button', { name: /全年督学计划/ });
  await row.waitFor();
  await expectAccessible(phone);
  await row.tap();

  const viewer = page.frameLocator('iframe');
  const scrollToEnd = (within: Page | typeof viewer) =>
    within.getByLabel('合同内容').evaluate((pages) => pages.scrollTo(0, pages.scrollHeight));
  await passSmsCheck(viewer, '138****0001');

  await viewer.getByText('点击签名').tap();
  await page.waitForURL(/signature/);
  // The reload comes while the signature page is open, so the way back to the contract must
  // survive a restart of the app.
  await page.reload();
  await writeSignature(page, 'finger');
  await viewer.getByAltText('我的签名').waitFor();
  await passSmsCheck(viewer, '138****0001');
  await scrollToEnd(viewer);
  await viewer.getByText('点击签名').tap();
  await writeSignature(page, 'mouse');
  await viewer.getByAltText('我的签名').waitFor();
  await viewer.getByText('1 / 30').waitFor();
  expect(await viewer.getByLabel('合同第1页').evaluate(({ clientWidth }) => clientWidth)).toBe(390 - 32);
  await viewer.getByText('完成').tap();

  await row.getByText('已签署').waitFor();
  const download = page.waitForRequest(/\.pdf$/);
  await row.tap();
  const signed = new URL((await download).url());
  await page.goto(`${signed.origin}/hybrid/html/pdf-viewer/?pdf=${encodeURIComponent(signed.href)}`);
  await scrollToEnd(page);
  const lastPage = page.getByLabel('合同第30页');
  const quarter = { width: 0.18, height: 0.045 };
  // The part spans x 0.25 to 0.43 and y 0.33 to 0.375 of the page. Polling gives the page time to
  // be drawn. Once there is ink, the equally large parts right below (from y 0.375) and to the
  // right (from x 0.43) can be checked at once, and must be empty.
  await expect.poll(() => lastPage.evaluate(hasInk, { x: 0.25, y: 0.33, ...quarter })).toBe(true);
  expect(await lastPage.evaluate(hasInk, { x: 0.25, y: 0.375, ...quarter })).toBe(false);
  expect(await lastPage.evaluate(hasInk, { x: 0.43, y: 0.33, ...quarter })).toBe(false);
});
