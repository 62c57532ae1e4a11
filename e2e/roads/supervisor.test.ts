// A new member of the study supervisor, from the staff's dialog to her figures on all the other pages.
import type { Locator, Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { administrator } from '../browser';
import { openTab, skipMinutes, tap, tapBack, untilStill, visit } from '../journey';
import { registerStudent } from '../newStudent';
import { untilPlaysAfter } from '../steps/lessons';
import { answerGreetings, answerWith } from '../steps/supervisor';

/** A Saturday, because only Saturday's plan has a mock exam. */
const now = '2026-03-14 10:00';

/**
 * Joins the texts of all matches and removes every space and line break, so a pattern can run
 * across several elements: "正确率" above "57.1 %" reads as "正确率57.1%". Without a match the text is
 * empty, and the poll goes on.
 */
const untilReads = (part: Locator, text: RegExp) =>
  expect.poll(async () => (await part.allInnerTexts()).join('').replace(/\s/g, '')).toMatch(text);

/**
 * Runs on the staff's page. The id must be that of a registered student, and the wait makes sure
 * that the membership is active before she uses it.
 */
async function addMember(page: Page, id: string): Promise<void> {
  await tap(page, '教师登录', 'AI督学权限', '新增会员');
  await page.getByLabel('用户 openid').fill(id);
  await page.getByRole('group', { name: '数学课程' }).getByRole('button').tap();
  await tap(page, '管综数学基础班', '确认新增');
  await page.getByRole('article', { name: id }).getByText('会员中').waitFor();
}

/**
 * Must follow `addMember`. It ends when the greetings are closed and the day's tasks can be
 * tapped.
 */
async function passOnboarding(page: Page): Promise<void> {
  await tap(page, '智能督学', '进入答题');
  await page.getByLabel('叫我').fill('小岸');
  await tap(page, '继续');
  await page.getByRole('radio', { name: '高强度' }).tap();
  await tap(page, '继续', '参加测试');
  // There are two tests of six questions, first maths and then logic. Each round answers all six
  // with B and then taps the button that leads on. The wait for stillness keeps the second round
  // from tapping the first test's options.
  for (const next of ['进入逻辑题', '生成分析报告']) {
    await untilStill(page);
    for (let place = 0; place < 6; place += 1)
      await page.getByRole('group', { name: '选项' }).nth(place).getByRole('button', { name: /^B/ }).tap();
    await tap(page, next);
  }
  await tap(page, '生成学习规划', '进入学习');
  await answerGreetings(page, '开始今日学习', '开始学习');
}

// The expected figures are sums: the practice gives 3 right of 5 and the exam 1 right of 2,
// together 4 of 7. Every later page has to agree with that.
it('shows the practice, the lesson and the exam of a new member with the same figures everywhere', async () => {
  const [{ page }, staff] = await Promise.all([
    visit('', { now }),
    visit('/pages/my/my', { signedIn: administrator, now }),
  ]);
  const region = (name: string) => page.getByRole('region', { name });
  // The registration is awaited first, because the staff need the id that it returns.
  await addMember(staff.page, (await registerStudent(page)).id);
  await passOnboarding(page);

  await untilStill(page);
  await page.getByRole('button', { name: '数学个性刷题，去学习' }).first().tap();
  // The same letter for all five questions gives a known result: three are right.
  await answerWith(page, 'C', 5);
  await tap(page, '提交练习');
  await untilReads(page.getByRole('main'), /答对3题\/共5题/);
  await tap(page, '返回', '确定');

  await tap(page, '数学名师课堂，去学习');
  // The film must be playing before the clock is moved, or there would be no watched minute to
  // report.
  await untilPlaysAfter(page, 0);
  // The running film reports the minute as soon as it has passed on the phone's clock.
  await Promise.all([page.waitForResponse(/updateLiveData/), skipMinutes(1)]);
  await page.goBack();
  await page.getByRole('button', { name: '数学名师课堂，已完成' }).waitFor();

  await tap(page, '综合模拟考试，去学习');
  // One of these two answers is right, which brings the totals to seven questions and four right
  // ones.
  await answerWith(page, 'E', 2);
  await tap(page, '答题卡', '交卷并查看结果', '确认交卷');
  await page.getByText('督学任务已同步').waitFor();
  await tap(page, '返回', '确定');

  // She has answered seven questions, four of them right.
  await untilReads(region('当日学习数据'), /学习时长[12](\.\d)?分钟正确率57\.1%刷题数7题完成任务数3个/);
  await tap(page, '错题本');
  // Two errors from the practice and one from the exam make three.
  await untilReads(page.getByRole('main'), /错题3道/);
  await tapBack(page, 2);

  await openTab(page, '我的');
  // 4 / 7 is 57.14%, shown as 57.1% on the supervisor's page and as 57% here.
  await page.getByRole('button', { name: /7道 累计做题 57% 平均正确率/ }).waitFor();
  await region('我的课程').getByText('管综数学基础班').waitFor();
  await tap(page, '学习数据');
  await untilReads(page.getByRole('main'), /管综数学周测第10场.*模考分数3分/);
  await tapBack(page);
  await tap(page, '考试记录');
  await page.getByText(/^考试时间：2026-03-14/).waitFor();
  await tapBack(page);

  await openTab(page, '练习');
  await tap(page, '考试类别', '考研初试');
  // The time is 1 or 2 minutes, because the seconds that the test itself takes may round it up.
  await untilReads(region('今日学习报告'), /[12]分钟学习时长7题做题数量57%正确率/);
  await tap(page, '做题记录');
  // This record is of the practice alone, so it shows 3 / 5 = 60.0% and not the day's 57%.
  await untilReads(page.getByRole('listitem'), /AI督学（个性刷题）.*共5题正确率60\.0%/);
  await tapBack(page);
  await tap(page, '错题回顾', '知道了', '管综数学');
  // Each of the three wrong questions was missed once, so the text must appear exactly three
  // times.
  await expect.poll(() => page.getByText('错误：1次').count()).toBe(3);
});
