import { it } from 'vitest';
import { expectAccessible, visit } from './journey';

it('recites a missed question, and finds its second miss in the error book', async () => {
  const phone = await visit('/pages/userErrorQueList/userErrorQueList', { signedIn: true });
  const { page } = phone;
  await page.getByRole('button', { name: '知道了' }).tap();
  await page.getByRole('button', { name: '题目类型' }).tap();
  await page.getByRole('radio', { name: '外录题' }).tap();
  await page.getByText('错误：1次').waitFor();
  await expectAccessible(phone);

  await page.getByRole('button', { name: /背题模式/ }).tap();
  await page.getByRole('button', { name: /^A/ }).tap();
  await page.getByText('正确答案：').waitFor();
  await expectAccessible(phone);

  await page.getByRole('button', { name: '返回' }).tap();
  await page.getByText('错误：2次').waitFor();
});
