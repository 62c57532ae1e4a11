// A second tap does not reach what the first one has brought under the finger.
import type { Locator, Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { student, teacher } from './browser';
import { openPage, tap, untilStill, visit } from './journey';
import { passSmsCheck } from './steps/contracts';
import { boxOf, drag } from './steps/gestures';

declare global {
  interface Window {
    clicks?: number;
  }
}

/** The planned task is one of the samples for a Monday. */
const monday = '2026-03-09 09:00';

/** This student has not been through the supervisor's onboarding. */
const newcomer = '13800000005';

/**
 * A string matches any part of the name here, so one name can fit several buttons. Callers then
 * choose with `first` or `last`.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });

/** Runs in a document. Counts the clicks that reach its elements. */
function countClicks(): void {
  // The listener is added once per document, and later calls only reset the count. A second
  // listener would count each click twice. It listens in the capture phase, so a click counts even
  // if an element's handler stops it, while one stopped earlier, on the window, does not.
  if (window.clicks === undefined)
    document.addEventListener('click', () => (window.clicks = (window.clicks ?? 0) + 1), true);
  window.clicks = 0;
}

/** The middle of a control that can be tapped. */
async function placeOf(control: Locator): Promise<[x: number, y: number]> {
  // A trial does all the waiting of a tap without tapping: the control must be visible, at rest
  // and not covered. Only then is its box worth measuring.
  await control.tap({ trial: true });
  const { x, y, width, height } = await boxOf(control);
  return [x + width / 2, y + height / 2];
}

/**
 * Taps the same place twice, for the app within this time in ms, and resolves with how many of the taps have reached an element.
 * The second tap waits until the first one has shown or removed a part of the screen.
 */
async function doubleTap(
  control: Locator,
  first: { shows?: Locator; removes?: Locator },
  interval = 100,
): Promise<number> {
  const page = control.page();
  const place = await placeOf(control);
  // A tap may land in an embedded frame, whose document has a window and a count of its own. The
  // list is made before the first tap, so frames which that tap adds are not counted.
  const frames = page.frames();
  await Promise.all(frames.map((frame) => frame.evaluate(countClicks)));
  await page.touchscreen.tap(...place);
  await first.shows?.waitFor();
  await first.removes?.waitFor({ state: 'detached' });
  // Waiting for the screen to change can take longer than a real double tap. The app is therefore
  // told the interval instead of measuring it, and the value is cleared afterwards so that later
  // taps are timed as usual.
  await page.evaluate((time) => (window.tapInterval = time), interval);
  await page.touchscreen.tap(...place);
  await page.evaluate(() => (window.tapInterval = undefined));
  const clicks = await Promise.all(frames.map((frame) => frame.evaluate(() => window.clicks ?? 0)));
  // The result is 1 if only the first tap got through and 2 if both did.
  return clicks.reduce((sum, count) => sum + count);
}

it('opens and closes one page, one sheet and one dialog', async () => {
  const { page } = await visit('/pages/practiceNew/practiceNew', { signedIn: true });
  const question = page.getByText(/^单选题 1\/\d+$/);
  expect(await doubleTap(button(page, /^削弱与加强 掌握程度/), { shows: question })).toBe(1);

  await openPage(page, '/pages/my/systemSet/systemSet');
  const sheet = page.getByRole('dialog', { name: '信息修改' });
  expect(await doubleTap(button(page, /信息/), { shows: sheet })).toBe(1);
  expect(await doubleTap(button(page, '关闭信息修改'), { removes: sheet })).toBe(1);
  await tap(page, '退出登录');
  expect(await doubleTap(button(page, '取消'), { removes: page.getByRole('dialog') })).toBe(1);
  expect(await doubleTap(button(page, '返回'), { removes: button(page, '退出登录') })).toBe(1);
});

it('removes one row and one photo', async () => {
  const { page } = await visit('/pages/userErrorQueList/userErrorQueList', { signedIn: true });
  await tap(page, '知道了');
  const row = button(page, /如果明天不下雨/);
  const { y } = await boxOf(row);
  // The row is dragged 150 px to the left, from x 300 to x 150, at a height 50 px below its upper
  // edge.
  await drag(page, { x: 300, y: y + 50 }, { x: 150, y: y + 50 }, 'mouse');
  expect(await doubleTap(button(page, '移除题目').first(), { removes: row })).toBe(1);

  await openPage(page, '/pages/essayCorrect/essayCorrect');
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), tap(page, '上传图片附件', /相册/)]);
  await chooser.setFiles(['wxChat', 'nodata'].map((name) => `public/static/images/${name}.png`));
  const secondPhoto = button(page, '查看图片2');
  await secondPhoto.waitFor();
  // With one of two photos gone, the other is number 1, so 查看图片2 disappears whichever was deleted.
  // The count of 1 is what shows that the second tap did not delete the remaining photo.
  expect(await doubleTap(button(page, '删除图片').first(), { removes: secondPhoto })).toBe(1);
});

