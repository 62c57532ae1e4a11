// The staff pages that change enrolments, memberships, exam records and score estimates.
import { paperRecords } from '@server/exam/papers/paperRecords';
import { enrolments } from '@server/plan/enrolment';
import { members } from '@server/plan/supervisor/members';
import { fireEvent, within } from '@testing-library/dom';
import { listen } from '@tests/listen';
import { loseReply } from '@tests/loseReply';
import { administrator, openApp, teacher, type App, type AppOptions } from '@tests/openApp';
import { describe, expect, it, vi } from 'vitest';
import { toolRoute } from '@/features/staff/staffPages';

/**
 * The administrator is only the default; a test that needs a teacher passes its own `signedIn`.
 */
const open = (tool: string, options: AppOptions = {}) =>
  openApp({ at: toolRoute(tool), signedIn: administrator, ...options });

/**
 * The service must know this account, yet hold neither enrolments nor a membership for it at the
 * start.
 */
const newcomer = '13800000101qrv';
/**
 * The query itself throws when nothing matches, and it accepts a text that appears several times.
 */
const shows = ({ screen }: App, text: string | RegExp) => expect(screen.getAllByText(text)).toBeTruthy();
/**
 * The `query` form returns an empty list where `get` would throw, so a count of 0 can be tested.
 */
const rowCount = ({ screen }: App) => screen.queryAllByText(/^用户：/).length;
/**
 * The refusal is in the body only; the HTTP status stays 200. A new response is built for each
 * call because a body can be read only once.
 */
const refusal = (msg = '') => Response.json({ code: 500, msg, data: null });

/**
 * For texts that several rows share. A text that is nowhere in `place` makes the query throw, so
 * the tap cannot be skipped silently.
 */
async function tapFirst(app: App, text: string, place: HTMLElement = document.body): Promise<void> {
  within(place).getAllByText(text)[0]?.click();
  await app.settle();
}

it.each(['courseCheck', 'examUserRecord', 'guessScoreData'])('%s refuses a teacher', async (tool) => {
  shows(await open(tool, { signedIn: teacher }), '您没有该功能的权限,请联系管理员处理');
});

// The enrolment page appears twice because its form for adding and its form for editing must each
// keep their input.
it.each([
  ['courseCheck', '添加用户', '备注'],
  ['courseCheck', '操作', '备注'],
  ['guessScoreData', '操作', '备注'],
  ['AISupervisorUser', '+ 新增会员', '用户 openid *'],
  ['AIAnswerQueAuth', '添加用户', '用户openid'],
  ['queCheck', '查看', '你的核查意见'],
])('%s keeps what was typed after "%s", until it is given up', async (tool, opener, field) => {
  const app = await open(tool);
  const typed = '待核实'.repeat(100);
  await tapFirst(app, opener);
  await app.type(field, typed);
  // The mask is taken to be the dialog's parent. Pressing and clicking it imitates a tap outside
  // the dialog, which must ask before it closes anything.
  const mask = app.screen.getByRole('dialog').parentElement ?? document.body;
  fireEvent.mouseDown(mask);
  fireEvent.click(mask);
  await app.settle();
  await app.tap('继续编辑');
  // Loading the app again shows that the text outlives the page and is not merely held in memory.
  await app.reload();

  await tapFirst(app, opener);
  expect(app.screen.getByLabelText(field)).toHaveProperty('value', typed);
  await app.userBack();
  await app.tap('放弃');
  await tapFirst(app, opener);
  // The field need not be empty now, since a form for editing may show the stored value again.
  expect(app.screen.getByLabelText(field)).not.toHaveProperty('value', typed);
});

