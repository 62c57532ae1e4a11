// What a student does with her plan: weekly goals, the focus timer, the check-in and the export.
import * as files from '@/platform/files';
import { deviceState, setDevice } from '@/platform/simulated/device';
import { storage } from '@/platform/storage';
import { exportedSheets } from '@server/plan/planSheets';
import { userPlans } from '@server/plan/userPlans';
import { within } from '@testing-library/dom';
import userEvent from '@testing-library/user-event';
import { openApp, student, type App } from '@tests/openApp';
import { monday, openPlanner, owner, task } from '@tests/openPlanner';
import { outcome } from '@tests/outcome';
import { screenText } from '@tests/screenText';
import { expect, it, vi } from 'vitest';

/**
 * The HTTP status is still 200; the failure is in the body. Its empty message leaves the page to
 * show words of its own.
 */
const refusal = () => Response.json({ code: 503, success: false, msg: '' });
const goalsShown = ({ screen }: App) => screenText(screen.getByRole('region', { name: '本周目标' }));
/**
 * Takes the first entry of that name, so the checks below need the latest call to come first.
 */
const wakeLock = () => deviceState().calls.find(({ name }) => name === 'wakeLock')?.detail;

/**
 * The keys work from the pressed button, so it gets the focus first. A null delay keeps the typing
 * from waiting on a timer.
 */
async function turnWeek(app: App, key: 'PageUp' | 'PageDown') {
  app.screen.getByRole('button', { pressed: true }).focus();
  await userEvent.keyboard(`{${key}}`, { delay: null });
  await app.settle();
}

/**
 * Going back raises the question whether to end the session. The dialog is inert at first, so the
 * helper lets 300 ms pass and checks that before it clicks.
 */
async function endFocus({ screen, settle, userBack, pass }: App) {
  await userBack();
  await pass(300);
  expect(screen.getByText('结束本次专注').closest('[inert]')).toBeNull();
  within(screen.getByRole('dialog', { name: '结束本次专注' }))
    .getByText('结束并记录')
    .click();
  await settle();
}

it('keeps typed goals over a failed save, and shows the saved ones in their week only', async () => {
  const app = await openPlanner();
  await app.tap('编辑本周目标');
  await app.type('数学', '做完数列');
  // Only the next request is refused, so the second tap on save succeeds with the words typed
  // before.
  app.answerOnce('saveOrUpdateWeeklyGoal', refusal);
  await app.tap('保存');
  app.screen.getByText('周目标更新失败，请稍后重试！');
  await app.tap('保存');
  app.screen.getByText('周目标更新成功');
  expect(goalsShown(app)).toContain('做完数列');

  // Both weeks now load slowly. The old goals must vanish before the reply comes, and after
  // turning back, the late reply for the other week must not replace the goals of this one.
  app.delay('getWeeklyGoal', 3000);
  await turnWeek(app, 'PageDown');
  expect(goalsShown(app)).not.toContain('做完数列');
  await turnWeek(app, 'PageUp');
  await app.pass(3000);
  expect(goalsShown(app)).toContain('做完数列');
});

it('closes over goals that were stored without a response, and asks about no change', async () => {
  const app = await openPlanner();
  await app.tap('编辑本周目标');
  await app.type('数学', '做完数列');
  // The service stores the goals but the reply is lost. Cancelling then closes the dialog without
  // a question, because the form equals what is stored.
  app.lose('saveOrUpdateWeeklyGoal');
  await app.tap('保存');
  await app.screen.findByText(/操作结果未确认/);
  await app.tap('取消');
  expect(app.screen.queryByRole('dialog')).toBeNull();
  expect(goalsShown(app)).toContain('做完数列');
});

it('can be left while a reply hangs, and keeps the words until the service has them', async () => {
  const app = await openPlanner();
  await app.tap('编辑本周目标');
  await app.type('数学', '做完数列');
  app.delay('saveOrUpdateWeeklyGoal', 30_000);
  await app.tap('保存');
  await app.tap('取消');
  expect([app.screen.queryByRole('dialog'), outcome(app)]).toEqual([null, '操作结果未确认，请稍后查看']);
  // The save is still pending, so the form must return with the typed words. Once the reply has
  // come, they count as saved and cancelling asks nothing.
  await app.tap('编辑本周目标');
  app.screen.getByDisplayValue('做完数列');
  await app.pass(30_000);
  await app.tap('取消');
  expect(app.screen.queryByRole('dialog')).toBeNull();
  expect(goalsShown(app)).toContain('做完数列');
});

it('opens no empty form over goals that have failed to load', async () => {
  const app = await openPlanner({}, { signedIn: student });
  // Two refusals are needed: one for the load when the week turns, one for the new attempt when
  // the form is asked for. The third request succeeds and fills the form.
  app.answerOnce('getWeeklyGoal', refusal);
  app.answerOnce('getWeeklyGoal', refusal);
  await turnWeek(app, 'PageUp');
  await app.tap('编辑本周目标');
  expect(outcome(app)).toBe('获取周目标失败');
  await app.tap('编辑本周目标');
  app.screen.getByDisplayValue('背 300 个单词');
});

