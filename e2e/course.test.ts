import { expect, it } from 'vitest';
import { expectAccessible, visit } from './journey';

it('lets a student try a course, enrol, watch, and go on where they stopped', async () => {
  const phone = await visit('/pages/teach/courseDetails/courseDetails?id=103', {
    signedIn: true,
    screen: { width: 360, height: 640 },
  });
  const { page } = phone;
  const tap = (name: string | RegExp) => page.getByRole('button', { name }).tap();
  const playsAfter = (second: number) =>
    page.waitForFunction((least) => (document.querySelector('video')?.currentTime ?? 0) > least, second);

  await tap('课程大纲');
  await expectAccessible(phone);
  await tap(/并且与或者/);
  await playsAfter(0);
  await tap('关闭视频');

  await tap('免费领取');
  await tap(/听课推荐/);
  await playsAfter(0);
  await tap('退出全屏');
  await page.getByRole('slider', { name: '播放进度' }).fill('119');
  await page.locator('[aria-current]', { hasText: '如果……那么' }).waitFor();
  await playsAfter(0);
  await page.getByRole('slider', { name: '播放进度' }).fill('60');
  await playsAfter(60);
  await expectAccessible(phone);
  await page.goBack();
  await page.getByText('继续学习: 如果……那么').waitFor();

  await page.reload();
  await page.getByRole('button', { name: /并且与或者.*已完成/ }).waitFor();
  await expectAccessible(phone);
  await tap(/听课推荐/);
  await playsAfter(0);
  expect(await page.evaluate(() => document.querySelector('video')?.currentTime)).toBeGreaterThanOrEqual(60);
});
