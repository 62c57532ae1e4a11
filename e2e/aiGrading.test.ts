/*
 * Follows one essay through the whole page: typed text and text from a picture are graded, the
 * result is joined with the typed text, saved, reopened from the records and copied. The same
 * string is compared at the end with the shown text and the clipboard, so a change at any step on
 * the way fails the test.
 */
import { expect, it } from 'vitest';
import { teacher } from './browser';
import { expectAccessible, untilStill, visit } from './journey';

it('grades a photographed essay, saves it, and shows and copies its texts unchanged', async () => {
  const phone = await visit('/pages/systemBg/VantorAICorrect/VantorAICorrect', { signedIn: teacher });
  const { page } = phone;
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  const panel = (name: string) => page.getByRole('region', { name });
  async function tap(name: string | RegExp): Promise<void> {
    await untilStill(page);
    await page.getByRole('button', { name }).last().tap();
  }

  // Tags, an entity, dollar signs, a blank line, leading spaces and a final line break would each
  // change if the text were parsed or trimmed.
  const typed = '<b>a</b> &amp; $5 和 $10\n\n  第二段\n';
  await page.getByLabel('文章内容').fill(typed);
  // The wait begins before the taps, because the event could otherwise pass unheard.
  const chooser = page.waitForEvent('filechooser');
  await tap('图片转文本');
  await tap(/相册/);
  await (await chooser).setFiles('public/static/images/nodata.png');
  await expect.poll(() => page.getByLabel('文章内容').inputValue()).toContain(`${typed}Dear Professor`);

  await tap(/^AI批改$/);
  await page.getByText(/全文共\d+字。/).waitFor();
  await tap('复制到下方');
  const own = typed + (await page.getByLabel('优化后的文章').inputValue());
  expect(own).toContain('第3段以“Dear Profe”开头');
  await page.getByLabel('优化后的文章').fill(own);
  await expectAccessible(phone);

  await tap('保存作业');
  await page.getByText('保存成功').waitFor();
  await tap('批改记录');
  await page.getByRole('listitem').first().getByText('<b>a</b>').tap();

  expect(await panel('我的批改').locator('.rich-text').innerText()).toBe(own);
  await tap('复制全文');
  await page.getByText('复制成功').waitFor();
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe(own);
  await expectAccessible(phone);
});
