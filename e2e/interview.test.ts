// A chapter of the interview round: letters and words outlast the browser's process, and lead to report and analyses.
import { expect, it } from 'vitest';
import { pageUrl } from '../src/utils/pageUrl';
import { expectAccessible, visit } from './journey';
import { newProfile } from './steps/profile';

/**
 * Both visits open this same address, so the second can find what the first one left in the
 * chapter.
 */
const practice = pageUrl('/pages/practiceReexamine/answerQue/answerQue', {
  queinfo: {
    subject: '审计',
    chapter: '审计报告',
    section: '',
    pageSize: 5,
    queTypeId: 43,
    classify: '考研复试',
  },
});

it('goes on with a letter and a half-written answer after the browser was killed, and hands them in', async () => {
  const profile = await newProfile();
  // Signing in happens here alone. The second visit passes no `signedIn`, so it depends on the
  // login that the profile has kept, just as it does for the letter and the words.
  const before = await visit(practice, { profile, signedIn: true });
  await before.killAfter(async () => {
    await before.page.getByRole('button', { name: /^C/ }).tap();
    await before.page.getByRole('textbox').fill('保留意见');
    await expectAccessible(before);
  });

  const after = await visit(practice, { profile });
  const { page } = after;
  const tap = (name: string | RegExp) => page.getByRole('button', { name }).tap();
  await tap('继续练习');
  expect(await page.getByRole('textbox').inputValue()).toBe('保留意见');
  await tap('下一小题');
  await tap('交卷');
  await page.getByText('客观题正确率').waitFor();
  await expectAccessible(after);
  await tap(/^综合题第1.1题解析/);
  // The exact match passes over longer texts that merely contain these words.
  await page.getByText('保留意见', { exact: true }).last().waitFor();
  await expectAccessible(after);
});
