/*
 * Runs the message centre as a user would: a test opens the app against a simulated service, taps
 * by visible text, and then compares the rows, the red dot, the page on top of the stack or the
 * requests that were made. `listen` records matching requests and can answer them in place of the
 * service; its `answer` has to be given to `open`, and a result of undefined leaves the request to
 * the service. Records changed in the store after the start reach the screen only when the app
 * asks again, so such tests leave and return, or tap a filter anew.
 */
import { allowances } from '@server/exam/answering/allowance';
import { tutors } from '@server/exam/answering/answerChats';
import type { RecordStore } from '@server/records';
import { chatMessages } from '@server/system/chat';
import { notices, type Notice } from '@server/system/notices';
import { listen } from '@tests/listen';
import { openApp, student, teacher, type App, type AppOptions } from '@tests/openApp';
import { screenText } from '@tests/screenText';
import { describe, expect, it, vi } from 'vitest';
import { readUser } from '@/api/user';
import { deviceState } from '@/platform/simulated/device';
import { storage } from '@/platform/storage';
import { back, push, switchTab } from '@/shell';
import { parseJson } from '@/utils/json';

const at = '/pages/messageList/messageList';
const formerMember = '13800000005';

/**
 * The options come last, so a test can replace the student with another user, with nobody, or
 * start on another tab.
 */
const open = (options: AppOptions = {}) => openApp({ at, signedIn: student, ...options });
/**
 * A row becomes one line with its parts separated by bars, such as "未读 | 课程提醒 | 06:05".
 * `unreadRows` relies on the unread mark being its first part.
 */
const rows = ({ screen }: App) => screen.queryAllByRole('listitem').map(screenText);
const unreadRows = (app: App) => rows(app).filter((row) => row.startsWith('未读'));
const hasDot = ({ shell }: App) => shell.tabBar.dots.has(2);
const top = ({ shell }: App) => shell.stack.value.at(-1);
const topPage = (app: App) => top(app)?.route.split('/').at(-1);
/**
 * Objects travel between pages as JSON in the query, so they are parsed before they are compared.
 */
const argument = (app: App, name: string) => parseJson(top(app)?.query[name]);
/**
 * A function and not a constant, because the body of a `Response` can be read only once. The HTTP
 * status stays 200; the refusal is in the `code` of the body.
 */
const refusal = () => Response.json({ code: 500 });

/**
 * Holds a request open until the test calls `send`. The promise runs its callback at once, so
 * `send` is already the real resolver when this function returns.
 */
function lateReply() {
  let send: (reply: Response) => void = () => {};
  const reply = new Promise<Response>((resolve) => (send = resolve));
  return { reply, send: (data: unknown) => send(Response.json({ code: 200, data })) };
}

/** An account without conversations, and with this one unread notice. */
async function openWithNotice(notice: Partial<Notice>, options: AppOptions & { user?: object } = {}) {
  const app = await open({
    signedIn: '13800000004',
    // The given notice is spread last and overrides the defaults. In these records `isRead: 1`
    // means unread.
    records: (store: RecordStore) =>
      store.of(notices).add({
        ...{ userOpenid: 'qrv100004', type: 2, msgTitle: '通知', msg: '请查看', isRead: 1, isShow: 1 },
        ...{ toPage: '', pageParam: null, createTime: '2026-03-09 07:00:00', ...notice },
      }),
    ...options,
  });
  // The stored user is changed after the app has started. That is early enough, because
  // `openNotice` reads the user type and permissions at the time of the tap.
  storage.set('user', JSON.stringify({ ...readUser(), ...options.user }));
  return app;
}

