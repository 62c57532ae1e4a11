/*
 * Drives the planner page the way a student would, by visible texts and buttons, and then compares
 * the screen with the plans that the simulated service has stored. Each test opens its own app, if
 * needed with plans by date and a start time, and moves the clock itself with `pass` or
 * `vi.setSystemTime`. Lost, delayed and refused responses are arranged before the tap that sends
 * the request. Changes from another phone are written straight into the service's store, so the
 * page learns of them only through its own requests.
 */
import { newUserPlan, type PlanTask } from '@/features/planner/userPlan';
import { readDate } from '@/utils/dateUtils';
import { userPlans } from '@server/plan/userPlans';
import { fireEvent } from '@testing-library/dom';
import userEvent from '@testing-library/user-event';
import { openApp, student, type App } from '@tests/openApp';
import { monday, openPlanner, owner, task, tuesday } from '@tests/openPlanner';
import { screenText } from '@tests/screenText';
import { expect, it, vi } from 'vitest';

/**
 * Confirms the proposed start time unchanged, which the first test finds stored as 08:00. That
 * sheet has to be confirmed before the duration can be chosen.
 */
async function pickTimes({ tap }: App) {
  for (const name of ['开始时间', '确定', '预计持续时间', '30 min']) await tap(name);
}

/**
 * Expects the page that offers 自定义 to be open already. It stops short of saving, so that a test
 * can change the service in between.
 */
async function typeCustomTask(app: App, name: string) {
  await app.tap('自定义');
  await app.type('任务名称', name);
  await pickTimes(app);
}

/** The page of a new task closes a moment after the service has the task. */
async function save({ tap, pass }: App) {
  await tap('保存');
  await pass(0);
}

async function addCustomTask(app: App, name: string) {
  await typeCustomTask(app, name);
  await save(app);
}

/**
 * The refusal is in the body alone, since `Response.json` gives HTTP status 200. It is a function
 * because the body of a response can be read only once.
 */
const refused = () => Response.json({ code: 500, msg: '' });

it('adds a task from a template, and others from the history, which remembers them by their names', async () => {
  const app = await openPlanner();
  for (const name of ['添加任务', '其他', '每周复盘']) await app.tap(name);
  await pickTimes(app);
  await save(app);
  app.screen.getByText('新增成功');

  for (const name of ['新增任务', '每周复盘']) await app.tap(name);
  await app.type('任务名称', '再复盘');
  await pickTimes(app);
  await save(app);
  app.screen.getByText('更新成功');
  // The renamed task comes second, and the history entry it was taken from leaves the first task's
  // name alone.
  expect(app.list()).toMatch(/每周复盘.*再复盘/);
  // The offset is written out, so the expected start is 08:00 in China whatever time zone the test
  // runs in.
  expect(app.stored(monday)).toMatchObject([
    { stuAllgoal: [{ taskType: 2, pushTime: Date.parse('2026-03-09T08:00+08:00') }, { indexs: 1 }] },
  ]);
  for (const name of ['新增任务', '再复盘']) await app.tap(name);
  await pickTimes(app);
  await save(app);
  // Three tasks were saved but under two names, so the third, taken from the history unchanged,
  // must not add an entry.
  expect(app.asked.filter((path) => path === 'stuTaskHis/add')).toHaveLength(2);
});

it('refuses a custom task until it is complete, and saves "做题" as a practice task', async () => {
  const app = await openPlanner();
  for (const name of ['添加任务', '自定义', '任务类型', '做题']) await app.tap(name);
  await pickTimes(app);
  await app.type('任务名称', '  ');
  // The name is still blank here. The count is checked first, so only the valid 5 gets as far as
  // the complaint about the incomplete form.
  for (const [count, refusal] of [
    ['0', '做题数量不能为0'],
    ['1.5', '做题数量不能为0'],
    ['-2', '做题数量不能为0'],
    ['5', '请将目标填写完整'],
  ] as const) {
    await app.type('计划做题数量', count);
    await app.tap('保存');
    app.screen.getByText(refusal);
    await app.tap('我知道了');
  }
  await app.type('任务名称', '套卷');
  // A number is selected as soon as its field is tapped, so that typing replaces it.
  await userEvent.click(app.screen.getByLabelText('计划做题数量'), { delay: null });
  // The field still holds 5 from the loop. If the selection had not happened yet, the typed digits
  // would join it and give a number such as 535.
  await app.pass(0);
  await userEvent.keyboard('35', { delay: null });
  await app.tap('保存');
  expect(app.stored(monday)).toMatchObject([{ stuAllgoal: [{ taskType: 1, questionNum: 35 }] }]);
});

