// Steps in the lesson player.
import type { Page } from 'playwright-core';
import { tap } from '../journey';

export async function untilPlaysAfter(page: Page, second: number): Promise<void> {
  await page.waitForFunction((least) => (document.querySelector('video')?.currentTime ?? 0) > least, second);
}

/** Plays the classroom's recommended lesson to its end, and waits until the lesson named `next` plays. */
export async function finishRecommendedLesson(page: Page, next: string): Promise<void> {
  await tap(page, /听课推荐/);
  await untilPlaysAfter(page, 0);
  await tap(page, '退出全屏');
  await page.getByRole('slider', { name: '播放进度' }).fill('119');
  await page.locator('[aria-current]', { hasText: next }).waitFor();
  await untilPlaysAfter(page, 0);
}
