// What only a real browser shows of the page stack: covered pages leave the document and come back as they were.
import { expect, it } from 'vitest';
import { visit } from './journey';

it('finds a page where it was left, scrolled down and aside', async () => {
  const { page } = await visit();
  await page.getByRole('button', { name: '关闭' }).tap();
  const tabs = page.getByRole('navigation', { name: '主导航' }).getByRole('button');
  const positions = () =>
    page.evaluate(() => {
      const scrolled = [...document.querySelectorAll('*')].filter(
        (part) => part.scrollTop || part.scrollLeft,
      );
      return scrolled.map((part) => [part.scrollLeft, part.scrollTop]);
    });
  await page.getByRole('heading', { name: '直播课程' }).evaluate((heading) => heading.scrollIntoView());
  await page.mouse.wheel(0, 40);
  const before = await positions();
  expect(before.length).toBeGreaterThan(0);

  await tabs.getByText('练习').tap();
  await tabs.getByText('首页').tap();
  await page.getByRole('heading', { name: '直播课程' }).waitFor();
  expect(await positions()).toEqual(before);
});
