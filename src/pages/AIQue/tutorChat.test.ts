/*
 * Drives the app through its visible texts, first as a student on the message list and then as a
 * tutor on the workbench. The other party acts from outside the page, through `otherPhone` or a
 * request sent with `askingAs`. Faults enter through the `answer` option, which may reply in place
 * of the service, and through the socket and network switches. Results are then read from the
 * screen, from the service's stored rows and from the requests that `listen` has recorded.
 */
import { answerMessages, answerSessions, summarize } from '@server/exam/answering/answerChats';
import { answerRatings } from '@server/exam/answering/answerRatings';
import { askingAs } from '@server/asking';
import { bubbles, numbered, otherPhone, write } from '@tests/chatting';
import { holdCall } from '@tests/holdCall';
import { listen } from '@tests/listen';
import { loseReply } from '@tests/loseReply';
import { openApp, student, teacher, type App, type AppOptions } from '@tests/openApp';
import { screenText } from '@tests/screenText';
import { describe, expect, it, vi } from 'vitest';
import { uploadImage } from '@/api/upload';
import { addTutorSession } from '@/features/chat/conversationsApi';
import { openTutorChat } from '@/features/chat/openConversation';
import { addFile } from '@/platform/files';
import { setDevice } from '@/platform/simulated/device';
import * as sockets from '@/platform/sockets';
import { pages } from '@/shell';

/**
 * A refusal arrives with HTTP status 200 and says 500 only in its body. It is a function because
 * the body of a `Response` can be read just once, so each use needs a fresh one.
 */
const refusal = () => Response.json({ code: 500 });
/**
 * The store lists the newest message first. Reversing puts the rows in the order of the chat, so
 * `at(-1)` is the message stored last.
 */
const stored = ({ service }: App, sessionIds: string) =>
  service.store.of(answerMessages).where({ sessionIds }).reverse();
const rows = ({ screen }: App) => screen.queryAllByRole('listitem').map(screenText);

