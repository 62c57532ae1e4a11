/*
 * Runs the onboarding page in the whole app against a simulated service, from the first question
 * to the daily tasks. Helpers walk through the questionnaire and the placement test, and the tests
 * then check the screen, the stored member record and the copy kept on the phone. Several tests
 * let one request fail while `isDown` is true and clear it later, to show that nothing entered is
 * lost. The last tests cover the lock for accounts without access and the limits between the
 * levels.
 */
import { members } from '@server/plan/supervisor/members';
import { listen } from '@tests/listen';
import { greeted } from '@tests/greeted';
import { openApp, teacher, type App, type AppOptions } from '@tests/openApp';
import userEvent from '@testing-library/user-event';
import { expect, it } from 'vitest';
import { readMember } from '@/features/supervisor/memberRecord';
import { annualPlanTemplate, subjectLevel } from './assessment';

/**
 * The options are spread last, so a test can sign in another account or replace the answers of the
 * service.
 */
const open = (options?: AppOptions) =>
  openApp({
    at: '/pages/AILearningAssistant/index/index',
    signedIn: '13800000005',
    stored: greeted('2026/03/09'),
    ...options,
  });
/**
 * The HTTP status is still 200; only the code in the body says that the request failed.
 */
const failing = () => Response.json({ code: 500, msg: '' });
/**
 * Reads the record of the account that `open` signs in by default, so it doesn't suit a test with
 * another `signedIn`.
 */
const stored = ({ service }: App) => service.store.of(members).find({ userOpenid: 'qrv100005' });

/**
 * The intensity is the second item. Its choice here has index 2, which `preferencesIn` turns into
 * a `studyIntensity` of 3.
 */
async function passQuestionnaire({ tap, type }: App) {
  await tap('进入答题');
  await type('叫我', '念安');
  await tap('继续');
  await tap('高强度');
  await tap('继续');
  await tap('参加测试');
}

/**
 * Answers the questions on screen in order and needs one letter for each of them. 'C' clicks the
 * third child of its option group.
 */
async function answerSubject({ screen, settle }: App, letters: string) {
  // Without a delay, user-event doesn't wait on a timer between its actions.
  const user = userEvent.setup({ delay: null });
  for (const [index, options] of screen.getAllByRole('group', { name: '选项' }).entries()) {
    const option = options.children['ABCDE'.indexOf(letters.charAt(index))];
    if (option) await user.click(option);
  }
  await settle();
}

/** Misses the third question of mathematics, and the first three of logic. From there she looks back at mathematics. */
async function passTest(app: App) {
  // Mathematics is open for 61 + 61 = 122 seconds and logic for 150 + 1 = 151. The report is
  // expected to show 3 minutes for mathematics and 6 in all.
  await passQuestionnaire(app);
  await answerSubject(app, 'CBABDA');
  await app.pass(61_000);
  await app.tap('进入逻辑题');
  await app.pass(150_000);
  await app.tap('管综数学');
  await app.pass(61_000);
  await app.tap('管综逻辑');
  await answerSubject(app, 'EEEBCC');
  await app.pass(1000);
  await app.tap('生成分析报告');
}

it('leads a new member through the test and both texts to the tasks of today', async () => {
  const app = await open();
  const { screen, tap, pass } = app;
  await passTest(app);
  await pass(10_000);
  // Each subject has six questions, so 1 + 3 wrong answers leave 8 of 12 right.
  expect(screen.getByText(/共12题，你答对8题，用时6分钟.*数学答错1题.*等差数列.*逻辑答错3题/)).toBeTruthy();
  expect(screen.getByRole('region', { name: '管综数学' }).textContent).toMatch(/5\s*道.*良好.*3\s*分钟/);

  // After the reload the plan can only be built from a report that was kept outside the page.
  await app.reload();
  await tap('生成学习规划');
  await pass(10_000);
  // The rates are 0.83 and 0.5. Their mean of 0.665 is in the middle overall, and 0.5 is below the
  // 0.6 that logic would need for the middle level.
  expect(screen.getByText(/中等潜力型：数学中等潜力，逻辑基础薄弱.*285天.*管综数学基础班/)).toBeTruthy();
  await tap('进入学习');
  expect(readMember()).toMatchObject({ nickName: '念安', studyIntensity: 3 });
  expect(screen.getByRole('region', { name: '数学' }).textContent).toMatch(/个性刷题\s*等差数列/);
});

