import { readFile } from 'node:fs/promises';
import { expect, it } from 'vitest';
import { administrator, teacher } from './browser';
import { expectAccessible, tap, visit } from './journey';
import { attachPhoto, finishCorrection, passReview } from './steps/essays';

const essay = '  A book rose from $5 to $10 & a<b\n\n　　第二段';

it('takes an essay from the student through the teacher and the reviewer back to the student', async () => {
  const [student, desk, queue] = await Promise.all([
    visit('/pages/essayCorrect/essayCorrect', { signedIn: true }),
    visit('/pages/systemBg/myCorrect/myCorrect', { signedIn: teacher, screen: { width: 360, height: 740 } }),
    visit('/pages/systemBg/checkCorrect/checkCorrect', { signedIn: administrator }),
  ]);

  let { page } = student;
  await page.getByText('中文3次，英文3次').waitFor();
  await tap(page, '选择类型', '199北京', '题目年份', '2026年真题', '题目类型', '论说文');
  await tap(page, '选择教师', /^周老师$/, /^同意$/);
  await attachPhoto(page);
  await page.getByLabel('作文内容').fill(essay);
  await expectAccessible(student);
  await tap(page, '上传作业');
  await page.getByText('中文2次，英文3次').waitFor();

  ({ page } = desk);
  await page.reload();
  await tap(page, 'A book rose');
  await page.getByRole('textbox', { name: '修改后的文章' }).tap();
  await page.getByRole('toolbar', { name: '修改后的文章' }).getByLabel('删除线').tap();
  const keyboard = await page.context().newCDPSession(page);
  await keyboard.send('Input.imeSetComposition', { text: 'xiu gai', selectionStart: 7, selectionEnd: 7 });
  await keyboard.send('Input.insertText', { text: '修改' });
  await expectAccessible(desk);
  await finishCorrection(page, '26.5');

  ({ page } = queue);
  await page.reload();
  await page.getByRole('button', { name: '批改人' }).first().tap();
  await page.getByText('A book rose').waitFor();
  await passReview(page);

  ({ page } = student);
  await tap(page, '查看作业', 'A book rose');
  await page.getByText('评分：26.5分').waitFor();
  expect(await page.getByRole('region', { name: '精批详情' }).locator('s').innerText()).toBe('修改');
  expect(await page.getByRole('region', { name: '精批原文' }).locator('.rich-text').innerText()).toBe(essay);
  await expectAccessible(student);

  await page.goto(page.url().replaceAll('jobDetail', 'downJobPic'));
  const download = page.waitForEvent('download');
  await tap(page, '保存作业图片');
  const picture = await readFile(await (await download).path());
  expect(picture.toString('latin1', 0, 2)).toBe('\xff\xd8');
  expect(picture.length).toBeGreaterThan(15_000);
});