describe('the student', () => {
  const open = (options: AppOptions = {}) =>
    openApp({ at: '/pages/messageList/messageList', signedIn: student, ...options });

  /** Begins a conversation with the tutor who is away, as the AI's answer does. */
  async function askLogicTutor(app: App) {
    const queImg = await uploadImage(addFile(new File([new Uint8Array([0xff, 0xd8, 0xff])], 'a.jpg')));
    const session = await addTutorSession(
      { tchOpenid: 'qrv100006', tchName: '', avatar: '', ifShow: 1 },
      'logic',
    );
    // The photo goes in as `queImg` with the opening call, so it is the chat that sends it as the
    // first message. `settle` then lets that sending and the away note finish before a test goes
    // on.
    await openTutorChat(session, { ifShow: 1, queImg });
    await app.settle();
    return session;
  }

  it("gets the question's photo and the away note once, also after a failure and a reload", async () => {
    // Only the first request to store the note is refused. After that the mock returns undefined,
    // which leaves the request to the service.
    const notes = listen('ChatDetail/add', vi.fn().mockImplementationOnce(refusal));
    const app = await open({ answer: notes.answer });
    const session = await askLogicTutor(app);
    app.screen.getByRole('heading', { name: '顾老师（离线）' });
    await write(app, '一');
    await app.reload();
    await write(app, '二');
    const note: unknown = expect.stringMatching(/^你好，我是老师顾老师/);
    // The photo has no text, hence the empty string. The note stays ahead of 一 although its first
    // request failed, because a repeated attempt takes over the `createTimer` of the note on the
    // screen.
    expect(bubbles(app)).toEqual(['', note, '一', '二']);
    expect(stored(app, session.sessionIds)).toHaveLength(4);

    await app.pass(1000);
    const say = otherPhone(app, '13800000006', 'tutor');
    // Ten messages fill the newest page and push the note off it. Hearing the tutor also turns the
    // heading to online, whatever the stored state says.
    await say(session.sessionIds, ...numbered(10));
    app.screen.getByRole('heading', { name: '顾老师（在线）' });
    // The note is now on an earlier page, and the tutor's record still says "away".
    await app.userBack();
    await openTutorChat(session);
    await app.settle();
    await app.pass(1000);
    await write(app, '三');
    // The page of ten plus 三 makes eleven bubbles. `replyIfAway` puts no note on the screen here,
    // because `hasEarlier` says that one may lie on a page not yet loaded.
    expect(bubbles(app)).toEqual([...numbered(10), '三']);
  });

  it('can send the photo again after a dead line and a reload, and has no second copy of it', async () => {
    // The real function is taken out before the spy is set, since the replacement has to call it
    // and would otherwise reach the spy.
    const { openSocket } = sockets;
    vi.spyOn(sockets, 'openSocket').mockImplementationOnce((request) => ({
      ...openSocket(request),
      // Claims success but passes nothing on, so the app believes the photo has left while the
      // service has received nothing. Only the first socket behaves like this; later ones are
      // real.
      send: () => true,
    }));
    const app = await open();
    const { sessionIds } = await askLogicTutor(app);
    await app.pass(1000);
    await app.reload();
    await app.tap('未发送，点击重发');
    expect(stored(app, sessionIds).filter(({ type }) => type === 2)).toHaveLength(1);
  });

  it('still sends the photo when a text went out before the history could be read', async () => {
    let isDown = true;
    const app = await open({
      // The flag is read at each request, so clearing it below brings the history back without
      // opening the app again.
      answer: ({ url }) => (isDown && url.includes('pageByIds') ? refusal() : undefined),
    });
    const { sessionIds } = await askLogicTutor(app);
    isDown = false;
    await write(app, '第二步不懂');
    // The failed history leaves open whether the photo was already sent. Exactly one stored copy
    // shows that it was neither dropped nor sent twice.
    expect(stored(app, sessionIds).filter(({ type }) => type === 2)).toHaveLength(1);
  });

  it('has read a live reply on leaving, and can still come back', async () => {
    const app = await open({ stored: { msgNavType: 'answerChat' } });
    await app.tap('答疑老师@周老师');
    await otherPhone(app, teacher, 'tutor')('answer-1', '还有问题吗');
    await app.userBack();
    await app.screen.findByText('消息中心');
    await app.settle();
    expect(rows(app)[0]).toMatch(/^答疑老师@周老师.*还有问题吗/);
    await app.tap('答疑老师@周老师');
    await app.tap('结束');
    await app.tap('最小化');
    // Minimising leaves the chat page, so one page remains, but `endChat` is still 0 and the
    // conversation goes on.
    expect([pages().length, app.service.store.of(answerSessions).get(1)?.endChat]).toEqual([1, 0]);
  });

  it('ends and rates the conversation, and stays in it when ending fails', async () => {
    // Only the first attempt to end is refused. The second tap on the same button works because
    // the failure has left the dialog usable.
    const app = await open({
      answer: listen('ChatSession/updateById', vi.fn().mockImplementationOnce(refusal)).answer,
    });
    await app.tap('答疑老师@周老师');
    await app.tap('结束');
    await app.tap('结束对话');
    app.screen.getByText('结束失败，请稍后再试');
    await app.tap('结束对话');
    await app.tap('解答耐心');
    await app.tap('确定');
    expect(app.service.store.of(answerRatings).find({ sessionIds: 'answer-1' })).toMatchObject({
      serviceOpenid: 'qrv100002',
      contentType: '解答耐心',
    });
    expect(pages()).toHaveLength(1);
  });

  it('stores what was changed in a rating after a lost response and a reload', async () => {
    // The callback reads `app` when the request is made, by which time it has been assigned. The
    // annotation is needed because the variable appears in its own initialiser.
    const app: App = await open({ answer: loseReply('aiAnswerAueFeedback/add', () => app) });
    for (const name of ['答疑老师@周老师', '结束', '结束对话', '确定']) await app.tap(name);
    await app.screen.findByText('网络异常，操作结果未确认，请稍后查看');
    await app.type('反馈详情', '第二步没讲');
    await app.pass(1000);
    await app.reload();
    await app.tap('评价');
    await app.tap('确定');
    // The array has to match in length too, so the second submission has changed the first rating
    // instead of adding another. 回复及时 is what a rating holds when nothing was chosen, and the
    // typed text has survived the reload.
    expect(app.service.store.of(answerRatings).where({ sessionIds: 'answer-1' })).toMatchObject([
      { contentType: '回复及时', feedback: '第二步没讲' },
    ]);
  });

  it('can also send what is typed into a rating that is on its way', async () => {
    // Holds the first submission, which carries no feedback, so that the text is typed while it is
    // still under way.
    const held = holdCall('aiAnswerAueFeedback/add', () => app);
    const app: App = await open({ answer: held.answer });
    for (const name of ['答疑老师@周老师', '结束', '结束对话', '确定']) await app.tap(name);
    await app.type('反馈详情', '第二步没讲');
    held.release();
    await app.settle();
    await app.tap('确定');
    expect(app.service.store.of(answerRatings).find({ sessionIds: 'answer-1' })?.feedback).toBe('第二步没讲');
    // The chat page closes after the second 确定. Had the first reply closed it, the late text could
    // not have been sent.
    expect(pages()).toHaveLength(1);
  });
});