it("adds a task to another phone's plan once, although a response was lost and the words have changed", async () => {
  const app = await openPlanner();
  await app.tap('添加任务');
  // The page has loaded an empty day by now and does not know of this plan. The save must extend
  // it and not create a second plan for the same day.
  app.service.store.of(userPlans).add(newUserPlan(owner, monday, [task('甲')]));
  await typeCustomTask(app, '乙');
  // The service carries the request out and only its response goes missing, so 乙 is stored
  // although the page cannot know it.
  app.lose('updateByField');
  await save(app);
  await app.screen.findByText(/操作结果未确认/);
  await app.type('任务名称', '丙');
  await save(app);
  // Tells the page that 丙 is a correction of 乙 and not a further task.
  await app.tap('修改上一条');
  await app.pass(0);
  // The outer list holds the day's plans and the inner one their tasks, so this also shows that
  // there is still a single plan.
  expect(app.storedNames(monday)).toEqual([['甲', '丙']]);
  expect(app.list()).toMatch(/甲.*丙/);
});

it('keeps the form of a new task over a refusal and a reload, until the service has the task', async () => {
  const app = await openPlanner();
  await app.tap('添加任务');
  await typeCustomTask(app, '乙');
  // Only the next request is refused. The save after the reload reaches the service again.
  app.answerOnce('userPlan/add', refused);
  await save(app);
  app.screen.getByText('新增失败，请稍后再试');
  await app.reload();
  app.screen.getByDisplayValue('乙');
  await save(app);
  expect(app.storedNames(monday)).toEqual([['乙']]);

  // The kept form belongs to the unsaved task alone, so after the success the next one starts
  // without 乙.
  for (const name of ['新增任务', '自定义']) await app.tap(name);
  expect(app.screen.queryByDisplayValue('乙')).toBeNull();
});

// Each row completes the test's name and turns the added task into what the other phone leaves of
// it.
it.each<[string, (added: PlanTask) => PlanTask[]]>([
  ['is there', (added) => [added]],
  ['was edited on another phone', (added) => [{ ...added, taskName: '改过', startTime: '20:00' }]],
  ['was deleted on another phone', () => []],
])('goes on by itself, and changes nothing, once a task whose response was lost %s', async (_, elsewhere) => {
  const app = await openPlanner();
  await app.tap('添加任务');
  app.lose('userPlan/add');
  await addCustomTask(app, '乙');
  await app.screen.findByText(/操作结果未确认/);
  const plans = app.service.store.of(userPlans);
  const { id = 0, stuAllgoal = [] } = plans.find({ planDate: monday }) ?? {};
  // `flatMap` lets a row return no task at all: one added task becomes a list of one, or an empty
  // list when it was deleted.
  const expected = stuAllgoal.flatMap(elsewhere);
  plans.change(id, { stuAllgoal: expected });
  // The time passes in steps, so that a timer set during one step can still run in a later one.
  for (const wait of [1000, 100, 100]) await app.pass(wait);
  await app.screen.findByText('新增成功');
  // An equal list proves that the page neither added the task again nor wrote its own version over
  // the other phone's.
  expect(plans.get(id)?.stuAllgoal).toEqual(expected);
});

it('begins the next task with an empty form once the last one, which nothing had confirmed, is there', async () => {
  const app = await openPlanner();
  await app.tap('添加任务');
  app.lose('userPlan/add');
  await addCustomTask(app, '甲');
  await app.screen.findByText(/操作结果未确认/);
  // Leaves the form and opens it again while the save of 甲 is still unconfirmed. The confirmation
  // then arrives under an open form.
  for (let page = 0; page < 2; page++) await app.userBack();
  for (const name of ['新增任务', '自定义']) await app.tap(name);
  for (const wait of [1000, 100, 100]) await app.pass(wait);
  expect(app.list()).toContain('甲');
  await app.tap('新增任务');
  await addCustomTask(app, '乙');
  // Had the form still stood for the first task, 乙 would have replaced 甲 here.
  expect(app.storedNames(monday)).toEqual([['甲', '乙']]);
});

