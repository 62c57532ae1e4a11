// From the list of past papers through a whole paper to its report, and back to the new score.
import { it } from 'vitest';
import { expectAccessible, visit } from './journey';

it('answers a past paper', async () => {
  const phone = await visit('/pages/examList/trueQueExamList/trueQueExamList', { signedIn: true });
  const { page } = phone;
  const tap = (name: string) => page.getByRole('button', { name }).tap();

  await tap('经综逻辑');
  await page.getByText('2024年经综逻辑真题').waitFor();
  await expectAccessible(phone);
  await tap('2024年经综逻辑真题');
  for (let place = 1; place <= 14; place += 1) {
    await page.getByText(`单选题 ${place}/14`).waitFor();
    await page.keyboard.press('A');
    await page.keyboard.press('ArrowRight');
  }
  await tap('交卷并查看结果');
  await tap('确认交卷');
  await page.getByText('考点掌握情况').waitFor();
  await page.getByText('练习数据同步中…').waitFor({ state: 'hidden' });
  await page.goBack();
  await page.getByRole('group', { name: '2024年经综逻辑真题，已作答' }).waitFor();
});