describe('enrolments', () => {
  it('forgets a cancelled edit, and steps back when the last page has been emptied', async () => {
    const app = await open('courseCheck');
    await app.tap('下一页');
    await app.tap('未审核');
    await app.tap('下一页');
    await tapFirst(app, '操作');
    await app.type('用户', 'somebody');
    await app.tap('取消');
    await app.tap('放弃');
    expect(app.screen.queryByText(/somebody/)).toBeNull();

    // The last page starts with three waiting rows, and each approval takes one off this list. The
    // third empties the page, so the page before it appears with its full ten.
    for (const left of [2, 1, 10]) {
      await tapFirst(app, '操作');
      await app.tap('修改');
      expect(rowCount(app)).toBe(left);
    }
    await app.tap('下一页');
    shows(app, '当前已经是最后一页了');
  });

  it('keeps the input after a refusal and a lost response, and adds a package once', async () => {
    let isLossy = false;
    // Made before `app` exists, which works because `app` is read only inside the arrow function.
    const lose = loseReply('addBatch', () => app);
    const app: App = await open('courseCheck', {
      answer: (request) => (isLossy ? lose(request) : undefined),
    });
    await app.tap('添加用户');
    await app.type('用户', 'nobody');
    await app.tap('确认');
    shows(app, '请先选择课程！');
    for (const control of ['选择课程', '套课', '真题冲刺班', '确认']) await app.tap(control);
    shows(app, '该用户不存在，请核对openid');

    await app.type('用户', ` ${newcomer} `);
    // The reply is lost only from here on, so that "nobody" above got a real refusal from the
    // service.
    isLossy = true;
    await app.tap('确认');
    await app.screen.findByText(/操作结果未确认/);
    await app.settle();
    await app.tap('确认');
    shows(app, '添加成功');
    // The package brings three enrolments. Had the repeat after the lost reply been stored as
    // well, there would be six. The name matches without the spaces that were typed around it.
    expect(app.screen.getAllByText(`用户：${newcomer}`)).toHaveLength(3);
    expect(app.service.store.of(enrolments).where({ userOpenid: newcomer })).toHaveLength(3);
  });

  it('does not delete an enrolment that a colleague has approved meanwhile', async () => {
    const app = await open('courseCheck');
    await app.tap('未审核');
    await tapFirst(app, '操作');
    const records = app.service.store.of(enrolments);
    const waiting = records.where({ checkStatus: '未审核' });
    // Changes the store directly, so the open dialog still shows the enrolment as waiting.
    for (const { id } of waiting) records.change(id, { checkStatus: '审核通过' });
    for (const control of ['删除', '确定']) await app.tap(control);
    shows(app, '内容已在别处修改，请确认后再操作');
    expect(waiting.every(({ id }) => records.get(id))).toBe(true);
    // The list has loaded again, and nothing is left waiting in it.
    expect(rowCount(app)).toBe(0);
  });

  it('are approved while an earlier response hangs, which closes no other dialog when it arrives', async () => {
    // Only the first update hangs; later ones go to the service as usual. `hang` and `success` are
    // declared below, but are needed only when a request arrives.
    const late = listen('updateById', () => (late.heard.length > 1 ? undefined : hang()));
    const hang = () => new Promise<Response>((resolve) => setTimeout(() => resolve(success), 30_000));
    const success = Response.json({ code: 200, data: true });
    const app = await open('courseCheck', { answer: late.answer });
    await app.tap('未审核');
    await tapFirst(app, '操作');
    await app.tap('修改');
    await app.tap('取消');
    await tapFirst(app, '操作');
    await app.tap('修改');
    shows(app, '修改成功');
    await tapFirst(app, '操作');
    await app.type('备注', '待核实');
    // The first update's success arrives now, while a different dialog is open. Closing that one
    // would lose the remark just typed.
    await app.pass(30_000);
    expect(app.screen.getByLabelText('备注')).toHaveProperty('value', '待核实');
  });

  it('does not choose a package without courses', async () => {
    const data = { records: [{ id: 1, name: '空套课' }], pages: 1 };
    const app = await open('courseCheck', {
      answer: listen('pageByWeb', () => Response.json({ code: 200, data })).answer,
    });
    for (const control of ['添加用户', '选择课程', '套课', '空套课']) await app.tap(control);
    shows(app, '该套课暂未关联相关课程，请先关联课程！');
    // The chooser is still open, so another package can be picked.
    shows(app, '课程列表');
  });
});