it('saves a new task to the selected day after the browser was reloaded on the way', async () => {
  const app = await openPlanner({ [tuesday]: [task('甲')] });
  for (const name of ['3月10日 周二', '新增任务']) await app.tap(name);
  // The reload happens on the page of the new task, so the selected Tuesday has to survive it.
  // Otherwise 乙 would land on Monday, which is today.
  await app.reload();
  await addCustomTask(app, '乙');
  expect(app.storedNames(tuesday)).toEqual([['甲', '乙']]);
  expect(app.list()).toMatch(/甲.*乙/);
});

it('moves on to the new day at midnight and after a night, but not under an open dialog', async () => {
  const app = await openPlanner(
    { [monday]: [task('甲')], [tuesday]: [task('乙')] },
    { now: '2026-03-09 23:59:05' },
  );
  await app.tap('打卡：甲');
  // The clock goes from 23:59:05 to 00:00:05 on March 10 while the check-in dialog is open.
  await app.pass(60_000);
  await app.tap('确认打卡');
  // The check-in still counts for Monday, the day whose task the dialog was opened for.
  expect(app.stored(monday)).toMatchObject([{ stuAllgoal: [{ taskName: '甲', finish: true }] }]);
  await app.leaveAndReturn();
  expect(app.list()).toContain('乙');
  await app.reload();
  expect(app.list()).toContain('乙');

  await app.tap('3月9日 周一');
  // Sets the clock without running any timers, much as a phone that slept through the night.
  vi.setSystemTime(readDate('2026-03-11 07:00'));
  await app.leaveAndReturn();
  // Monday was chosen by hand as a past day, so the planner stays on it, and only the mark of
  // today moves to the 11th.
  expect(app.list()).toContain('甲');
  expect(app.screen.getByRole('button', { current: 'date' }).textContent).toBe('11');
});

it('adds a task that was begun before midnight to the new day, which the planner then shows', async () => {
  const app = await openPlanner({}, { now: '2026-03-09 23:59:05' });
  await app.tap('添加任务');
  // Midnight passes before the task is even named, so the day on which the page was opened is no
  // longer today.
  await app.pass(60_000);
  await addCustomTask(app, '甲');
  expect(app.list()).toContain('甲');

  // A day that was chosen as tomorrow has become today, so the planner moves on from it.
  await app.tap('3月11日 周三');
  for (const day of ['2026-03-11 07:00', '2026-03-12 07:00']) {
    vi.setSystemTime(readDate(day));
    await app.leaveAndReturn();
  }
  // Asks for one button that is both today and selected. The mark of today alone would move even
  // if the planner stayed on the 11th.
  expect(app.screen.getByRole('button', { current: 'date', pressed: true }).textContent).toBe('12');
});

it('keeps the edit dialog over a mistake and a refusal, then saves and deletes', async () => {
  const app = await openPlanner({ [monday]: [task('甲'), task('乙')] });
  await app.tap('编辑：甲');
  await app.type('持续时间', '0');
  await app.tap('保存');
  app.screen.getByText('持续时间需大于 0 分钟');
  // The leading zero must not survive: the stored value is the number 50.
  await app.type('持续时间', '050');
  // A pattern, because the button's name goes on after the hour with the rest of the time.
  await app.tap(/^开始时间 08/);
  await userEvent.selectOptions(app.screen.getByLabelText('时'), '21', { delay: null });
  await app.tap('确定');
  app.answerOnce('updateByField', refused);
  await app.tap('保存');
  app.screen.getByText('更新失败，请稍后再试');
  // The first tap sends the edits that the dialog kept through the refusal, without typing them
  // again.
  for (const name of ['保存', '删除：乙', '删除任务']) await app.tap(name);
  expect(app.screen.queryByRole('dialog')).toBeNull();
  // `toMatchObject` compares the length of arrays too, so the single entry also shows that 乙 was
  // deleted.
  expect(app.stored(monday)).toMatchObject([
    { stuAllgoal: [{ continueTime: 50, pushTime: Date.parse('2026-03-09T21:00+08:00') }] },
  ]);
});