it('takes one step of the onboarding, and skips neither the report nor the plan', async () => {
  const { page } = await visit('/pages/AILearningAssistant/index/index', { signedIn: newcomer });
  const name = page.getByLabel('叫我');
  const intensity = page.getByRole('radio', { name: '高强度' });
  expect(await doubleTap(button(page, '进入答题'), { shows: name })).toBe(1);
  await name.fill('小岸');
  expect(await doubleTap(button(page, '继续'), { shows: intensity })).toBe(1);
  await intensity.tap();
  await tap(page, '继续', '参加测试');
  const answerAll = async (subject: string) => {
    await page.locator('[aria-current]', { hasText: subject }).waitFor();
    // `all` below lists the groups that exist at that moment and does not wait for more, so the
    // questions must have settled first.
    await untilStill(page);
    for (const options of await page.getByRole('group', { name: '选项' }).all())
      await options.getByRole('button', { name: /^B/ }).tap();
  };
  await answerAll('管综数学');
  await tap(page, '进入逻辑题');
  await answerAll('管综逻辑');
  expect(await doubleTap(button(page, '生成分析报告'), { shows: button(page, '生成学习规划') })).toBe(1);
  // Each of these buttons makes way for the next step's button. A second tap that got through
  // could start that step before the student has seen the report or the plan.
  expect(await doubleTap(button(page, '生成学习规划'), { shows: button(page, '进入学习') })).toBe(1);
});

it('sends once what was entered, and books a class without entering it', async () => {
  const { page } = await visit('/pages/messageList/messageList', { signedIn: true });
  await tap(page, /答疑老师@周老师/);
  await page.getByText('连接成功').waitFor();
  await page.getByRole('textbox').fill('双击');
  expect(await doubleTap(button(page, '发送').last(), { shows: page.getByText('双击') })).toBe(1);

  await openPage(page, '/pages/index/index');
  // The dialog would cover the page and catch the taps meant for the booking button.
  await page.getByRole('dialog', { name: '推荐活动' }).getByRole('button', { name: '关闭' }).tap();
  const booking = button(page, '预约直播').first();
  expect(await doubleTap(booking, { shows: page.getByText('预约成功') })).toBe(1);

  const staff = await visit('/pages/systemBg/VantorAICorrect/VantorAICorrect', { signedIn: teacher });
  await staff.page.getByLabel('文章内容').fill('短文');
  const saved = staff.page.getByText('保存成功');
  expect(await doubleTap(button(staff.page, '保存作业'), { shows: saved })).toBe(1);
});

it('does not tap the contract below the signature pad', async () => {
  const { page } = await visit('/pages/contract/myContract/myContract', { signedIn: true });
  await button(page, /全年督学计划/).tap();
  const viewer = page.frameLocator('iframe');
  await passSmsCheck(viewer, '138****0001');
  await viewer.getByText('点击签名').tap();
  const pad = page.getByRole('img', { name: '签名框' });
  await pad.waitFor();
  // The contract's frame lies where the pad was, and its clicks are part of the sum. A second tap
  // that fell through to the contract would make it 2.
  expect(await doubleTap(button(page, '返回').last(), { removes: pad })).toBe(1);
});