describe('the list', () => {
  it('merges notices and conversations, newest first, and marks what is unread', async () => {
    const app = await open();
    // These neighbours come from the three different sources: a chat, a notice and a tutor's
    // session. Their falling times show that the sources were sorted together and not put one
    // after the other.
    expect(rows(app).slice(2, 5)).toEqual([
      expect.stringMatching(/^未读 \| 批改老师@顾老师 \| 06:53 \| 每段先引原文.*删除/),
      expect.stringMatching(/^未读 \| 课程提醒 \| 06:05/),
      expect.stringMatching(/^未读 \| 答疑老师@周老师 \| 05:05 \| [^|]*$/),
    ]);
    // The student's own picture is unread only for the teacher.
    expect(rows(app)).toContainEqual(expect.stringMatching(/^批改老师@周老师 \| 03-06 \| \[图片\]/));
    expect(hasDot(app)).toBe(true);
  });

  // After a deletion the service's later rows move up by one, so the first row of page 2 slips
  // onto page 1. A list that just asked for page 2 next would miss it.
  it('loses no row when one is deleted between two pages', async () => {
    const pages = listen('pageByAppAllMsg');
    const app = await open({ answer: pages.answer });
    await app.tap(/^删除：课程提醒 06:05/);
    await app.tap('确定');
    while (app.screen.queryByText('加载更多')) await app.tap('加载更多');
    expect(rows(app)).toHaveLength(17);
    expect(app.screen.queryByText(/21 天打卡/)).toBeNull();
    // The counts 2 and 1 are those of an earlier response. The first request sends 1 and 1, so
    // this also shows that `known` is carried on.
    expect(pages.bodies.at(-1)).toEqual({
      page: 2,
      size: 12,
      msgPages: 2,
      ansPages: 1,
      userOpenid: 'qrv100001',
    });
  });

  it('opens on the filter that another page has named, once; its tile leads back to everything', async () => {
    const app = await open({ stored: { msgNavType: 'jobChat' } });
    // The stored filter is removed as soon as it has been used. The four rows after the return
    // therefore come from the page's own state.
    expect([rows(app).length, storage.get('msgNavType')]).toEqual([4, undefined]);
    await switchTab('/pages/practiceNew/practiceNew');
    await switchTab(at);
    await app.settle();
    expect(rows(app)).toHaveLength(4);
    // Tapping the filter that is already on turns it off, which brings back the merged list.
    await app.tap('对话消息');
    expect(rows(app)).toHaveLength(13);
  });

  it('stays with the filter that was tapped last, however late the others answer', async () => {
    const late = lateReply();
    const app = await open({ answer: listen('aiAnswerQueTeacher/getByOpenid', () => late.reply).answer });
    await app.tap('在线答疑');
    await app.tap('对话消息');
    // The tutors' reply arrives when the chats are already chosen. It belongs to the list of
    // another filter, so it must change neither the pressed tile nor the rows.
    late.send(null);
    await app.pass(100);
    expect(app.screen.getByRole('button', { pressed: true }).textContent).toContain('对话消息');
    expect(rows(app)).toHaveLength(4);
  });

  it('sends a tutor to the workbench', async () => {
    const app = await open({ signedIn: teacher });
    await app.tap('在线答疑');
    expect(argument(app, 'tch')).toMatchObject({ tchOpenid: 'qrv100002', tchName: '周老师' });
    await app.userBack();
    // For a tutor the tile is a link and not a filter, so none is pressed after the return.
    expect(app.screen.queryByRole('button', { pressed: true })).toBeNull();
  });

  it('asks nothing for a guest', async () => {
    // The paths of the message centre contain "/api/", so a request for its rows would appear in
    // `heard`.
    const calls = listen('/api/');
    const app = await open({ signedIn: undefined, answer: calls.answer });
    app.screen.getByRole('button', { name: '去登录' });
    await app.tap('在线答疑');
    app.screen.getByText('暂无其他消息');
    expect(calls.heard).toEqual([]);
  });

  it('says that it failed, not that there is nothing', async () => {
    const app = await open({ answer: listen('pageByAppAllMsg', refusal).answer });
    app.screen.getByText('加载失败，请重试');
    expect(app.screen.queryByText('暂无其他消息')).toBeNull();
  });
});

