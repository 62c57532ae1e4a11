/*
 * Checks that the message list tells a scroll from a swipe by the finger's direction. Raw touch
 * events go through a DevTools session, as Playwright's own touchscreen can only tap. A steep drag
 * must move the list and leave the delete button covered; a flat one must uncover it.
 */
import { expect, it } from 'vitest';
import { expectAccessible, visit } from './journey';
import { boxOf } from './steps/gestures';

it('scrolls the messages under a slanting finger, and deletes one by a swipe', async () => {
  const phone = await visit('/pages/messageList/messageList', { signedIn: true });
  const { page } = phone;
  const report = page.getByRole('listitem').filter({ hasText: '上周共学习' });
  const button = report.getByRole('button', { name: /^删除/ });
  const fingers = await page.context().newCDPSession(page);
  async function drag(left: number, up: number) {
    // Measured anew for each drag, because the first one scrolls the message away from its place.
    const { y } = await boxOf(report);
    const at = (share: number) => [{ x: 300 - left * share, y: y + 20 - up * share }];
    await fingers.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: at(0) });
    for (let step = 1; step <= 10; step++)
      await fingers.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: at(step / 10) });
    await page.waitForTimeout(150); // A finger that has come to rest throws nothing.
    await fingers.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  }
  // The covered button is still one pixel wide, which is taken off: 1 gives 0, and 121 gives 120.
  const uncovered = async () => Math.round((await button.boundingBox())?.width ?? 0) - 1;

  await report.scrollIntoViewIfNeeded();
  await expectAccessible(phone);
  await drag(90, 120);
  expect(await page.getByRole('main').evaluate((list) => list.scrollTop)).toBeGreaterThan(50);
  expect(await uncovered()).toBe(0);

  // The finger moves 90 pixels, yet the button must open to its full 120.
  await drag(90, 10);
  await expect.poll(uncovered).toBe(120);
  await expectAccessible(phone);
  await button.tap();
  await page.getByRole('button', { name: '确定' }).tap();
  await report.waitFor({ state: 'detached' });

  await page.getByRole('button', { name: '全部已读' }).tap();
  await expect.poll(() => page.getByText('未读', { exact: true }).count()).toBe(0);
});
