/*
 * Plays the student, the teacher and the reviewer on separate phones and passes essays between
 * them. One test follows an essay through all hands, one checks the pictures made from a long
 * text, and one lets the student resubmit while the teacher is writing. A page that was open
 * before another role acted is reloaded before it is expected to show the result.
 */
import { readFile } from 'node:fs/promises';
import { expect, it } from 'vitest';
import { administrator, teacher } from './browser';
import { expectAccessible, openPage, tap, untilStill, visit } from './journey';
import { attachPhoto, finishCorrection, passReview } from './steps/essays';

/**
 * Leading spaces, dollar signs, an ampersand, an angle bracket, an empty line and full-width
 * spaces are what escaping, replacing or trimming would alter. The student must get the text back
 * exactly like this at the end.
 */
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

  // The parentheses are needed, because a statement that starts with a brace would be read as a
  // block. From here on, page means the teacher's.
  ({ page } = desk);
  await page.reload();
  await tap(page, 'A book rose');
  await page.getByRole('textbox', { name: '修改后的文章' }).tap();
  await page.getByRole('toolbar', { name: '修改后的文章' }).getByLabel('删除线').tap();
  const keyboard = await page.context().newCDPSession(page);
  // Imitates an input method: the seven letters of the composition are still provisional, with the
  // caret behind them, and the next call replaces them with the final characters. If they were
  // left in the text, the struck-out part would not be exactly 修改 when the student reads it.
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

  // Keeps the rest of the address, such as the query, and replaces every occurrence, since the
  // page's name can stand in the path twice.
  await page.goto(page.url().replaceAll('jobDetail', 'downJobPic'));
  // Not awaited yet: the wait has to begin before the tap, or a quick download could be missed.
  const download = page.waitForEvent('download');
  await tap(page, '保存作业图片');
  const picture = await readFile(await (await download).path());
  // In latin1 each byte becomes one character, so this compares the two bytes with which a JPEG
  // starts.
  expect(picture.toString('latin1', 0, 2)).toBe('\xff\xd8');
  expect(picture.length).toBeGreaterThan(15_000);
});

it('saves a long essay as several pictures', async () => {
  const { page } = await visit('/pages/essayCorrect/editEssay/editEssay?id=7', { signedIn: true });
  await page.getByLabel('作文内容').fill('一行作文\n'.repeat(200));
  await tap(page, '提交', '确定');
  await page.getByText('提交成功').waitFor();
  await openPage(page, '/pages/essayCorrect/downJobPic/downJobPic?id=7');
  const names: string[] = [];
  page.on('download', (download) => names.push(download.suggestedFilename()));
  await tap(page, '保存作业图片');
  // The whole list is compared, so the order of the downloads counts too.
  await expect.poll(() => names).toEqual(['作业7-1.jpeg', '作业7-2.jpeg']);
});

// Each of the three pages is opened by its address, so there is no page below it to go back to after a success.
it('keeps the teacher’s texts when the student resubmits meanwhile, and closes each page after its success', async () => {
  const [student, desk, review] = await Promise.all([
    visit('/pages/essayCorrect/editEssay/editEssay?id=7', { signedIn: true }),
    visit('/pages/systemBg/myCorrect/onlineCorrect/onlineCorrect?id=7', { signedIn: teacher }),
    visit('/pages/systemBg/checkCorrect/correctMsg/correctMsg?id=7', { signedIn: administrator }),
  ]);
  const home = /#\/pages\/index\/index/;
  const { page } = desk;
  const editor = (name: string) => page.getByRole('textbox', { name });
  // Each field gets a text made from its own name, so 文章评价 receives 文章评价的批注, and a later check can
  // tell which field a text came from.
  async function write(name: string) {
    await editor(name).tap();
    await page.keyboard.insertText(`${name}的批注`);
  }
  await write('作业内容');

  await student.page.getByLabel('作文内容').fill('二稿');
  await tap(student.page, '提交', '确定');
  await student.page.getByText('提交成功').waitFor();
  await student.page.waitForURL(home);

  await tap(page, '保存作业');
  await page.getByText('学生已重新提交该作业，请核对新的内容').waitFor();
  // The editor now holds the new version without the teacher's note. The note has to turn up among
  // the unsaved corrections instead, even after a reload.
  await expect.poll(() => editor('作业内容').innerText()).toBe('二稿');
  await page.reload();
  const earlier = page.locator('section').filter({ hasText: '未保存的批改' });
  await earlier.getByText('作业内容的批注').waitFor();
  expect(await editor('作业内容').innerText()).toBe('二稿');
  await write('文章评价');
  await expectAccessible(desk);
  await finishCorrection(page, '26');
  await page.waitForURL(home);

  await review.page.reload();
  await review.page.getByText('文章评价的批注').waitFor();
  await untilStill(review.page);
  await passReview(review.page);
  await review.page.waitForURL(home);
});