describe('the red dot', () => {
  it('goes with the last unread notice, read or deleted', async () => {
    const app = await openWithNotice({});
    await app.tap('请查看');
    expect([hasDot(app), unreadRows(app)]).toEqual([false, []]);

    // Makes the notice unread again in the store alone. The app does not notice until the tab is
    // left and shown again, which the next steps do. Deleting the notice while it is unread must
    // then take its share off the dot's count.
    for (const { id } of app.service.store.of(notices).where())
      app.service.store.of(notices).change(id, { isRead: 1 });
    await switchTab('/pages/practiceNew/practiceNew');
    await switchTab(at);
    await app.settle();
    expect(hasDot(app)).toBe(true);
    await app.tap(/^删除/);
    await app.tap('确定');
    expect([hasDot(app), rows(app)]).toEqual([false, []]);
  });

  it.each<PageRoute>([
    '/pages/index/index',
    '/pages/essayCorrect/essayCorrect',
    '/pages/practiceNew/practiceNew',
    '/pages/my/my',
  ])('comes with a new notice when the tab %s shows again', async (tab) => {
    const seenPopUp = { popSystemClass: '{"today":"2026-03-09","showNum":1}' };
    const app = await open({ at: tab, stored: seenPopUp });
    await app.pass(500);
    await switchTab(at);
    await app.settle();
    await app.tap('全部已读');
    await switchTab(tab);
    // The dot has been cleared by now, and another page covers the tab. When `back` uncovers it,
    // the tab has to ask for the unread count again, although it was never switched.
    await push('/pages/orderList/orderList');
    await app.settle();
    expect(hasDot(app)).toBe(false);

    const stored = app.service.store.of(notices);
    for (const { id } of stored.where({ userOpenid: 'qrv100001' })) stored.change(id, { isRead: 1 });
    await back();
    await app.settle();
    expect(hasDot(app)).toBe(true);
  });

  it('stays, with the row, while the service refuses', async () => {
    // `markNoticeRead` and `hideNotice` call the same path, so this one refusal meets both the tap
    // and the deletion.
    const app = await openWithNotice({}, { answer: listen('updateById', refusal).answer });
    await app.tap('请查看');
    await app.tap(/^删除/);
    await app.tap('确定');
    app.screen.getByText('删除失败，请稍后再试！');
    expect([hasDot(app), unreadRows(app).length]).toEqual([true, 1]);
  });

  it('goes when the last of the three filters is marked read', async () => {
    const app = await open();
    const dots = [];
    // The dot stands for all three kinds together. It stays after the chats and after the tutors'
    // sessions are read, and goes with the notices.
    for (const filter of ['对话消息', '在线答疑', '系统通知']) {
      await app.tap(filter);
      // Makes sure that the filter had something to mark; otherwise the empty result below would
      // prove nothing.
      expect(unreadRows(app)).not.toEqual([]);
      await app.tap('全部已读');
      expect(unreadRows(app)).toEqual([]);
      dots.push(hasDot(app));
    }
    expect(dots).toEqual([true, true, false]);
  });

  it('goes with "全部已读" on everything, which is sent once at a time and again after a failure', async () => {
    const late = lateReply();
    // The first request gets the late reply. Later ones get undefined from the mock, so the
    // service answers them.
    const marks = listen('updateIsReadStatus', vi.fn().mockReturnValueOnce(late.reply));
    const app = await open({ answer: marks.answer });
    await app.tap('全部已读');
    await app.tap('全部已读');
    // The code is 200 here, but `confirmed` takes `false` as data for a failure. The six rows must
    // stay unread, and the next tap must send again.
    late.send(false);
    await app.pass(100);
    expect([marks.heard.length, unreadRows(app).length]).toEqual([1, 6]);
    await app.tap('全部已读');
    expect([hasDot(app), unreadRows(app)]).toEqual([false, []]);
  });
});