it('still knows a task without an id after it was renamed', async () => {
  const app = await openPlanner({ [monday]: [task('甲')] });
  await app.tap('编辑：甲');
  // Without an id a task is recognised by its name and start, so the rename changes the very thing
  // by which the page has to find it after the lost response.
  await app.type('计划名称', '乙');
  app.lose('updateByField');
  await app.tap('保存');
  await app.screen.findByText(/操作结果未确认/);
  await app.screen.findByRole('button', { name: '编辑：乙' });
  expect(app.screen.queryByRole('dialog')).toBeNull();
});

it('shows no late list or save under another date or account', async () => {
  const app = await openPlanner({ [monday]: [task('甲')], [tuesday]: [task('乙')] });
  app.delay('getStuThatdayData', 1000);
  for (const name of ['3月10日 周二', '新增任务']) await app.tap(name);
  app.screen.getByText('正在加载当天任务');
  await app.tap('3月9日 周一');
  // Tuesday's list arrives now, after Monday was selected again, and must be dropped.
  await app.pass(1000);
  expect(app.list()).not.toContain('乙');

  await app.tap('3月10日 周二');
  app.delay('updateByField', 1000);
  for (const name of ['编辑：乙', '保存']) await app.tap(name);
  // The save for the first account is still under way. Its result must not bring 乙 into the list
  // of the account that is now signed in.
  await app.switchAccount(student);
  await app.pass(1000);
  expect(app.screen.queryByRole('dialog')).toBeNull();
  expect(app.list()).toContain('逻辑每日一练');
  expect(app.list()).not.toContain('乙');
});

it('takes a response without data for a failure, and adds nothing to that day', async () => {
  const app = await openPlanner({ [tuesday]: [task('乙')] });
  // Reports success but has no plan in it. Read as an empty day, it would hide 乙 and let a new
  // task be planned on a wrong basis.
  app.answerOnce('getStuThatdayData', () => Response.json({ code: 200 }));
  for (const name of ['3月10日 周二', '新增任务']) await app.tap(name);
  app.screen.getByText('请先重新加载当天任务');
  expect(app.list()).not.toContain('这一天还没有安排任务');
  await app.tap('当天任务加载失败，点击重试');
  expect(app.list()).toContain('乙');
});

it('keeps changes to an "rw" task on the phone over every reload, and sends them with the next save', async () => {
  const app = await openPlanner({
    [monday]: [task('甲', { cid: 'rw' }), task('乙', { cid: 'rw' }), task('丙')],
  });
  await app.tap('编辑：甲');
  await app.type('计划名称', '丁');
  for (const name of ['保存', '删除：乙', '删除任务']) await app.tap(name);
  // Both changes are on the phone only, so the service still has the three original tasks.
  expect(app.storedNames(monday)).toEqual([['甲', '乙', '丙']]);
  await app.reload();
  await app.tap('编辑：丙');
  // Loads the day again under the open dialog. The kept changes have to be laid over this list
  // too, or the next save would send the old 甲 and 乙.
  await app.leaveAndReturn();
  await app.tap('保存');
  // 丙 was saved without a change of its own, yet its save delivers the rename and the deletion.
  expect(app.storedNames(monday)).toEqual([['丁', '丙']]);
});

