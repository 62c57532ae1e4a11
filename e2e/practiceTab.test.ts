// The road that a student takes every day: from the tree into a practice, and back to the tree.
import type { Locator } from 'playwright-core';
import { expect, it } from 'vitest';
import { expectAccessible, untilStill, visit } from './journey';

it('leads from a chapter through its questions to the report, and back to a tree with the progress', async () => {
  const phone = await visit('/pages/practiceNew/practiceNew', { signedIn: true });
  const { page } = phone;
  // The sample student has not begun the last chapter.
  const chapter = page.getByRole('button', { name: /掌握程度/ }).last();
  expect(await chapter.innerText()).toMatch(/\b0\/\d+题/);
  await expectAccessible(phone);
  await chapter.tap();

  const counted = await page.getByText(/^单选题 1\/\d+$/).innerText();
  for (let place = 1; place <= Number(counted.split('/')[1]); place += 1) {
    const question = page.getByRole('region', { name: `第${place}题` });
    await question.getByRole('button', { name: /^A/ }).tap();
  }
  await page.getByRole('button', { name: '交卷并查看结果' }).tap();
  await page.getByRole('button', { name: '全部解析' }).tap();
  await page.getByText('解析', { exact: true }).first().waitFor();
  await page.goBack();
  await page.getByRole('heading', { name: '练习报告' }).waitFor();
  await page.goBack();
  await page.getByRole('button', { name: '确定' }).tap();

  await page.getByRole('heading', { name: '章节练习' }).waitFor();
  expect(await chapter.innerText()).toMatch(/\b[1-9]\d*\/\d+题/);
});

/** Runs in the page. The double-tap shield stays until `release` is called, however busy the computer is. */
function holdShield(): { release: () => void } {
  const held = new Set<Element>();
  const observer = new MutationObserver(() => {
    const shield = document.querySelector('.q-shield');
    if (shield) held.add(Object.assign(shield, { remove() {} }));
  });
  observer.observe(document.documentElement, { childList: true });
  return {
    release() {
      observer.disconnect();
      for (const shield of held) {
        Reflect.deleteProperty(shield, 'remove');
        shield.remove();
      }
    },
  };
}

it('takes two quick taps on a chapter for one: the second neither answers a question nor drops old answers', async () => {
  const { page } = await visit('/pages/practiceNew/practiceNew', { signedIn: true });
  const chapter = page.getByRole('button', { name: /^削弱与加强 掌握程度/ });
  const firstQuestion = page.getByText(/^单选题 1\/\d+$/);
  async function tapTwice({ x, y }: { x: number; y: number }, opened: Locator) {
    await untilStill(page);
    const shield = await page.evaluateHandle(holdShield);
    await page.touchscreen.tap(x, y);
    await opened.waitFor();
    // Without their entrance animations, the page and the sheet are in their final place at once.
    await page.evaluate(() => document.getAnimations().forEach((animation) => animation.cancel()));
    await page.touchscreen.tap(x, y);
    await shield.evaluate(({ release }) => release());
  }

  const { x = 0, y = 0 } = (await chapter.boundingBox()) ?? {};
  await tapTwice({ x: x + 40, y: y + 20 }, firstQuestion);
  expect(await page.getByRole('region').getByRole('button', { pressed: true }).count()).toBe(0);
  expect(await firstQuestion.count()).toBe(1);

  await page.getByRole('region').getByRole('button', { name: /^A/ }).tap();
  await page.goBack();
  await page.getByRole('button', { name: '确定' }).tap();
  await chapter.tap();
  const restart = page.getByRole('button', { name: '重新开始' });
  const place = await restart.boundingBox();
  await page.getByRole('button', { name: '继续练习' }).tap();
  await page.goBack();
  await page.getByRole('button', { name: '确定' }).tap();
  const row = await chapter.boundingBox();
  if (!place || !row) throw new Error('Nothing to tap.');
  await page.locator('main').evaluate((main, by) => main.scrollBy(0, by), row.y - place.y);
  await tapTwice({ x: place.x + 60, y: place.y + 20 }, restart);
  expect(await restart.count()).toBe(1);
});