it('times a task through the background, and checks it in with those minutes, counts and a photo', async () => {
  const app = await openPlanner(
    { [monday]: [task('真题', { taskType: 1, cid: 'rw' })] },
    { device: { pictures: 'sample' } },
  );
  // Cancelling the tip must not mark it as read, so it shows again on the next tap. Only the
  // acknowledgement leads on to the timer.
  for (const name of ['计时：真题', '取消']) await app.tap(name);
  expect(storage.get('CountdownTip')).toBeUndefined();
  for (const name of ['计时：真题', '我已知晓']) await app.tap(name);
  expect(wakeLock()).toBeUndefined();
  await app.tap('开始专注');
  // These 89 seconds and the 14 minutes in the background make 929 seconds, recorded as 15
  // minutes.
  await app.pass(89_000);
  expect(wakeLock()).toBe('on');
  await app.tap('暂停');
  expect(wakeLock()).toBe('off');
  await app.tap('继续专注');
  // No timer fires while the app is in the background, and the planner loads again on its return.
  vi.setSystemTime(Date.now() + 14 * 60_000);
  await app.leaveAndReturn();
  await endFocus(app);
  expect(wakeLock()).toBe('off');
  expect(app.list()).toContain('15 分钟');

  await app.tap('打卡：真题');
  await app.type('做题总数', '12');
  await app.type('正确数量', '13');
  await app.tap('确认打卡');
  app.screen.getByText('正确数量需在 0 与做题总数之间');
  await app.type('正确数量', '10');
  const uploaded = () => Response.json({ name: '/static/sample/answer-sheet.svg' });
  // The third upload fails, and its photo blocks the check-in until it is retried or deleted. Each
  // round waits for the upload button to return before it taps.
  for (const answer of [uploaded, uploaded, refusal]) {
    app.answerOnce('uploadImg', answer);
    await app.screen.findByText('上传图片');
    await app.tap('上传图片');
  }
  await app.screen.findByText('图片上传失败，请重试');
  await app.tap('确认打卡');
  app.screen.getByText('有图片未上传成功，请重试或删除');

  // The form and its photos outlast a reload of the browser.
  await app.reload();
  await app.tap('打卡：真题');
  // The retried photo gets the same address as the other two. A check-in stores each address once,
  // which is why one picture is left at the end.
  app.answerOnce('uploadImg', uploaded);
  await app.tap('上传失败，重试');
  await app.screen.findByText('上传图片');
  app.answerOnce('updateToClock', refusal);
  await app.tap('确认打卡');
  app.screen.getByText('打卡失败，请稍后再试');
  await app.tap('确认打卡');
  // The finishing time was never typed; it comes from the timer's 15 minutes. `questionNum` takes
  // the value of `allQuestion`.
  expect(app.stored(monday)[0]?.stuAllgoal).toMatchObject([
    { finish: true, timecost: 15, taskFinishTime: 15, questionNum: 12, allQuestion: 12, rightNum: 10 },
  ]);
  await app.tap('打卡详情：真题');
  expect(app.screen.getAllByRole('button', { name: /查看图片/ })).toHaveLength(1);
});

it('saves the minutes of a focus session for the other phones, and adds them to theirs once', async () => {
  const app = await openPlanner({ [monday]: [task('甲')] }, { stored: { CountdownTip: true } });
  const stored = () => app.stored(monday)[0]?.stuAllgoal[0]?.timecost;
  const time = async (name: string, seconds: number) => {
    for (const control of [name, '开始专注']) await app.tap(control);
    await app.pass(1000 * seconds);
  };
  await time('计时：甲', 120);
  await endFocus(app);
  expect(stored()).toBe(2);

  // A reload ends the next session, and the request that would save it fails.
  await time('2 分钟：甲', 180);
  // The screen must show 2 + 3 = 5 minutes although the service still has 2, so the unsaved 3 have
  // to outlast the reload.
  app.answerOnce('updateByField', refusal);
  await app.reload();
  app.screen.getByRole('button', { name: '5 分钟：甲' });
  // Stands for another phone's save, which replaces the task with one of 40 minutes.
  const stuAllgoal = [task('甲', { timecost: 40, focus: { other: 40 } })];
  app.service.store.of(userPlans).change(app.stored(monday)[0]?.id ?? 0, { stuAllgoal });
  // The first return stores the 3 minutes but loses the reply, so the second can't know that they
  // arrived. The total must be 40 + 3 = 43, not 46.
  app.lose('updateByField');
  await app.leaveAndReturn();
  await app.leaveAndReturn();
  app.screen.getByRole('button', { name: '43 分钟：甲' });
  expect(stored()).toBe(43);
});