it('sends the report again with the plan when its save has failed', async () => {
  let isDown = true;
  const app = await open({ answer: listen('updateById', () => (isDown ? failing() : undefined)).answer });
  await passTest(app);
  await app.tap('生成学习规划');
  await app.tap('进入学习');
  // Entering the daily plan waits for the save, so a failure keeps her on this page.
  expect(app.screen.getByText('学习规划保存失败，请重试')).toBeTruthy();
  isDown = false;
  // The first retry comes after 2000 ms. It carries the report together with the plan, because
  // unsaved results are merged.
  await app.pass(2000);
  expect(stored(app)).toMatchObject({ nickName: '念安', learningTestReport: { mathWrongQues: [3] } });
  expect(stored(app)?.aiAnnualPlanning).toContain('本地服务按规则生成');
  await app.tap('进入学习');
  expect(readMember()).toMatchObject({ nickName: '念安', studyIntensity: 3 });
});

it('offers a retry for a test that did not load, and takes only a finished test', async () => {
  let isDown = true;
  const app = await open({
    answer: listen('config/getById/12', () => (isDown ? failing() : undefined)).answer,
  });
  const { screen, tap } = app;
  await passQuestionnaire(app);
  // Without questions there must be no way to ask for a report.
  expect(screen.queryByText('生成分析报告')).toBeNull();
  isDown = false;
  await tap('重新加载');
  await tap('管综逻辑');
  expect(screen.getByText('请先回答完数学题目哦~')).toBeTruthy();
  // Any letter will do, since only completeness is checked before she may go on.
  await answerSubject(app, 'AAAAAA');
  await tap('进入逻辑题');
  await tap('生成分析报告');
  expect(screen.getByText('请先回答完逻辑题目哦~')).toBeTruthy();
});

it('keeps the questionnaire and the test when the agent fails and the browser is reloaded', async () => {
  let isDown = true;
  const app = await open({
    answer: listen('learnAssessmentAgent', () => (isDown ? failing() : undefined)).answer,
  });
  await passTest(app);
  expect(app.screen.getByText('请求异常，请稍后再试')).toBeTruthy();
  isDown = false;
  // The first steps are discarded only after a confirmed save, so the answers and the times of
  // both subjects are still there for a second try.
  await app.reload();
  await app.tap('生成分析报告');
  expect(stored(app)).toMatchObject({
    nickName: '念安',
    studyIntensity: 3,
    learningTestReport: { mathRate: 0.83, mathUseTime: 3, logicRate: 0.5 },
  });
});

// Neither account is an active member, so the page has no `member` and shows the lock.
it.each([teacher, '13800000004'])(
  'shows %s the lock, which says how to get in and leads to the course package',
  async (signedIn) => {
    const { screen, tap } = await open({ signedIn });
    expect(screen.queryByText('进入答题')).toBeNull();
    screen.getByText(/把你的ID（qrv10000[24]）发给客服/);
    screen.getByText('联系客服');
    await tap('点击了解更多');
    expect(screen.getAllByText('管综全程系统班')).not.toEqual([]);
  },
);

// The rows sit on the limits: 0.85 is just excellent, the means 0.75 and 0.5 are still in the
// middle, and 0.59 with a mean of 0.495 falls to the lowest in both.
it.each([
  [0.85, 0.7, '优秀', '优秀冲刺型'],
  [0.83, 0.67, '良好', '中等潜力型'],
  [0.6, 0.4, '良好', '中等潜力型'],
  [0.59, 0.4, '不达标', '基础薄弱型'],
])('rates %f in mathematics and %f in logic as %s and %s', (mathRate, logicRate, math, overall) => {
  expect([subjectLevel(mathRate), annualPlanTemplate({ mathRate, logicRate }).overall_level]).toEqual([
    math,
    overall,
  ]);
});
