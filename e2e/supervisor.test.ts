// A task of the daily plan: it is finished by its hand-in, even when the browser is killed before the task's report.
import { expect, it } from 'vitest';
import { expectAccessible, untilStill, visit } from './journey';
import { boxOf, drag } from './steps/gestures';
import { newProfile } from './steps/profile';
import { answerGreetings, answerWith } from './steps/supervisor';

const dailyPlan = '/pages/AILearningAssistant/dailyPreparationPlan/dailyPreparationPlan';
const now = '2026-03-11 13:00';

it('keeps a finished practice when the browser is killed before its report', async () => {
  const profile = await newProfile();
  const before = await visit(dailyPlan, { profile, signedIn: true, now });
  await before.killAfter(async () => {
    const { page } = before;
    const tap = (name: string | RegExp) => page.getByRole('button', { name }).tap();
    // The report is never answered.
    await page.route('**/updateQueTaskData', () => {});
    await answerGreetings(page, '开始今日学习', '进入新阶段', '开始学习');
    await tap('数学章节练习，去学习');
    const picture = page.getByAltText('知识点图片1');
    await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(720);
    await tap('进入练习');
    await answerWith(page, 'B', 5);
    await tap('提交练习');
    await page.getByRole('heading', { name: '练习报告' }).waitFor();
    await expectAccessible(before);
  });

  const after = await visit(dailyPlan, { profile, now });
  const { page } = after;
  const finished = page.getByRole('button', { name: '数学章节练习，已完成' });
  await finished.waitFor();
  await expectAccessible(after);

  // A swipe of the week strip loads nothing, but a tap on the day that it has highlighted does.
  const { y } = await boxOf(page.getByRole('group', { name: '选择日期' }));
  await drag(page, { x: 80, y: y + 40 }, { x: 320, y: y + 40 }, 'mouse');
  await untilStill(page);
  expect(await finished.count()).toBe(1);
  await page.getByRole('button', { name: /^3月4日/, pressed: true }).tap();
  await page.getByText('3月4日的计划').waitFor();
});