describe('the tutor', () => {
  const open = (options: AppOptions = {}) =>
    openApp({ at: '/pages/AIQue/tchSession/tchSession', signedIn: teacher, ...options });

  it('filters and searches the conversations, and opens none while away', async () => {
    const app = await open();
    await app.tap('状态：全部');
    app.screen.getByRole('radio', { name: '待回复' }).click();
    await app.settle();
    // Loads page after page until the button is gone, so the count below covers the whole filtered
    // list.
    while (app.screen.queryByText('加载更多')) await app.tap('加载更多');
    expect(rows(app)).toEqual(Array.from({ length: 7 }, (): unknown => expect.stringContaining('待回复')));
    await otherPhone(app, teacher, 'tutor')('question-1', '不一定。');
    // An answer from the tutor's other device takes the row out of the 待回复 filter, from seven rows
    // to six.
    expect(rows(app)).toHaveLength(6);
    await app.type('学生名称', '林知夏');
    app.screen.getByText('还没有会话');
    await app.tap('状态：待回复');
    app.screen.getByRole('radio', { name: '已结束' }).click();
    await app.settle();
    await app.tap('在线');
    await app.tap('离线');
    await app.tap(/^对称式/);
    app.screen.getByText('上线后才能回复哦！');
  });

  it('sees a new question come to the top, also below the first page, and while the line was down', async () => {
    const requests = listen('pageByTchFrom');
    const app = await open({ answer: requests.answer });
    while (app.screen.queryByText('加载更多')) await app.tap('加载更多');
    const count = rows(app).length;
    const say = otherPhone(app, student, 'tutor');
    // Forgets the requests made while paging, so that only those caused by the new messages are
    // counted: ten messages, ten reads of the list.
    requests.heard.length = 0;
    await say('answer-1', ...numbered(9), '新的问题');
    await app.settle();
    expect(requests.heard).toHaveLength(10);
    expect(rows(app)[0]).toMatch(/新的问题.*待回复/);
    // An unchanged count shows that the row has moved to the top and was not added a second time.
    expect(rows(app)).toHaveLength(count);

    setDevice({ network: 'none' });
    await app.dropSockets();
    await app.pass(60_000);
    await say('answer-1', '又一个问题');
    setDevice({ network: 'wifi' });
    await app.settle();
    expect(rows(app)[0]).toContain('又一个问题');
  });

  it('sees all questions of a night, also when they fill more than one page', async () => {
    const app = await open();
    while (app.screen.queryByText('加载更多')) await app.tap('加载更多');
    setDevice({ network: 'none' });
    await app.dropSockets();
    await app.pass(8 * 3600_000);
    const { store } = app.service;
    // Twenty conversations exceed the `WORKBENCH_SIZE` of 15, so reading the first page again
    // would miss five of them.
    const asked = store.of(answerSessions).where({ toOpenid: 'qrv100002' }).slice(0, 20);
    for (const session of asked) {
      const last = store.of(answerMessages).find({ sessionIds: session.sessionIds });
      if (last) store.of(answerMessages).add({ ...last, content: '夜里的问题', arrivedAt: Date.now() });
      // The message was put straight into the store, past the requests, so the summary has to be
      // redone by hand before the list is read.
      summarize(store, session);
    }
    setDevice({ network: 'wifi' });
    await app.settle();
    while (app.screen.queryByText('加载更多')) await app.tap('加载更多');
    expect(rows(app).filter((row) => row.includes('夜里的问题'))).toHaveLength(20);
  });

  it('reports the response time once for the oldest unread message, and finds the row answered only after writing', async () => {
    const reports = listen('updateResByUserOpenid');
    const app = await open({ answer: reports.answer });
    // The same words can stand in the row and in the open chat, so the first match is taken.
    const question = () => app.screen.getAllByText(/^老师，工程问题/)[0]?.click();
    question();
    await app.settle();
    await app.tap('关闭');
    expect(rows(app)[0]).toContain('待回复');
    question();
    await app.settle();
    await write(app, '不一定');
    await app.tap('关闭');
    // The question is an hour old: 3,600,000 ms / 60,000 = 60 minutes. Opening the conversation a
    // second time adds no further report.
    expect(reports.heard).toEqual(['updateResByUserOpenid tchOpenid=qrv100002 subject=数学 timeRange=60']);
    expect(rows(app)[0]).toMatch(/^不一定.*已回复/);
  });

  it('turns to another conversation without the late history or the frames of the first', async () => {
    let answerLate = () => {};
    const app: App = await open({
      // This conversation is stored as ended. It is opened again here so that the tutor can write
      // in it.
      records: (store) =>
        store
          .of(answerSessions)
          .change(store.of(answerSessions).find({ sessionIds: 'tutored-4' })?.id ?? 0, { endChat: 0 }),
      // Keeps the first conversation's requests pending until `answerLate` runs, and only then
      // asks the service.
      answer: (request) =>
        request.url.includes('sessionIds=answer-1')
          ? new Promise((resolve) => (answerLate = () => resolve(app.service.fetch(request))))
          : undefined,
    });
    await app.tap(/^下标和相等/);
    await app.tap('答疑记录');
    await app.tap(/^对称式/);
    answerLate();
    await otherPhone(app, student, 'tutor')('answer-1', '别的题');
    await write(app, '补充一句');
    // Five bubbles include 补充一句. The late history and the live frame of `answer-1` would each
    // raise the number.
    expect(bubbles(app)).toHaveLength(5);
    expect(stored(app, 'tutored-4').at(-1)?.content).toBe('补充一句');
  });

  it('learns from a refused message that the student has ended the conversation', async () => {
    const app = await open();
    await app.tap(/^下标和相等/);
    // The student ends the conversation by a direct request, so the tutor's page learns of it only
    // from the refusal of its next message.
    await askingAs(app.service, student)('POST /exam/api/exam/aiAnswerAueChatSession/updateById', {
      id: 1,
      endChat: 1,
    });
    await write(app, '还在吗');
    await app.pass(3000);
    app.screen.getByText('本次对话已结束');
    // The mark lacks the usual 点击重发, because nothing can be sent again into an ended conversation.
    expect(bubbles(app).at(-1)).toBe('还在吗未发送');
    await app.reload();
    app.screen.getByText('本次对话已结束');
  });
});
