/*
 * Opens the "my" tab in a test app with a simulated service, taps through it, and compares what
 * the screen, the storage and the service then hold. The first group covers what the tab loads at
 * each show and where its entries lead; the second covers the choice of an exam and the app
 * restart that follows a successful save. Replies are replaced, held back or failed through the
 * `answer` option, and a request for which it returns undefined goes on to the simulated service.
 */
import { askingAs } from '@server/asking';
import { enrolments } from '@server/plan/enrolment';
import { holdCall } from '@tests/holdCall';
import { listen } from '@tests/listen';
import { openApp, student, teacher, type App, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { screenText } from '@tests/screenText';
import { describe, expect, it, vi } from 'vitest';
import { changeUser, readUser } from '@/api/user';
import { storage } from '@/platform/storage';
import { switchTab } from '@/shell';

const at = '/pages/my/my';
const openTab = (options: AppOptions = {}) => openApp({ at, signedIn: student, ...options });
/**
 * Wraps `data` in a reply with code 200, so even `false` arrives as a completed call and not as a
 * failed one.
 */
const replying = (part: string, data: unknown) => listen(part, () => Response.json({ code: 200, data }));
const shown = () => screenText(document.body);
/**
 * The service gives the progress as a fraction: 0.57 is multiplied by 100 on reading and shows as
 * 57%.
 */
const watching = () => replying('userLookRecord', { courseId: 201, courseName: '系统班', schedule: 0.57 });

describe('the tab', () => {
  it('shows the student, and reads rank, totals and course at every show', async () => {
    const [ranks, course] = [listen('getUserStudyRecord'), watching()];
    const app = await openTab({ answer: (request) => ranks.answer(request) ?? course.answer(request) });
    expect(shown()).toMatch(
      /林知夏.*ID:qrv100001 \| 会计.*第\d+名.*\d+ \| 道 \| 累计做题 \| \d+%.*系统班 \| 已学习：57%/,
    );
    const copy = vi.spyOn(navigator.clipboard, 'writeText');
    await app.tap(/ID:qrv100001/);
    expect([outcome(app), copy.mock.calls]).toEqual(['复制成功', [['qrv100001']]]);
    await app.tap('设置');
    await app.userBack();
    // Opening the tab is the first show and coming back from the settings is the second, hence two
    // calls of each.
    expect([ranks.heard.length, course.heard.length]).toEqual([2, 2]);
  });

  it('takes over the name that was changed on another phone', async () => {
    const app = await openTab();
    const { id: userId, userOpenid } = readUser();
    const sent = { userId, userOpenid, avatar: '', nickName: '知夏' };
    // The change goes straight to the service, past the app, so the phone still has the old name
    // until the tab is shown again.
    await askingAs(app.service, student)('POST /system/api/sys/user/updateUserInfo', sent);
    await app.tap('设置');
    await app.userBack();
    // The new name is part of the old one, so finding it proves nothing by itself. The lookahead
    // also demands that the old name is gone.
    expect(shown()).toMatch(/^(?!.*林知夏).*知夏/);
  });

  it('asks nothing for a guest', async () => {
    const { heard, answer } = listen('/api/');
    await openApp({ at, answer });
    expect(shown()).toMatch(/立即登录.*---.*---.*---.*暂无课程/);
    expect(heard).toEqual([]);
  });

  it('keeps nothing of a student whose login has ended', async () => {
    const app = await openTab({ answer: watching().answer });
    await app.tap('设置');
    // Only the token is spoilt; the stored user stays until the service refuses a call. The
    // replaced course reply does not check the token, so "暂无课程" shows that the page drops the
    // course by itself.
    storage.set('token', 'ended');
    await app.userBack();
    expect(shown()).toMatch(/立即登录.*---.*---.*---.*暂无课程/);
    expect(storage.get('user')).toBeUndefined();
  });

  it('does not pass a failure off as "no course", and asks for the rank again', async () => {
    let isDown = true;
    // `isDown` is read at every request, so changing it below brings the service back without
    // reopening the app.
    const app = await openTab({ answer: () => (isDown ? new Response('', { status: 502 }) : undefined) });
    expect(shown()).not.toContain('暂无课程');
    isDown = false;
    await app.tap(/学习数据加载失败/);
    expect(shown()).toMatch(/第\d+名.*开始听课/);
  });

  it.each([
    [student, '我的地址', 'pages/shopList/myAddress/myAddress paths=1'],
    [student, '教师登录', '您没有权限登录'],
    [teacher, '教师登录', 'pages/systemBg/systemBg'],
    [undefined, '教师登录', '请先登陆'],
    [undefined, '批改记录', '请先登陆'],
    [undefined, '学习数据', '请先登陆哦~'],
    [undefined, '全部课程', 'pages/teach/myCourse/myCourse'],
  ])('answers %s on "%s" with %s', async (signedIn, name, expected) => {
    // An explicit `undefined` overrides the student that `openTab` sets by default, so those rows
    // run as a guest.
    const app = await openTab({ signedIn });
    await app.tap(name);
    expect(outcome(app)).toBe(expected);
  });

  it.each([
    ['审核通过', 'pages/teach/classroomDetail/classroomDetail id=201'],
    ['审核不通过', 'pages/teach/courseDetails/courseDetails id=201'],
  ] as const)('goes on with a course whose enrolment is %s', async (checkStatus, expected) => {
    const app = await openTab({ answer: watching().answer });
    const known = app.service.store.of(enrolments);
    // The course of the replaced reply is 201, so its enrolments in the store must carry the
    // status under test.
    for (const { id } of known.where({ courseId: 201 })) known.change(id, { checkStatus });
    await app.tap('开始听课');
    expect(outcome(app)).toBe(expected);
  });

  it('goes on in the classroom of a supervised course, in which the student is not enrolled', async () => {
    const app = await openTab();
    // The viewing is recorded at the service after the tab has loaded, so the app must reload to
    // learn of course 203.
    await askingAs(app.service, student)('POST /plan/api/teach/userLookRecord/add', { courseId: 203 });
    await app.reload();
    await app.tap('开始听课');
    expect(outcome(app)).toBe('pages/teach/classroomDetail/classroomDetail id=203');
  });
});

describe('the exam', () => {
  it('is asked of a new student once; a certificate needs no study mode', async () => {
    const { bodies, answer } = listen('updateById');
    const app = await openTab({
      at: '/pages/my/systemSet/systemSet',
      stored: { needEnterInfo: true },
      answer,
    });
    // The user must lack the exam before the tab is first shown, which is why the app starts on
    // the settings page.
    changeUser('qrv100001', { enterInfo: null });
    await switchTab(at);
    await app.settle();
    // A student without an exam gets no way to cancel. The flag is already gone before she
    // answers, so it cannot prompt a second time.
    expect(app.screen.queryByText('取消')).toBeNull();
    expect(storage.get('needEnterInfo')).toBeUndefined();
    await app.tap('下一步');
    expect(outcome(app)).toContain('请先填写报考专业哦!');
    // The second tap on the study mode takes the choice back, so the form still misses it.
    for (const name of ['MBA', '考研全日制', '考研全日制', '下一步']) await app.tap(name);
    expect(outcome(app)).toContain('请先填写学习方式哦!');
    for (const name of ['税务师证书', '下一步']) await app.tap(name);

    const enterInfo = { study: '', specialty: '税务师', school: '' };
    // One body in the list means that the two incomplete attempts above sent nothing.
    expect(bodies).toEqual([{ id: 1, enterInfo }]);
    expect([outcome(app), readUser().enterInfo, app.restarted()]).toEqual([
      '报考信息填写成功',
      enterInfo,
      false,
    ]);
    // The restart comes some time after the success message: not yet at the check above, but done
    // once this time has passed.
    await app.pass(1800);
    expect(app.restarted()).toBe(true);
  });

  it('can be left while its response is awaited, and then restarts the app only on this tab', async () => {
    // Does nothing until the request is made; `reply` then puts the resolver of the pending
    // response here.
    let respond = () => {};
    const reply = () =>
      new Promise<Response>((resolve) => (respond = () => resolve(Response.json({ code: 200, data: true }))));
    const app = await openTab({
      stored: { needEnterInfo: true },
      answer: listen('updateById', reply).answer,
    });
    for (const name of ['MBA', '下一步', '取消', '设置']) await app.tap(name);
    expect(outcome(app)).toContain('操作结果未确认');
    respond();
    await app.pass(3000);
    // The late response still updates the user, but the restart is held back while another page is
    // open. Returning to the tab lets it happen.
    expect([readUser().enterInfo?.specialty, app.restarted()]).toEqual(['MBA', false]);
    await app.userBack();
    await app.pass(1800);
    expect(app.restarted()).toBe(true);
  });

  it('is the one that the service has, whatever was chosen before the response', async () => {
    // The app is passed as a function because it is only assigned on the next line.
    const { answer, release } = holdCall('updateById', () => app);
    const app: App = await openTab({ answer });
    // Saves 审计, closes the form while the call is held, then reopens it and picks MPA without
    // confirming. The entry is still labelled 会计, since no response has come.
    for (const name of ['会计', '审计', '确定', '取消', '会计', 'MPA']) await app.tap(name);
    release();
    await app.settle();
    // The saved choice becomes the user's exam, while the unconfirmed one stays selected in the
    // open form.
    expect(readUser().enterInfo?.specialty).toBe('审计');
    expect(app.screen.getByRole('radio', { checked: true, name: 'MPA' })).toBeTruthy();
  });

  it('stays as it was when the service says no', async () => {
    const { bodies, answer } = replying('updateById', false);
    const app = await openTab({ answer });
    for (const name of ['会计', 'MEM', '确定']) await app.tap(name);
    // The study mode and the school go along unchanged, because the exam information is sent as a
    // whole.
    expect(bodies).toEqual([{ id: 1, enterInfo: { study: '全日制', specialty: 'MEM', school: '江城大学' } }]);
    expect(outcome(app)).toContain('报考信息填写失败，请检查网络');
    // Leaves enough time for a restart to show itself, had the refusal led to one.
    await app.pass(3000);
    expect(app.screen.getByRole('radio', { checked: true, name: 'MEM' })).toBeTruthy();
    expect([readUser().enterInfo?.specialty, app.restarted()]).toEqual(['会计', false]);
  });
});