describe('a notice', () => {
  // `ifFree` is 1 by default, so the enrolment is checked unless a test passes 0.
  const course = (courseId: number, ifFree = 1) => ({ courseId, stuCode: 'abc', ifFree });
  const myCorrect = '/pages/systemBg/myCorrect/myCorrect';
  const staff = { userType: 3 };

  // A row holds the notice, the changes to the user, and the page on top afterwards; "messageList"
  // means that the tap led nowhere. The notice counts as read even then. Staff with `jobCheck`
  // alone cannot follow "作业审核通知", which asks for `jobCorrect`, while a title without a key needs
  // no permission.
  it.each<[Partial<Notice>, object, string]>([
    [{ type: 3, pageParam: course(201) }, {}, 'courseDetails'],
    [{ type: 3 }, {}, 'messageList'],
    [{ type: 4, pageParam: course(201) }, {}, 'courseDetails'],
    [{ type: 7, toPage: '/pages/essayCorrect/lookJobs/lookJobs' }, {}, 'lookJobs'],
    [{ type: 7, toPage: '/pages/webview/webview?url=https://example.com' }, {}, 'messageList'],
    [{ type: 7, toPage: 'pages/webview/webview?url=https://example.com' }, {}, 'messageList'],
    [{ type: 7, toPage: '/pages/appUpdate/appUpdate?obj={}' }, {}, 'messageList'],
    [{ type: 7, toPage: '/pages/systemBg/jobsPay/jobsPay' }, staff, 'messageList'],
    [{ type: 7, toPage: myCorrect }, {}, 'messageList'],
    [{ type: 7, toPage: myCorrect }, staff, 'myCorrect'],
    [
      { type: 7, toPage: myCorrect, msgTitle: '作业审核通知' },
      { ...staff, appAuth: ['jobCheck'] },
      'messageList',
    ],
    [
      { type: 7, toPage: myCorrect, msgTitle: '作业审核通知' },
      { ...staff, appAuth: ['jobCorrect'] },
      'myCorrect',
    ],
    [
      { type: 7, toPage: myCorrect, msgTitle: '作业批改完成通知' },
      { ...staff, appAuth: ['jobCheck'] },
      'myCorrect',
    ],
    [{ type: 8 }, { userType: '4' }, 'messageList'],
    [{ type: 8 }, staff, 'jobTransferRecord'],
    [{ type: 9 }, {}, 'myContract'],
  ])('%j for %j is read and leads to %s', async (notice, user, page) => {
    const app = await openWithNotice(notice, { user });
    await app.tap('请查看');
    expect([topPage(app), hasDot(app)]).toEqual([page, false]);
  });

  it('opens the classroom of a course that the student has', async () => {
    const app = await open();
    await app.tap(/更新了数列一章/);
    // The same course 201 leads to `courseDetails` in the table above, where the user is not
    // enrolled.
    expect([topPage(app), top(app)?.query]).toEqual(['classroomDetail', { id: '201' }]);
  });

  it('stays unread when the enrolment could not be checked', async () => {
    const { answer } = listen('getUserRecord', refusal);
    const app = await openWithNotice({ type: 3, pageParam: course(201) }, { answer });
    await app.tap('请查看');
    // A failed check is no answer about the enrolment, so the notice stays unread and can be
    // tapped again.
    expect([topPage(app), unreadRows(app).length]).toEqual(['messageList', 1]);
  });

  it('opens a free live class until the end of its day', async () => {
    const rooms = () => deviceState().calls.filter(({ name }) => name === 'startLiveEETemplateWithCode');
    // The last second still counts, because the limit is passed only when the time is later than
    // 23:59:59. The second added further down takes the clock beyond it.
    const app = await openWithNotice({ type: 4, pageParam: course(102, 0) }, { now: '2026-03-09 23:59:59' });
    await app.tap('请查看');
    // The player is loaded by a dynamic import, so the call to the device is there only once that
    // import has settled.
    await vi.dynamicImportSettled();
    expect(rooms()).toHaveLength(1);
    await app.userBack();
    await app.pass(1000);
    await app.tap('请查看');
    app.screen.getByText('当前直播已结束');
    expect(rooms()).toHaveLength(1);
  });
});

