// A chapter of a printed book: its sheet is filled in, handed in, and found again among the records.
import { expect, it } from 'vitest';
import { pageUrl } from '../src/utils/pageUrl';
import { expectAccessible, visit } from './journey';

const queinfo = { queType: '章节练习', subject: '财务会计', chapter: '存货与长期资产' };

it('hands in a sheet, shows what went wrong, and lists its record', async () => {
  const phone = await visit(pageUrl('/pages/practiceReexamine/answerSheet/answerSheet', { queinfo }), {
    signedIn: true,
  });
  const { page } = phone;
  const tap = (name: string | RegExp) => page.getByRole('button', { name }).tap();
  // Every question on the sheet gets an answer, but one answer is wrong, so that 错题解析 has a
  // mistake to open.
  for (const option of ['单选题第1题，选项B', '多选题第1题，选项A', '判断题第1题，对']) await tap(option);
  await expectAccessible(phone);
  await tap('交卷');
  await tap('确定');
  await tap('错题解析');
  await page.getByText('2/3').waitFor();

  const records = await visit('/pages/practiceReexamine/doQueRecord/doQueRecord', { signedIn: true });
  await records.page.getByRole('button', { name: '扫码答题' }).tap();
  const row = records.page.getByRole('button', { name: /存货与长期资产.*共3题/ });
  // Two right answers out of three are 2 / 3 = 0.6667, shown as 66.7%. The row is found by the
  // chapter from `queinfo` and by the count of three questions, so both must have reached the
  // record.
  expect(await row.textContent()).toContain('66.7%');
  await expectAccessible(records);
});