describe('members', () => {
  // The member at the top of the list, whom the first "查看" opens.
  const first = '13800000124qrv';

  async function chooseLogic(app: App): Promise<void> {
    // The prompt is the same in the group of each subject, so the search is limited to the logic
    // group.
    await tapFirst(app, '选择绑定的课程，不绑定请留空', app.screen.getByRole('group', { name: '逻辑课程' }));
    await app.tap('管综逻辑基础班');
  }

  it('tells a refusal from an existing member, and adds one with a single course', async () => {
    const additions = listen('addVip');
    const app = await open('AISupervisorUser', { signedIn: teacher, answer: additions.answer });
    async function add(userOpenid: string): Promise<void> {
      await app.type('用户 openid *', userOpenid);
      await app.tap('确认新增');
    }
    await app.tap('+ 新增会员');
    await add('nobody');
    // Without a course the page's own check answers, before the unknown account matters.
    shows(app, '至少绑定一个科目课程');
    await chooseLogic(app);
    await add('nobody');
    shows(app, '该用户不存在，请核对openid');
    await add('qrv100004');
    shows(app, '用户已存在');

    // The answer about an existing member closed the form, so it is opened afresh and the course
    // chosen again.
    await app.tap('+ 新增会员');
    await chooseLogic(app);
    await add(newcomer);
    shows(app, newcomer);
    // The subject without a course is sent as an explicit null.
    expect(additions.bodies.at(-1)).toMatchObject({ mathCourseId: null, logicCourseId: 203 });
  });

  it("changes a member's courses after a confirmation, and leaves the chooser open after a failure", async () => {
    let refuses = true;
    const app = await open('AISupervisorUser', {
      answer: listen('addSubjectCourse', () => (refuses ? refusal() : undefined)).answer,
    });
    await tapFirst(app, '查看');
    for (const control of ['管综数学基础班', '管综数学真题精讲', '确定']) await app.tap(control);
    shows(app, '加载失败');
    refuses = false;
    // The course is tapped without opening the chooser first, which works only if the refusal left
    // it open.
    for (const control of ['管综数学真题精讲', '确定', '清除逻辑课程', '确定']) await app.tap(control);
    shows(app, '删除课程成功');
    // The array must match in length too, so the logic course is really gone and only the new
    // mathematics course remains.
    expect(app.service.store.of(members).find({ userOpenid: first })?.subjectDaos).toMatchObject([
      { courseId: 202 },
    ]);

    for (const control of ['删除会员', '确定']) await app.tap(control);
    shows(app, '删除成功');
    expect(app.screen.queryByText(first)).toBeNull();
  });

  it('lists the tab that was tapped last, however late an earlier response comes', async () => {
    let isSlow = false;
    const data = { records: [{ id: 99, userOpenid: 'late', isVip: 1 }], pages: 1 };
    // The third argument of `setTimeout` is handed to `resolve`, so the reply arrives after two
    // seconds.
    const late = () =>
      new Promise<Response>((resolve) => setTimeout(resolve, 2000, Response.json({ code: 200, data })));
    const app = await open('AISupervisorUser', {
      answer: listen('pageByItems', () => (isSlow ? late() : undefined)).answer,
    });
    isSlow = true;
    await tapFirst(app, '会员中');
    // The flag is read when a request is made, so only the request of the first tab is slow.
    isSlow = false;
    await app.tap('已关闭');
    await app.pass(2000);
    // The late reply holds one member. Ten rows of the closed tab show that it was ignored.
    expect(app.screen.getAllByText('重新开通')).toHaveLength(10);
  });

  it('does not replace a course that is no longer the one on screen, and shows what is bound now', async () => {
    const app = await open('AISupervisorUser');
    await tapFirst(app, '查看');
    const records = app.service.store.of(members);
    const { id = 0, subjectDaos = [] } = records.find({ userOpenid: first }) ?? {};
    const left = subjectDaos.filter(({ subject }) => subject === '逻辑');
    // Takes the mathematics course away in the store while the page still shows it.
    records.change(id, { subjectDaos: left });
    for (const control of ['管综数学基础班', '管综数学真题精讲', '确定']) await app.tap(control);
    shows(app, '数学课程已在别处更换，请确认后再修改');
    expect(app.screen.queryByText('清除数学课程')).toBeNull();
    // The refused change must not have written anything.
    expect(records.get(id)?.subjectDaos).toEqual(left);
  });

  it('copies an account id on a long press only', async () => {
    const app = await open('AISupervisorUser');
    const copy = vi.spyOn(navigator.clipboard, 'writeText');
    for (const ms of [100, 600]) {
      fireEvent.pointerDown(app.screen.getByText(first));
      await app.pass(ms);
      fireEvent.pointerUp(app.screen.getByText(first));
      await app.settle();
    }
    // The press of 100 ms copies nothing and the one of 600 ms copies once, so exactly one call is
    // expected.
    expect(copy.mock.calls).toEqual([[first]]);
  });
});

