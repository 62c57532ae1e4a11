// Scratch paper, drawn on with a finger: what the student sees is on a canvas, which only a browser has.
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { expectAccessible, visit } from './journey';
import { drag } from './steps/gestures';
import { practiceUrl } from './steps/practiceUrl';

const practice = practiceUrl(3);

/**
 * Reads one canvas pixel under a point given in window pixels, and calls it inked when its alpha
 * is above 0. The canvas may hold more pixels than it covers on screen: if it is twice as wide, a
 * point 150 px from its left edge is read at 300.
 */
const isInked = (page: Page, x: number, y: number) =>
  page.locator('#practice-autograph').evaluate(
    (sheet: HTMLCanvasElement, at) => {
      const { left, top, width } = sheet.getBoundingClientRect();
      const scale = sheet.width / width;
      const dot = sheet.getContext('2d')?.getImageData((at.x - left) * scale, (at.y - top) * scale, 1, 1);
      return (dot?.data[3] ?? 0) > 0;
    },
    { x, y },
  );

it('keeps what was drawn when the phone is turned', async () => {
  const phone = await visit(practice, { signedIn: true });
  const { page } = phone;
  await page.getByRole('button', { name: '草稿纸' }).tap();
  await page.locator('#practice-autograph').waitFor();
  // Two level strokes, so the point at y 275 between them must stay blank. That shows that the
  // check tells ink from paper.
  for (const y of [250, 300]) await drag(page, { x: 60, y }, { x: 240, y });
  expect(await isInked(page, 150, 300)).toBe(true);
  expect(await isInked(page, 150, 275)).toBe(false);
  await expectAccessible(phone);

  await page.setViewportSize({ width: 844, height: 390 });
  await expect.poll(() => isInked(page, 150, 300)).toBe(true);
  // Undo takes the later stroke, at 300, and leaves the one at 250.
  await page.getByRole('button', { name: '撤销' }).tap();
  expect(await isInked(page, 150, 300)).toBe(false);
  expect(await isInked(page, 150, 250)).toBe(true);
});
