// The first minute of a new student: the home tab opens, shows what there is, and leads on.
import { expect, it } from 'vitest';
import { expectAccessible, tap, visit } from './journey';
import { closeAdvertisement } from './newStudent';

it('shows the lists of every tab, and follows a banner', async () => {
  const phone = await visit();
  const { page } = phone;
  await closeAdvertisement(page);
  await page.getByRole('heading', { name: '精品课程' }).waitFor();
  await expectAccessible(phone);

  for (const tab of ['管英', '复试', '财会证书']) {
    await page.getByRole('navigation', { name: '课程分类' }).getByText(tab).tap();
    await page.getByRole('heading', { name: '直播好课' }).waitFor();
    expect(await page.getByText('人在学中').count()).toBeGreaterThan(1);
  }
  await expectAccessible(phone);

  // The menu opens over the row of tabs.
  await tap(page, /^考试类别/, 'MEM');
  await page.getByRole('button', { name: /^考试类别\s*MEM/ }).waitFor();

  // The banner that has the focus stays. Which one that is depends on how long the test has taken so far.
  await page.getByRole('button', { name: /第 \d 个，共 7 个$/ }).focus();
  const first = page.getByRole('button', { name: /第 1 个，共 7 个$/ });
  while (!(await first.isVisible())) await page.keyboard.press('ArrowRight');
  await first.tap();
  await page.waitForURL(/#\/pages\/teach\//);
  await page.goBack();
  await page.getByRole('heading', { name: '精品课程' }).waitFor();
});