it('lays one change over what another phone has saved, and tells only a collision', async () => {
  const app = await openPlanner({ [monday]: [task('甲'), task('乙'), task('丙')] });
  // Replaces the whole stored list behind the page's back, so a task left out of the call counts
  // as deleted on the other phone.
  const saveElsewhere = (...tasks: PlanTask[]) =>
    app.service.store.of(userPlans).change(app.stored(monday)[0]?.id ?? 0, { stuAllgoal: tasks });

  // Another task was added, and another field of this one has changed.
  await app.tap('编辑：甲');
  await app.type('持续时间', '45');
  saveElsewhere(task('甲', { finish: true }), task('乙'), task('丙'), task('丁'));
  await app.tap('保存');
  // The 45 minutes from here and the `finish` from there are different fields, so both are kept,
  // as is the added 丁.
  expect(app.stored(monday)[0]?.stuAllgoal).toMatchObject([
    { taskName: '甲', continueTime: 45, finish: true },
    { taskName: '乙' },
    { taskName: '丙' },
    { taskName: '丁' },
  ]);

  // The same field has changed.
  await app.tap('编辑：乙');
  await app.type('持续时间', '50');
  saveElsewhere(task('乙', { continueTime: 60 }), task('丙'));
  await app.tap('保存');
  app.screen.getByText('任务已在别处修改，请确认后再操作');
  // The field now shows the other phone's 60, while the typed 50 is kept beside it. Swapping them
  // before the save is what stores 50.
  app.screen.getByDisplayValue('60');
  app.screen.getByText(/“持续时间”还有另一份内容/);
  for (const name of ['互换', '保存']) await app.tap(name);
  expect(app.stored(monday)[0]?.stuAllgoal[0]).toMatchObject({ taskName: '乙', continueTime: 50 });

  // The task was changed, or deleted.
  await app.tap('删除：丙');
  // A deletion is refused after any change to the task, even to a field that no edit touched,
  // because it would discard that change.
  saveElsewhere(task('乙'), task('丙', { finish: true }));
  await app.tap('删除任务');
  app.screen.getByText('任务已更新，请重新打开');
  await app.tap('编辑：乙');
  await app.type('持续时间', '55');
  saveElsewhere(task('丙'));
  await app.tap('保存');
  app.screen.getByText('这项任务已在别处删除');
  // The first tap repeats the save and the second confirms it. The task returns at the end of the
  // list, hence 丙 before 乙.
  for (const name of ['保存', '确定']) await app.tap(name);
  expect(app.storedNames(monday)).toEqual([['丙', '乙']]);
});

it('keeps a typed edit over a reload, and asks before it gives the edit up', async () => {
  const app = await openPlanner({ [monday]: [task('甲')] });
  await app.tap('编辑：甲');
  await app.type('计划名称', '乙');
  await app.reload();
  await app.tap('编辑：甲');
  app.screen.getByDisplayValue('乙');
  // Going back with an unsaved edit raises the question first, and 继续编辑 leaves everything as it
  // was.
  await app.userBack();
  await app.tap('继续编辑');
  for (const name of ['取消', '放弃', '编辑：甲']) await app.tap(name);
  app.screen.getByDisplayValue('甲');
});

it('offers the sign-in when the login has ended, and keeps the edit for afterwards', async () => {
  const app = await openPlanner({ [monday]: [task('甲')] });
  await app.tap('编辑：甲');
  await app.type('计划名称', '乙');
  app.answerOnce('updateByField', () => Response.json({ code: 28004 }));
  for (const name of ['保存', '去登录']) await app.tap(name);
  await app.switchAccount('13800000005');
  // Returns from the sign-in to the edit, which is then saved without being typed again.
  await app.userBack();
  await app.tap('保存');
  expect(app.storedNames(monday)).toEqual([['乙']]);
});

it('adopts a recommended plan from tomorrow on, and a task added next keeps it', async () => {
  const app = await openPlanner({ [monday]: [task('甲')], [tuesday]: [task('乙')] });
  for (const name of ['3月10日 周二', '新增任务', '复试准备计划', '确定']) await app.tap(name);
  app.screen.getByText('该计划暂无任务');
  app.answerOnce('addXuebaBatch', refused);
  for (const name of ['三天找回状态', '确定']) await app.tap(name);
  app.screen.getByText('添加失败，请稍后再试');
  for (const name of ['三天找回状态', '确定']) await app.tap(name);
  app.screen.getByText('添加成功');
  await addCustomTask(app, '丙');
  // The plan starts tomorrow, so today's task stays.
  expect(app.storedNames(monday)).toEqual([['甲']]);
  // The adopted plan takes the place of 乙, and the task added afterwards goes behind its four
  // tasks without pushing any out.
  expect(app.storedNames(tuesday)).toEqual([
    ['背英语单词', '数学强化课', '数学章节练习', '整理错题本', '丙'],
  ]);
  expect(app.list()).toMatch(/数学强化课.*丙/);
});