it('moves an exam record up from the next page only once another one is deleted', async () => {
  let refuses = true;
  const app = await open('examUserRecord', {
    answer: listen('removeById', () => (refuses ? refusal() : undefined)).answer,
  });
  // Reads the labels anew on each call, so the lists before and after a deletion can be compared.
  const shown = () => app.screen.getAllByRole('button', { name: /^删除：/ }).map((one) => one.ariaLabel);
  const before = shown();
  await app.tap('下一页');
  const [next] = shown();
  await app.tap('上一页');
  // The first round is refused and must leave the list as it was. The second removes the top
  // record, and the first one of the next page fills the gap at the end.
  for (const [told, left] of [
    ['删除失败，请稍后再试', before],
    ['删除成功', [...before.slice(1), next]],
  ] as const) {
    await tapFirst(app, '删除');
    await app.tap('确定');
    shows(app, told);
    expect(shown()).toEqual(left);
    refuses = false;
  }
});

it('drops an exam record that a colleague has deleted', async () => {
  const app = await open('examUserRecord');
  const [first] = app.service.store.of(paperRecords).where();
  // The record disappears from the store only; its row is still on the screen.
  app.service.store.of(paperRecords).remove(first?.id ?? 0);
  const subject = `${first?.userOpenid} ${first?.paperName}`;
  await app.tap(`删除：${subject}`);
  await app.tap('确定');
  shows(app, '记录不存在');
  // The row must go even though the service found nothing to delete.
  expect(app.screen.queryByRole('button', { name: `删除：${subject}` })).toBeNull();
});

describe('score estimates', () => {
  it('adds a remark to the history only when it has changed and was saved', async () => {
    let refuses = true;
    const history = listen('guessOperateHistory');
    const updates = listen('updateById', () => (refuses ? refusal() : undefined));
    const app = await open('guessScoreData', {
      // A request that the history listener does not answer is passed on to the update listener.
      answer: (request) => history.answer(request) ?? updates.answer(request),
    });
    await tapFirst(app, '操作');
    await app.type('备注', '已回访');
    await app.tap('修改');
    shows(app, '修改失败，请稍后再试');
    // A refused update must leave no trace in the history.
    expect(history.heard).toEqual([]);

    refuses = false;
    await app.tap('修改');
    await tapFirst(app, '操作');
    await app.tap('修改');
    // The second save did not change the remark, so only the first successful one is recorded.
    expect(history.bodies).toEqual([{ userOpenid: 'qrv100003', guessId: 45, remark: '已回访' }]);
  });

  it('keeps the filters after a deletion', async () => {
    const app = await open('guessScoreData');
    for (const control of ['选择学校', '查找', '海棠商学院']) await app.tap(control);
    // Choosing a school does not filter by itself; the rows change only after "查询".
    expect(rowCount(app)).toBe(20);
    await app.tap('查询');
    expect(rowCount(app)).toBe(9);
    await tapFirst(app, '操作');
    for (const control of ['删除', '确定']) await app.tap(control);
    // One fewer than the nine filtered rows. A load without the school would bring back a longer
    // list.
    expect(rowCount(app)).toBe(8);
  });
});
