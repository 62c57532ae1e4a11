// Places on the screen, and gestures from one place to another. Both wait until the page has come to rest.
import type { Locator, Page } from 'playwright-core';
import { untilStill } from '../journey';

export interface Place {
  x: number;
  y: number;
}

/** Where a part of the page lies once nothing moves any more. */
export async function boxOf(part: Locator): Promise<Place & { width: number; height: number }> {
  await part.waitFor();
  await untilStill(part.page());
  const box = await part.boundingBox();
  if (!box) throw new Error(`${String(part)} has disappeared.`);
  return box;
}

/** Drags in a straight line. A finger is so brisk that the browser lets what it scrolls glide on. */
export async function drag(
  page: Page,
  from: Place,
  to: Place,
  by: 'finger' | 'mouse' = 'finger',
): Promise<void> {
  await untilStill(page);
  const steps = 4;
  if (by === 'mouse') {
    await page.mouse.move(from.x, from.y);
    await page.mouse.down();
    await page.mouse.move(to.x, to.y, { steps });
    return page.mouse.up();
  }
  const finger = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: Place[]) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints });
  await touch('touchStart', from);
  for (let step = 1; step <= steps; step += 1) {
    const share = step / steps;
    await touch('touchMove', { x: from.x + (to.x - from.x) * share, y: from.y + (to.y - from.y) * share });
  }
  await touch('touchEnd');
}