it('adds a session to the recorded minutes, so that a mistaken tap on the timer costs none', async () => {
  const app = await openPlanner(
    { [monday]: [task('甲', { timecost: 45 }), task('乙')] },
    { stored: { CountdownTip: true } },
  );
  // Each row has the seconds of a session and the minutes before and after it. 29 seconds add
  // nothing and leave the 45 as they were; 600 seconds turn 46 into 56.
  for (const [seconds, before, after] of [
    [29, 45, 45],
    [60, 45, 46],
    [600, 46, 56],
  ]) {
    for (const name of [`${before} 分钟：甲`, '开始专注']) await app.tap(name);
    await app.pass(1000 * Number(seconds));
    await endFocus(app);
    app.screen.getByRole('button', { name: `${after} 分钟：甲` });
  }
  // The next task's session, which ends before it has begun, has none of these minutes.
  await app.tap('计时：乙');
  await endFocus(app);
  app.screen.getByRole('button', { name: '计时：乙' });
});

it('says so when the timed task was changed on another phone, and records nothing', async () => {
  const app = await openPlanner({ [monday]: [task('甲')] }, { stored: { CountdownTip: true } });
  for (const name of ['计时：甲', '开始专注']) await app.tap(name);
  await app.pass(120_000);
  // The timed task is gone from the day when the planner loads again. Its 2 minutes must not go to
  // the task that took its place.
  app.service.store.of(userPlans).change(app.stored(monday)[0]?.id ?? 0, { stuAllgoal: [task('乙')] });
  await app.leaveAndReturn();
  await endFocus(app);
  expect(outcome(app)).toBe('任务已更新，本次专注的 2 分钟未能记录');
  app.screen.getByRole('button', { name: '计时：乙' });
});

it('finds a check-in whose response was lost, and gives its late photo to no other dialog', async () => {
  const app = await openPlanner({ [monday]: [task('甲'), task('乙')] }, { device: { pictures: 'sample' } });
  await app.tap('打卡：甲');
  // The reply comes after 3 seconds, by which time the account has changed twice and the dialog of
  // another task is open. The photo must not appear there.
  app.answerOnce(
    'uploadImg',
    () => new Promise((resolve) => setTimeout(resolve, 3000, Response.json({ name: '/a.png' }))),
  );
  await app.tap('上传图片');
  await app.switchAccount(student);
  await app.switchAccount('13800000005');
  await app.tap('打卡：乙');
  await app.pass(3000);
  expect(app.screen.queryByRole('button', { name: /查看图片/ })).toBeNull();

  setDevice({ platform: 'android', permissions: { camera: 'refused' } });
  await app.tap('上传图片');
  app.screen.getByText('请先给app开启相机和存储的权限哦');
  // The check-in is stored without a reply. The planner has to find it by loading again, and then
  // close the dialog by itself.
  app.lose('updateToClock');
  await app.tap('确认打卡');
  await app.screen.findByRole('button', { name: '打卡详情：乙' });
  await expect.poll(() => app.screen.queryByRole('dialog')).toBeNull();
});

it('exports a week that has tasks, and saves the file under its name from "规划文件"', async () => {
  const app = await openPlanner({ [monday]: [task('甲')] });
  // Replaces the opening of the document, so the test sees just the name that is passed on.
  const openDocument = vi.spyOn(files, 'openDocument').mockResolvedValue();
  async function exportWeek() {
    for (const name of ['下载规划', '确认下载']) await app.tap(name);
    return outcome(app);
  }
  app.answerOnce('getStuTaskUrl', refusal);
  expect(await exportWeek()).toBe('下载失败，请重试！');
  expect(await exportWeek()).toBe('规划表已成功下载\n请点击右上角文件夹查看');
  await turnWeek(app, 'PageDown');
  expect(await exportWeek()).toBe('该时间段没有规划任务可以下载');
  // Three exports were asked for, but the refused one and the one for the empty week leave no
  // file.
  expect(app.service.store.of(exportedSheets).where({ userOpenid: owner.userOpenid })).toHaveLength(1);

  await app.tap('规划文件');
  // The list shows the dates with slashes, but the saved file's name has hyphens.
  await app.tap(/2026\/03\/09到2026\/03\/15的规划任务\.xlsx/);
  await vi.waitFor(() =>
    expect(openDocument).toHaveBeenCalledWith(expect.any(String), '2026-03-09到2026-03-15的规划任务.xlsx'),
  );
});

// Only the first address is fetched, and that file is missing. Another host, a path that climbs
// out of the folder and another file type must fail before any request.
it.each([
  ['/plan/sheets/gone.xlsx', 1],
  ['https://example.com/plan/sheets/a.xlsx', 0],
  ['/plan/sheets/../a.xlsx', 0],
  ['/plan/sheets/a.html', 0],
])('reports a failed download for %s, after %i requests', async (downUrl, requests) => {
  const asked: string[] = [];
  const app = await openApp({
    at: '/pages/my/userDownExcel/userDownExcel',
    signedIn: student,
    records: (store) => store.of(exportedSheets).change(1, { downUrl }),
    // `void` drops the number that `push` returns, so the listener gives no answer of its own.
    answer: ({ url }) => void asked.push(url),
  });
  await app.tap(/\.xlsx/);
  await app.screen.findByText('下载失败');
  // Counts `.html` too, so that a request for the last address would be noticed.
  expect(asked.filter((url) => /\.(xlsx|html)$/.test(url))).toHaveLength(requests);
});
