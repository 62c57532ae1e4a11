import { it } from 'vitest';
import { expectAccessible, visit } from './journey';

it('recites a missed question, finds its second miss in the error book, and swipes it away', async () => {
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
  const row = page.getByRole('button', { name: '错误：2次' });
  await row.tap({ trial: true });

  // So brisk that the browser would fling, and spend the next tap on stopping that.
  const { y = 0 } = (await page.getByText('错误：2次').boundingBox()) ?? {};
  const finger = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...places: number[]) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints: places.map((x) => ({ x, y })) });
  await touch('touchStart', 300);
  for (const x of [255, 210, 165, 120]) await touch('touchMove', x);
  await touch('touchEnd');
  await page.getByRole('button', { name: /^移除题目/ }).tap();
  await page.getByText('当前目录下暂无错题').waitFor();
});
