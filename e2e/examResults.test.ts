// From the list of sat papers to a report, the teacher's remark, the ranking, and a certificate paper's report.
import { it } from 'vitest';
import { expectAccessible, visit } from './journey';

it('shows how the exams went', async () => {
  const phone = await visit('/pages/examRecord/examRecord', { signedIn: true });
  const { page } = phone;
  async function look(name: RegExp, shown: string) {
    await page.getByRole('button', { name }).first().tap();
    await page.getByText(shown).first().waitFor();
    // A page that is still fading in is too pale to measure.
    await page.waitForFunction(() =>
      document.getAnimations().every(({ playState }) => playState !== 'running'),
    );
    await expectAccessible(phone);
  }

  await look(/管综全真模考/, '成绩分布图');
  await page
    .getByRole('img', { name: /会计国家A线/ })
    .locator('canvas')
    .waitFor();
  await look(/^第57题/, '三个分论点层次清楚');
  await page.goBack();
  await look(/^排行榜/, '04');
  await page.goBack();
  await page.getByText('成绩分布图').waitFor();
  await page.goBack();
  await look(/中级会计实务/, '作答数据统计');
});
