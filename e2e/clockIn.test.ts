// A student's morning: she clocks in, times a task and checks it in with a photo, and saves her week as a spreadsheet.
import { readFile } from 'node:fs/promises';
import { expect, it } from 'vitest';
import { expectAccessible, visit } from './journey';

it('clocks in, works through a task, and downloads the week', async () => {
  const phone = await visit('/pages/userEarlyClock/userEarlyClock', {
    signedIn: true,
    now: '2026-03-09 06:30',
  });
  const { page } = phone;
  const button = (name: string) => page.getByRole('button', { name, exact: true });

  await button('打卡').dblclick();
  await page.getByText('240').waitFor();
  await expectAccessible(phone);
  await button('积分排行榜').tap();
  await page.getByRole('listitem').filter({ hasText: '林知夏' }).getByText('240').waitFor();
  await expectAccessible(phone);

  // Only the part after # changes, so the browser stays in the same document and the app is not
  // loaded anew.
  await page.goto(page.url().replace(/#.*/, '#/pages/guihua/guihua'));
  const longGoal = page.getByRole('button', { name: /学完强化课/ });
  const heightOfGoal = async () => (await longGoal.boundingBox())?.height;
  await expect.poll(heightOfGoal).toBe(26);
  await longGoal.tap();
  // One line is 26 px high. The goal starts cut down to one line, and the tap unfolds it to three,
  // 78 px.
  await expect.poll(heightOfGoal).toBe(3 * 26);
  await expectAccessible(phone);

  for (const name of ['计时：数学章节练习', '我已知晓', '开始专注']) await button(name).tap();
  // The new time builds on the page's own clock, which need not agree with the clock of the test
  // process. It goes 20 × 60,000 ms = 1,200,000 ms ahead, and these 20 minutes must come back
  // below as 完成时长.
  await page.clock.setSystemTime(new Date((await page.evaluate(() => Date.now())) + 20 * 60_000));
  await button('结束计时并关闭').tap();
  await page.getByRole('dialog', { name: '结束本次专注' }).getByRole('button', { name: '结束并记录' }).tap();
  for (const name of ['打卡：数学章节练习', '上传图片']) await button(name).tap();
  const chooser = page.waitForEvent('filechooser');
  await button('从相册选择').tap();
  await (await chooser).setFiles('public/static/images/nodata.png');
  await button('查看图片1').waitFor();
  await page.getByText('上传中…').waitFor({ state: 'hidden' });
  expect(await page.getByLabel('完成时长').inputValue()).toBe('20');
  for (const name of ['确认打卡', '打卡详情：数学章节练习', '我知道了', '下载规划', '确认下载'])
    await button(name).tap();

  await page.getByText('规划表已成功下载').waitFor();
  await button('规划文件').tap();
  const saved = page.waitForEvent('download');
  await page.getByText('2026/03/09到2026/03/15的规划任务.xlsx').tap();
  expect((await saved).suggestedFilename()).toBe('2026-03-09到2026-03-15的规划任务.xlsx');
  // An xlsx file is a ZIP archive, which begins with PK and keeps the names of its entries
  // uncompressed. Read as latin1, each byte becomes one character, so a pattern can search it, and
  // `[^]*` also crosses line breaks.
  expect(await readFile(await (await saved).path(), 'latin1')).toMatch(/^PK[^]*xl\/workbook\.xml/);
  await expectAccessible(phone);
});
