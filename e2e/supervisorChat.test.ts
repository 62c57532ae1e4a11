// The supervisor's pop-ups, and its chat over a real socket, which signs in by cookie: page tests bypass that.
import { it } from 'vitest';
import { expectAccessible, visit } from './journey';
import { answerGreetings, answerWith } from './steps/supervisor';

const folder = '/pages/AILearningAssistant';

it('leads from a question in the chat to a practice whose result the knowledge graph shows', async () => {
  const phone = await visit(`${folder}/dailyPreparationPlan/dailyPreparationPlan`, {
    signedIn: '13800000005',
  });
  const { page } = phone;
  const tap = (name: string | RegExp) => page.getByRole('button', { name }).tap();
  // The check needs the pop-up still open, so it comes before answerGreetings closes it.
  await page.getByRole('dialog', { name: '今日目标' }).waitFor();
  await expectAccessible(phone);
  await answerGreetings(page, '开始今日学习', '开始学习');

  await tap('问问Nerilo');
  await page.getByText('有什么可以帮你的吗').waitFor();
  await page.getByRole('textbox').fill('整数与余数怎么学');
  await page.keyboard.press('Enter');
  await page.getByText('整数与余数考点推荐').waitFor();
  await expectAccessible(phone);
  await tap('整数与余数，去学习');

  // The number after the slash is the size of the batch: "单选题 1/5" gives 5. It sets how many
  // questions are answered and, below, which count the graph must show.
  const count = Number(/\/\s*(\d+)/.exec((await page.getByText(/单选题\s*1/).textContent()) ?? '')?.[1]);
  await answerWith(page, 'B', count);
  await tap('提交练习');
  await page.getByRole('heading', { name: '练习报告' }).waitFor();

  // A change of the hash alone would stay in the loaded document. The added query makes the
  // browser load the app anew, so the graph can't rely on what the practice left in memory.
  await page.goto(`${new URL(page.url()).origin}/?anew#${folder}/knowGraph/knowGraph`);
  await tap(/^整除与余数/);
  await page.getByRole('button', { name: new RegExp(`^整数与余数.* ${count}道`) }).waitFor();
  await expectAccessible(phone);
});