describe('a conversation', () => {
  it('opens without its last message', async () => {
    const app = await open();
    await app.tap('批改老师@顾老师');
    expect(argument(app, 'sessionInfo')).toMatchObject({
      sessionIds: 'chat-1',
      fromName: '林知夏',
      toCid: '',
    });
    expect(argument(app, 'sessionInfo')).not.toHaveProperty('detailDao');
  });

  it('is gone when deleted, until the other side writes again', async () => {
    const app = await open({ stored: { msgNavType: 'jobChat' } });
    // The first tap turns the active filter off and the second turns it on again, which loads the
    // chats anew.
    const reopen = async () => {
      await app.tap('对话消息');
      await app.tap('对话消息');
    };
    await app.tap(/^删除：批改老师@顾老师/);
    await app.tap('确定');
    await reopen();
    expect(rows(app)).toHaveLength(3);

    const messages = app.service.store.of(chatMessages);
    const last = messages.find({ sessionIds: 'chat-1' });
    // A copy of an existing message with other words plays the part of the other side. It belongs
    // to the same session, so the deleted conversation has to return.
    if (last) messages.add({ ...last, content: '改好了吗？' });
    await reopen();
    app.screen.getByText('改好了吗？');
  });

  it('with a tutor is begun once by a member, however often they tap', async () => {
    const late = lateReply();
    const draws = listen('getRandomSubjectOne', () => late.reply);
    const app = await open({ stored: { msgNavType: 'answerChat' }, answer: draws.answer });
    await app.tap('答疑老师@逻辑老师');
    // The draw for the first tap is still open, so this second one must not draw another tutor.
    await app.tap('答疑老师@逻辑老师');
    late.send({ tchOpenid: 'qrv100006', tchName: '顾老师', ifShow: 1 });
    await app.pass(100);
    expect(draws.heard).toEqual(['getRandomSubjectOne subject=逻辑']);
    const begun = { toOpenid: 'qrv100006', subject: 'logic', ifShow: 1, ifNew: false, role: 'stu' };
    expect(argument(app, 'sessionInfo')).toMatchObject(begun);
    await back();
    await app.settle();
    // Takes the name between "@" and the next space. The new conversation has replaced the
    // placeholder "逻辑老师", so there are still two rows.
    expect(rows(app).map((row) => /@([^ ]+)/.exec(row)?.[1])).toEqual(['顾老师', '周老师']);
  });

  it('with a tutor goes on for a member', async () => {
    const app = await open();
    await app.tap('答疑老师@周老师');
    expect(topPage(app)).toBe('stuChat');
    expect(argument(app, 'sessionInfo')).toMatchObject({
      sessionIds: 'answer-1',
      isTopic: 'topic-1',
      ifShow: 0,
    });
  });

  it('with a tutor is not refused to a member whose allowance failed to load', async () => {
    let isDown = true;
    // While `isDown` holds, the allowance cannot be read. Afterwards undefined passes the request
    // on to the service.
    const { answer } = listen('aiAnswerQueAuth/getByOpenid', () => (isDown ? refusal() : undefined));
    const app = await open({ stored: { msgNavType: 'answerChat' }, answer });
    await app.tap('答疑老师@逻辑老师');
    app.screen.getByText('网络异常，请稍后重试');
    // The failure must not be remembered as a missing allowance: the next tap asks again and opens
    // the chat.
    isDown = false;
    await app.tap('答疑老师@周老师');
    expect(topPage(app)).toBe('stuChat');
  });

  it('with a tutor can only be read once the membership has run out', async () => {
    const app = await open({ signedIn: formerMember, stored: { msgNavType: 'answerChat' } });
    // Checks the starting point: this account does have an allowance record, but of type 0.
    expect(app.service.store.of(allowances).find({ userOpenid: 'qrv100005' })?.type).toBe(0);
    await app.tap('答疑老师@数学老师');
    app.screen.getByText('抱歉TAT，您暂时还没有人工答疑的权限哦');
    await app.tap('答疑老师@顾老师');
    // A conversation that can only be read is passed on as `session_info`, whereas one that goes
    // on uses `sessionInfo`.
    expect(argument(app, 'session_info')).toMatchObject({ sessionIds: 'answer-2', subject: 'logic' });
  });

  it('can only be read while its subject has no tutor', async () => {
    // The tutors are removed before the app starts. A placeholder then has nothing to open and
    // gives a message, while an existing conversation still opens as history.
    const records = (store: RecordStore) => [1, 2].map((id) => store.of(tutors).remove(id));
    const app = await open({ stored: { msgNavType: 'answerChat' }, records });
    await app.tap('答疑老师@逻辑老师');
    app.screen.getByText('暂时还没有该类型的教师');
    expect(topPage(app)).toBe('messageList');
    await app.tap('答疑老师@周老师');
    expect(topPage(app)).toBe('chatDetailHistory');
  });
});
