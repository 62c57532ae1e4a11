/*
 * Opens the staff's chart pages at a width of 360 px, waits for each canvas and checks
 * accessibility once it is there. A canvas has no text to query, so the last chart is tapped until
 * its tooltip appears in the document. The answer behind that chart is replaced with a task whose
 * name is markup, which must come out as plain characters.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { administrator } from './browser';
import { expectAccessible, openPage, tap, visit } from './journey';

/**
 * The name is both folder and page: userData opens /pages/systemBg/userData/userData.
 */
const openTool = (page: Page, name: string) => openPage(page, `/pages/systemBg/${name}/${name}`);

it('draws the charts of the staff on a narrow phone, and shows a task name in a tooltip as text', async () => {
  const phone = await visit('/pages/systemBg/examList/examList', {
    signedIn: administrator,
    screen: { width: 360, height: 740 },
  });
  const { page } = phone;
  await tap(page, /^管综全真模考/);
  await page.locator('#rates canvas').waitFor();
  await expectAccessible(phone);

  await openTool(page, 'userMonitor');
  await page
    .getByRole('img', { name: /^每日新增用户数量/ })
    .locator('canvas')
    .waitFor();
  await expectAccessible(phone);

  // As markup this would become an image and run its script; as text it is only an odd name.
  const taskName = '<img src=x onerror=alert(1)>';
  const data = [{ stuAllgoal: [{ taskName, finish: true, taskFinishTime: 30 }] }];
  // Set before the page opens, so that its requests find the made-up task.
  await page.route(/getTimePeriodData/, (route) => route.fulfill({ json: { code: 200, data } }));
  await openTool(page, 'userData');
  await tap(page, '林知夏', '陈一鸣', '选择日期范围', '确定', '确定');
  const pie = page.locator('#minutes');
  await pie.scrollIntoViewIfNeeded();
  await pie.locator('canvas').waitFor();
  await expectAccessible(phone);
  // The slice grows in an animation, so an early tap may miss it.
  await expect
    .poll(async () => {
      // Measured from the upper left corner of the chart, and tapped again in each round until the
      // tooltip holds the name.
      await pie.tap({ position: { x: 160, y: 110 } });
      return pie.textContent();
    })
    .toContain(taskName);
  // The name is in the text and no image element exists, so it was not parsed as HTML.
  expect(await pie.locator('img').count()).toBe(0);
});
