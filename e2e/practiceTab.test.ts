// The road that a student takes every day: from the tree into a practice, and back to the tree.
import { expect, it } from 'vitest';
import { expectAccessible, visit } from './journey';

it('leads from a chapter through its questions to the report, and back to a tree with the progress', async () => {
  const phone = await visit('/pages/practiceNew/practiceNew', { signedIn: true });
  const { page } = phone;
  // The sample student has not begun the last chapter.
  const chapter = page.getByRole('button', { name: /掌握程度/ }).last();
  expect(await chapter.innerText()).toMatch(/\b0\/\d+题/);
  await expectAccessible(phone);
  await chapter.tap();

  const counted = await page.getByText(/^单选题 1\/\d+$/).innerText();
  for (let place = 1; place <= Number(counted.split('/')[1]); place += 1) {
    const question = page.getByRole('region', { name: `第${place}题` });
    await question.getByRole('button', { name: /^A/ }).tap();
  }
  await page.getByRole('button', { name: '交卷并查看结果' }).tap();
  await page.getByRole('button', { name: '全部解析' }).tap();
  await page.getByText('解析', { exact: true }).first().waitFor();
  await page.goBack();
  await page.getByRole('heading', { name: '练习报告' }).waitFor();
  await page.goBack();
  await page.getByRole('button', { name: '确定' }).tap();

  await page.getByRole('heading', { name: '章节练习' }).waitFor();
  expect(await chapter.innerText()).toMatch(/\b[1-9]\d*\/\d+题/);
});
