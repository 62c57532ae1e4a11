/*
 * Answers a missed question wrongly once more in recite mode, expects its count to rise from 1 to
 * 2, and removes it so that the list is empty.
 */
import { it } from 'vitest';
import { expectAccessible, visit } from './journey';
import { boxOf, drag } from './steps/gestures';

it('recites a missed question, finds its second miss in the error book, and swipes it away', async () => {
  const phone = await visit('/pages/userErrorQueList/userErrorQueList', { signedIn: true });
  const { page } = phone;
  await page.getByRole('button', { name: '知道了' }).tap();
  await page.getByRole('button', { name: '题目类型' }).tap();
  await page.getByRole('radio', { name: '外录题' }).tap();
  await page.getByText('错误：1次').waitFor();
  await expectAccessible(phone);

  await page.getByRole('button', { name: /背题模式/ }).tap();
  // A has to be a wrong answer, or the count would not reach 2.
  await page.getByRole('button', { name: /^A/ }).tap();
  await page.getByText('正确答案：').waitFor();
  await expectAccessible(phone);

  await page.getByRole('button', { name: '返回' }).tap();

  // The next tap must not be spent on stopping what the browser would let glide on.
  const { y } = await boxOf(page.getByText('错误：2次'));
  // The same y at both ends keeps the drag level, 180 px to the left.
  await drag(page, { x: 300, y }, { x: 120, y });
  await page.getByRole('button', { name: /^移除题目/ }).tap();
  await page.getByText('当前目录下暂无错题').waitFor();
});