it('searches and pages the templates, and removes a history entry', async () => {
  const { screen, tap, type } = await openApp({ at: '/pages/taskMould/taskMould', signedIn: student });
  for (const name of ['管理', '删除：朗读范文']) await tap(name);
  expect(screen.queryByText('朗读范文')).toBeNull();
  for (const name of ['视频/自习', '下一页', '下一页']) await tap(name);
  screen.getByText('已经是最后一页了');
  await type('任务名称', '逻辑');
  await tap('查找');
  expect(screen.getAllByText(/逻辑/)).toHaveLength(3);
  expect(screen.queryByText('下一页')).toBeNull();
});

it('does not refresh the planner when a wheel on its sheet is dragged down with the mouse', async () => {
  const { tap, screen, asked, settle } = await openPlanner();
  await tap('2026年03月');
  // Empties the array in place, because the app goes on recording its requests in this same one.
  asked.length = 0;
  // The year also stands in an `option`, and `getByText` fails on more than one match.
  const wheel = screen.getByText('2025年', { ignore: 'option' });
  fireEvent.mouseDown(wheel, { clientY: 100 });
  fireEvent.mouseMove(wheel, { clientY: 300 });
  fireEvent.mouseUp(wheel, { clientY: 300 });
  await settle();
  expect(asked).toEqual([]);
});

it('charts the week, which it loads once, and never shows a late week under another', async () => {
  // Runs 120 minutes from 23:00 to 01:00, so it belongs to two days. Its `finish` is the text '1',
  // which has to count as done like `true`.
  const night = task('夜读', { startTime: '23:00', continueTime: 120, finish: '1' });
  const app = await openPlanner({ [monday]: [night, task('待定', { startTime: '' })] });
  for (const name of ['切换视图', '表格视图']) await app.tap(name);
  app.screen.getByText('2 项任务 · 已完成 1 项');
  app.screen.getByText('未定时间');
  app.asked.length = 0;
  // This is the part after midnight, listed under Tuesday. Its details still give the whole span
  // from the evening before.
  await app.tap('00:00 夜读，已完成');
  app.screen.getByText('3 月 9 日 23:00 – 3 月 10 日 01:00');
  await app.tap('关闭');
  expect(screenText(app.screen.getByLabelText('当天安排'))).toMatch(/3 月 10 日 · 周二.*跨日延续/);
  expect(app.asked).toEqual([]);

  app.delay('getStuThisWeekData', 1000);
  fireEvent.keyDown(app.screen.getByLabelText('选择日期'), { key: 'PageUp' });
  await app.settle();
  // The old week's tasks must go at once and not stand under the new dates until the delayed
  // response comes.
  expect(app.screen.queryAllByRole('button', { name: /夜读/ })).toEqual([]);
  await app.tap('回到今天');

  app.answerOnce('getStuThisWeekData', refused);
  fireEvent.keyDown(app.screen.getByLabelText('选择日期'), { key: 'PageDown' });
  await app.settle();
  app.screen.getByText('排期加载失败，请重试');
  app.delay('getStuThisWeekData', 1000);
  await app.tap('重试');
  // Leaves the other week while its retry is under way. When that response arrives a second later,
  // the present week has to remain.
  await app.tap('回到今天');
  await app.pass(1000);
  app.screen.getByText('2 项任务 · 已完成 1 项');
});

it('asks nothing for a guest, and offers the sign-in', async () => {
  const app = await openPlanner({}, { signedIn: undefined });
  await app.tap('新增任务');
  app.screen.getByText('请登录后才能使用该功能！');
  for (const name of ['取消', '切换视图', '表格视图']) await app.tap(name);
  app.screen.getByText('登录后查看你的学习安排');
  // Covers the day view and the chart: without an account neither sends a request.
  expect(app.asked).toEqual([]);
});
