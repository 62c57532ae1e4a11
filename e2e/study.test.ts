/*
 * Drives the statistics page and the practice records as a signed-in student. Each journey opens
 * its own visit, waits for content that shows the page is ready, and then runs the accessibility
 * check on that state. Order matters, since a check made before the wait could look at a
 * half-filled page.
 */
import { expect, it } from 'vitest';
import { expectAccessible, visit } from './journey';

it('shows a student on a small phone where they stand, in figures and charts', async () => {
  const phone = await visit('/pages/practice/studyData/studyData', {
    signedIn: true,
    screen: { width: 360, height: 640 },
  });
  const { page } = phone;
  await page.locator('.chart canvas').first().waitFor();
  await expectAccessible(phone);

  for (const subject of ['数学', '逻辑']) {
    await page.getByRole('navigation', { name: '科目' }).getByRole('button', { name: subject }).tap();
    await page.getByText('目前最薄弱').waitFor();
    await expectAccessible(phone);
  }

  await page.getByRole('button', { name: /考研初试/ }).tap();
  await page.getByRole('button', { name: '税务师' }).tap();
  await page.getByText('优先巩固').waitFor();
  await expectAccessible(phone);
  // A scroll width equal to the 360-pixel screen means that no content sticks out sideways.
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(360);
});

it('leads from the records to the questions of a practice', async () => {
  const phone = await visit('/pages/practice/doQueRecord/doQueRecord', { signedIn: true });
  const { page } = phone;
  const record = page.getByRole('button', { name: /查看报告$/ }).first();
  await record.waitFor();
  await expectAccessible(phone);
  await record.tap();
  await page.getByRole('button', { name: '全部解析' }).tap();
  await page.getByText('正确答案：').first().waitFor();
  // Each step back must restore the page before it: analysis to report, then report to records.
  await page.goBack();
  await page.getByRole('heading', { name: '练习报告' }).waitFor();
  await page.goBack();
  await record.waitFor();
});