it.each([
  { delay: 0, course: 202 },
  { delay: 1100, course: 203 },
])(
  'does not pay when a second tap on "立即报名" meets the order page (replies take $delay ms)',
  async ({ delay, course }) => {
    const url = `/pages/teach/courseDetails/courseDetails?id=${course}`;
    const { page } = await visit(url, { signedIn: newcomer, realPace: true });
    // The place is kept as coordinates, because the later taps must hit the same spot on the order
    // page, where this button no longer is.
    const place = await placeOf(button(page, '立即报名'));
    // Every request to the API is held back for `delay` ms, so the order page can become ready at
    // once or only after more than a second.
    await page.route('**/api/**', async (route) => {
      await new Promise((resolve) => setTimeout(resolve, delay));
      await route.continue();
    });
    // Only an enabled button matches, so the wait below ends when a tap could really pay.
    const pay = page.getByRole('button', { name: '确认支付', disabled: false });
    await page.touchscreen.tap(...place);
    await pay.waitFor();
    await page.touchscreen.tap(...place);
    await page.waitForTimeout(1500);
    // After 1.5 s the button is still there and enabled, so the second tap has not paid.
    expect(await pay.count()).toBe(1);
    // The third tap, at the same place, does pay. This proves that the place lies on the button,
    // and that the second tap was held off and did not simply miss.
    await page.touchscreen.tap(...place);
    await pay.waitFor({ state: 'detached' });
  },
);

// Each entry holds a title, the page to start on, the buttons to tap in order, the button that
// must show at the end and, if it is not the usual student, who signs in.
it.each<[string, string, (string | RegExp)[], string, string?]>([
  ['the settings', '/pages/my/my', [/^设置/, '退出登录', '确定'], '登录'],
  ['the note timer', '/pages/AILearningAssistant/pomodoroTimer/pomodoroTimer', ['开始', '我已知晓'], '暂停'],
  ['a planned task', '/pages/guihua/guihua', ['打卡：数学强化课', '确认打卡'], '打卡详情：数学强化课'],
  ['a new task', '/pages/guihua/guihua', ['新增任务', /^自定义$/], '保存'],
  [
    'a spliced question',
    '/pages/AIQue/camera/camera',
    [/^拍照$/, '拼接', '确定', '确定'],
    '有帮助',
    newcomer,
  ],
  ['the corrected essays', '/pages/my/my', ['批改记录', /^实体书店必将消失吗/], '给老师打分'],
])('takes taps that are 0.8 s apart on the way through %s', async (_, url, names, last, who = student) => {
  const { page } = await visit(url, { signedIn: who, now: monday, realPace: true });
  for (const name of names) {
    await page.waitForTimeout(400);
    // The control is measured between two waits of 400 ms, so at least 800 ms lie between one tap
    // and the next. A tap that was wrongly ignored would leave the way unfinished, and the last
    // button would not appear.
    const place = await placeOf(button(page, name).first());
    // On a busy computer, the control may only just have appeared.
    await page.waitForTimeout(400);
    await page.touchscreen.tap(...place);
  }
  await button(page, last).first().waitFor();
});

it('takes quick taps through the levels of a picker', async () => {
  const { page } = await visit('/pages/userInputQue/queDetails/queDetails?queId=2', { signedIn: true });
  await tap(page, '编辑', /绑定题目考点标签/);
  const picker = page.getByRole('dialog', { name: '题目考点' });
  const levelAbove = picker.getByRole('navigation').getByRole('button').first();
  await levelAbove.tap();
  const firstEntry = picker.getByRole('listitem').first().getByRole('button');
  // The first tap goes down one level, which brings back the way up in the navigation and puts a
  // new entry under the finger. At 500 ms the second tap is meant for that entry, so both count,
  // unlike at the default of 100 ms.
  expect(await doubleTap(firstEntry, { shows: levelAbove }, 500)).toBe(2);
});

it('takes both taps on a button that stays as it is', async () => {
  const { page } = await visit('/pages/AILearningAssistant/studyCheckIn/studyCheckIn', { signedIn: true });
  // With neither `shows` nor `removes`, the second tap follows without a wait. Even 100 ms apart,
  // both taps must count.
  expect(await doubleTap(button(page, '上个月'), {})).toBe(2);
});
