/*
 * Tests the chat between two users and the pages that lead to it, mostly from the student's side
 * of `chat-2`, which starts with three stored messages. The teacher writes through `otherPhone`,
 * while the tests cut sockets, switch the network off, refuse requests or let time pass. Most
 * tests compare the bubbles on the screen with the rows in the service's store, since a message
 * can be shown without having been stored. `slice(3)` skips the three messages that were there
 * from the start.
 */
import { accounts, signOut } from '@server/accounts';
import { askingAs } from '@server/asking';
import { chatMessages } from '@server/system/chat';
import { fireEvent } from '@testing-library/dom';
import { bubbles, longPress, numbered, otherPhone, write } from '@tests/chatting';
import { listen } from '@tests/listen';
import { openApp, student, teacher, type App, type AppOptions } from '@tests/openApp';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { LONGEST_MESSAGE, tooLongMessage } from '@/features/chat/conversations';
import { afterPauses } from '@/features/chat/panel/timeMarks';
import { setDevice } from '@/platform/simulated/device';
import * as sockets from '@/platform/sockets';
import { pages } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';

/**
 * The chat page takes its conversation from the URL, so a test can begin inside the chat.
 * `fromOpenid` is the student, and the page refuses to open for another account.
 */
const sessionInfo = {
  sessionIds: 'chat-2',
  fromOpenid: 'qrv100001',
  toOpenid: 'qrv100002',
  toName: '周老师',
};
const at = pageUrl('/pages/allSessions/userChats/userChats', { sessionInfo });

const open = (options: AppOptions = {}) => openApp({ at, signedIn: student, ...options });
const stored = ({ service }: App) => service.store.of(chatMessages).where({ sessionIds: 'chat-2' }).reverse();
const refusal = () => Response.json({ code: 500 });

describe('the messages', () => {
  it('show once and in order when new ones shift the pages, or arrive while the socket is down', async () => {
    const app = await open();
    const say = otherPhone(app, teacher, 'chat');
    const texts = numbered(70);
    // With the three older messages there are now 28. The reload shows the newest page of ten,
    // which is texts 15 to 24.
    await say('chat-2', ...texts.slice(0, 25));
    await app.reload();
    expect(bubbles(app)).toEqual(texts.slice(15, 25));
    await say('chat-2', ...texts.slice(25, 38));
    await app.dropSockets();
    // These 32 messages arrive while no socket is open. They fill more than three pages of ten, so
    // catching up cannot stop after the newest page.
    await say('chat-2', ...texts.slice(38));
    await app.pass(3000);
    while (app.screen.queryByText('查看更早的消息')) await app.tap('查看更早的消息');
    // The complete, ordered list also rules out duplicates: the 45 messages that came after the
    // reload have shifted what each older page holds.
    expect(bubbles(app).slice(3)).toEqual(texts);
    // `isRead` 1 means unread, so no message to the student may be left with it.
    expect(stored(app).filter(({ isRead, toOpenid }) => isRead === 1 && toOpenid === 'qrv100001')).toEqual(
      [],
    );
  });

  it('are marked when they were lost, and can be sent again', async () => {
    const app = await open();
    // The surrounding spaces are trimmed, and the tags must appear as typed text instead of being
    // rendered.
    await write(app, ' <b>一</b> ');
    // A killed socket still looks open to the app, so 二 gets a bubble and is lost. A dropped one
    // is known to be closed, so 三 is held back with a notice.
    app.killSockets();
    await write(app, '二');
    await app.dropSockets();
    await write(app, '三');
    app.screen.getByText('连接失败，无法发送消息，请退出重试！');
    await app.pass(3000);
    expect(bubbles(app).slice(3)).toEqual(['<b>一</b>', '二未发送，点击重发']);
    await app.tap('未发送，点击重发');
    // 三 was not typed again: the text had stayed in its box when sending was impossible.
    await app.tap('发送');
    expect(bubbles(app).slice(3)).toEqual(['<b>一</b>', '二', '三']);
    expect(
      stored(app)
        .slice(3)
        .map(({ content }) => content),
    ).toEqual(['<b>一</b>', '二', '三']);
  });

  it('go out over a new socket when the line is dead but claims to be open', async () => {
    const app = await open();
    app.killSockets();
    await write(app, '一');
    await app.pass(5000);
    // Without any sign of arrival, the message counts as lost once these five seconds have passed.
    expect(bubbles(app).at(-1)).toBe('一未发送，点击重发');
    // Kills the socket now in use as well, so the resent message and 二 can reach the store only
    // over yet another one.
    app.killSockets();
    await app.tap('未发送，点击重发');
    await write(app, '二');
    expect(bubbles(app).slice(3)).toEqual(['一', '二']);
    expect(
      stored(app)
        .map(({ content }) => content)
        .slice(3),
    ).toEqual(['一', '二']);
  });

  it('do not replace the socket of a slow line that is alive', async () => {
    // Taken before the spy is set, because the slowed version below still needs the real function.
    const { openSocket } = sockets;
    const opened = vi.spyOn(sockets, 'openSocket').mockImplementation(({ onOpen, onMessage, ...request }) =>
      openSocket({
        ...request,
        // Opening and every incoming frame are delayed by six seconds, longer than the five after
        // which a message on a dead line is marked as lost in the test above.
        onOpen: () => setTimeout(onOpen, 6000),
        onMessage: (text) => setTimeout(onMessage, 6000, text),
      }),
    );
    // The spy sits on a shared module, so it would slow the sockets of later tests if it stayed.
    onTestFinished(() => opened.mockRestore());
    const app = await open();
    await app.pass(6000);
    await write(app, '一');
    await app.pass(50_000);
    expect(bubbles(app).at(-1)).toBe('一');
    // One call in almost a minute means that the slow socket was kept. A replacement would have
    // been a second call.
    expect(opened).toHaveBeenCalledTimes(1);
  });

  it('stay unread and are counted until the reader has scrolled down to them', async () => {
    const app = await open();
    let isFurtherUp = true;
    const spy = vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockImplementation(function place(
      this: HTMLElement,
    ) {
      // Places messages at 700 and everything else at 0, so they lie below the visible part until
      // the flag changes. The mock is a `function` because it needs the element as its `this`.
      return new DOMRect(0, isFurtherUp && this.matches('article') ? 700 : 0);
    });
    onTestFinished(() => spy.mockRestore());
    await otherPhone(app, teacher, 'chat')('chat-2', '一', '二');
    app.screen.getByText('2条新消息');
    const states = () =>
      stored(app).flatMap(({ toOpenid, isRead }) => (toOpenid === 'qrv100001' ? isRead : []));
    // Only messages to the student count here: one that was read before (2) and two new ones that
    // wait (1).
    expect(states()).toEqual([2, 1, 1]);
    isFurtherUp = false;
    // Changing the flag notifies nobody. The scroll event is what makes the page measure again and
    // mark the messages as read.
    fireEvent.scroll(app.screen.getByRole('log'));
    await app.settle();
    expect(states()).toEqual([2, 2, 2]);
    expect(app.screen.queryByText(/条新消息/)).toBeNull();
  });

  it('leave out malformed frames and those of other conversations', async () => {
    vi.spyOn(console, 'error').mockReturnValue();
    const opened = vi.spyOn(sockets, 'openSocket');
    onTestFinished(() => opened.mockRestore());
    const app = await open();
    const frame = { sessionIds: 'chat-2', fromOpenid: 'qrv100002', type: 1, content: '你好', createTimer: 5 };
    // Each entry spoils one field of an otherwise complete frame: the conversation, the sender or
    // the time.
    const others = [{ sessionIds: 'chat-1' }, { fromOpenid: 'qrv100006' }, { createTimer: 'x' }];
    // The first three texts are broken JSON, null and an array, so they fail before any field is
    // compared. All go directly to the `onMessage` of the socket opened last.
    for (const text of ['{', 'null', '[1]', ...others.map((one) => JSON.stringify({ ...frame, ...one }))])
      opened.mock.lastCall?.[0].onMessage(text);
    await app.settle();
    expect(bubbles(app)).toHaveLength(3);
  });

  it('cannot be sent any more once the other account is deleted, and the page says so', async () => {
    const app = await open();
    await askingAs(app.service, teacher)('DELETE /system/api/sys/user/delUserById/2');
    await write(app, '在吗');
    await app.pass(3000);
    app.screen.getByText('对方已注销账号，对话已关闭');
    // The refused message stays visible as unsent but offers no 点击重发, and the text box is gone,
    // since nothing more can be delivered.
    expect(bubbles(app).slice(1)).toEqual([expect.stringMatching(/^把上次模考/), '', '在吗未发送']);
    expect(app.screen.queryByRole('textbox')).toBeNull();
  });

  it('have a length, beyond which the whole text stays in its box', async () => {
    const app = await open();
    const box = app.screen.getByRole<HTMLTextAreaElement>('textbox');
    async function paste(value: string) {
      fireEvent.input(box, { target: { value } });
      await app.tap('发送');
    }
    const long = '长'.repeat(LONGEST_MESSAGE);
    // One character over the limit is refused and left whole in the box, while exactly
    // `LONGEST_MESSAGE` characters go out. The single stored row below shows that the refused text
    // was not cut and sent.
    await paste(`${long}文`);
    app.screen.getByText(tooLongMessage);
    expect(box.value).toBe(`${long}文`);
    await paste(long);
    expect(stored(app).slice(3)).toMatchObject([{ content: long }]);
  });

  it('can be deleted when they were not sent', async () => {
    const app = await open();
    app.killSockets();
    await write(app, '一');
    await app.pass(5000);
    await longPress(app, app.screen.getByText('一'));
    // The first tap picks the menu item and the second confirms it. The reload then shows that the
    // unsent message was not kept anywhere it could return from.
    await app.tap('删除');
    await app.tap('删除');
    expect(bubbles(app)).toHaveLength(3);
    await app.reload();
    expect(bubbles(app)).toHaveLength(3);
  });

  it('can be revoked by their sender for two minutes, and stay after a refusal', async () => {
    const app = await open({ answer: listen('revokes', vi.fn().mockImplementationOnce(refusal)).answer });
    async function revoke(text: string) {
      await longPress(app, app.screen.getByText(text));
      await app.tap('撤回');
    }
    // A long press on this message must open no menu, as it is not one that the student may
    // revoke.
    await longPress(app, app.screen.getByText(/^把上次模考/));
    expect(app.screen.queryByRole('menu')).toBeNull();
    await write(app, '一');
    await write(app, '二');
    await revoke('一');
    app.screen.getByText('撤回失败');
    await revoke('一');
    // 二 was written before this wait, so it is at least two minutes old when its revocation is
    // tried.
    await app.pass(120_000);
    await revoke('二');
    app.screen.getByText('该消息已经超过两分钟，无法撤回');
    await app.reload();
    expect(bubbles(app).slice(3)).toEqual(['二']);
  });

  // A pause of exactly five minutes gets no divider, but one millisecond more does. The label then
  // grows with the distance from today: time only, yesterday, month and day, and finally the year.
  it.each([
    ['2026-03-09T00:00', 300_000, ''],
    ['2026-03-09T00:00', 300_001, '00:00'],
    ['2026-03-08T23:59', 300_001, '昨天 23:59'],
    ['2026-03-07T09:05', 300_001, '3月7日 09:05'],
    ['2025-12-31T23:59', 300_001, '2025年12月31日 23:59'],
  ])('have at %s, after a pause of %i ms, the divider %j', (text, pause, divider) => {
    // The fixed offset makes the expected labels independent of the time zone of the machine. The
    // second argument below is the time of the previous message, which lies `pause` earlier.
    const time = Date.parse(`${text}+08:00`);
    expect(afterPauses('2026-03-09')(time, time - pause)).toBe(divider);
  });
});

it('sends a recording unless it is short or cancelled, keeps one that was not uploaded, and transcribes it once', async () => {
  const uploads = listen('uploadFileToDic', vi.fn().mockImplementationOnce(refusal));
  const recognitions = listen('asrapi', vi.fn().mockImplementationOnce(refusal));
  const app = await open({
    device: { microphone: 'sample' },
    // `??` passes a request on to the second listener when the first has no reply for it. If
    // neither has one, the service answers.
    answer: (request) => uploads.answer(request) ?? recognitions.answer(request),
  });
  await app.tap('切换到语音');
  async function speak(ms: number, up = 0) {
    const pad = app.screen.getByText('按住 说话');
    fireEvent.pointerDown(pad, { pointerId: 1, clientY: 700 });
    // The finger first rests for 350 ms, and the time given to `speak` comes on top of that.
    await app.pass(350);
    await app.pass(ms);
    fireEvent.pointerMove(pad, { pointerId: 1, clientY: 700 - up });
    fireEvent.pointerUp(pad, { pointerId: 1 });
    await app.pass(0);
  }
  await speak(900);
  app.screen.getByText('说话时间太短');
  // Sliding up by 80 cancels the recording. The later one with 79 is still sent, so the limit lies
  // between the two.
  await speak(2000, 80);
  await speak(2000);
  await app.screen.findByText('语音发送失败，请重试');
  await app.reload();
  await app.tap('未发送，点击重发');
  // Uploading may outlast the tap, so the store is polled until the row is there. The recording
  // itself has survived both the refusal and the reload.
  await vi.waitFor(() => expect(stored(app).at(-1)).toMatchObject({ type: 4, remarks: { speechLen: 3 } }));
  await app.tap('切换到语音');
  await speak(1500, 79);
  const voice = await app.screen.findByRole('button', { name: '语音消息，2秒' });
  await vi.waitFor(() => expect(stored(app)).toHaveLength(5));
  // The three uploads are the refused one, its repetition and the last recording. The short and
  // the cancelled recordings were not uploaded.
  expect(uploads.heard).toHaveLength(3);

  async function choose(element: HTMLElement, item: string) {
    await longPress(app, element);
    await app.tap(item);
  }
  await choose(voice, '转文字');
  await app.screen.findByText('转文字失败，请重试');
  expect(app.screen.queryByText(/发送中|文字转换中/)).toBeNull();
  await choose(voice, '转文字');
  await choose(await app.screen.findByText(/^这是一段/), '隐藏');
  expect(app.screen.queryByText(/^这是一段/)).toBeNull();
  await choose(voice, '转文字');
  app.screen.getByText(/^这是一段/);
  // 转文字 was chosen three times, but the third time, after hiding, the text came back without a
  // request. The first of the two requests is the refused one.
  expect(recognitions.heard).toHaveLength(2);
});

it('keeps the typed text through an ended login, and shows nothing to another account', async () => {
  const app = await open();
  await app.type('发消息…', '还没写完');
  const account = app.service.store.of(accounts).find({ phonenumber: student });
  // The login ends on the service only. The app notices when it has to connect again after its
  // sockets are dropped.
  if (account) signOut(app.service.store, account);
  await app.dropSockets();
  app.screen.getByText('重新登录');
  await app.switchAccount(student);
  await app.tap('发送');
  expect(stored(app).at(-1)?.content).toBe('还没写完');
  await app.switchAccount(teacher);
  app.screen.getByText('无法打开这个会话');
  expect(app.screen.queryByText('还没写完')).toBeNull();
});

it('finds a user by id, starts the conversation, and sends a job card that opens the job', async () => {
  const app = await open({ at: '/pages/allSessions/createSession/createSession' });
  async function search(id: string) {
    await app.type('用户ID', id);
    await app.tap('查找');
  }
  await search('qrv100001');
  await app.tap('林知夏');
  app.screen.getByText('不能对自己发起会话！');
  // Differs from the valid id below only by `?x`. Put into a URL without encoding, the rest would
  // become a query and the existing user would be found.
  await search('qrv100005?x');
  app.screen.getByText('该用户不存在');
  await search('qrv100005');
  setDevice({ network: 'none' });
  await app.tap('许念安');
  // Without a network the conversation cannot be started, so the search page stays and the same
  // result can be tapped again.
  expect(pages()).toHaveLength(1);
  setDevice({ network: 'wifi' });
  await app.tap('许念安');
  app.screen.getByText('还没有消息，打个招呼吧~');
  await app.tap('更多功能');
  await app.tap('发送作业');
  app.screen.getAllByText('用户：林知夏')[0]?.click();
  await app.pass(400);
  await app.tap(/作业编号：7/);
  expect(pages().at(-1)?.query).toEqual({ id: '7', role: 'chatlook' });
});

it.each([
  { whose: 'some', ownJobs: undefined, retry: '对方的作业加载失败，点击重试' },
  { whose: 'no', ownJobs: Response.json({ code: 200, data: [] }), retry: '重新加载' },
])(
  "offers a retry when the other party's jobs fail to load, with $whose own jobs",
  async ({ ownJobs, retry }) => {
    // The first request is for the user's own jobs and the second for the other party's, which is
    // refused. An undefined `ownJobs` lets the service answer the first, and so it does from the
    // third request on.
    const lists = vi.fn().mockReturnValueOnce(ownJobs).mockImplementationOnce(refusal);
    const app = await open({ answer: listen('correctLimit/getUserRecord', lists).answer });
    await app.tap('更多功能');
    await app.tap('发送作业');
    // A failed load must not be presented as an empty list, even when the user has no jobs of
    // their own.
    expect(app.screen.queryByText('暂时还没有精批作业')).toBeNull();
    expect(app.screen.queryAllByText('用户：林知夏').length > 0).toBe(!ownJobs);

    await app.tap(retry);
    expect(app.screen.queryByText(/加载失败/)).toBeNull();
    app.screen.getAllByText('用户：林知夏');
  },
);

it("opens the conversation with a job's teacher", async () => {
  const app = await open({ at: '/pages/essayCorrect/jobDetail/jobDetail?id=2&role=stu' });
  await app.tap('联系TA');
  app.screen.getByText(/^把上次模考/);
});

it("takes the essay tab's number, the tab's badge and the row's dot away once the messages are read", async () => {
  const app = await open({ at: '/pages/essayCorrect/essayCorrect' });
  expect(app.shell.tabBar.badges.get(2)).toBe('1');
  // Twelve messages are more than a page of ten, so marking only the visible page as read would
  // leave some behind. With the one already waiting, the badge becomes 13.
  await otherPhone(app, '13800000006', 'chat')('chat-1', ...numbered(12));
  await app.tap('对话消息');
  expect(app.shell.tabBar.badges.get(2)).toBe('13');
  await app.tap('批改老师@顾老师');
  await app.userBack();
  expect([app.shell.tabBar.badges.get(2), app.screen.queryByText('未读')]).toEqual([undefined, null]);
});

it('lists recent conversations, reloads them after a chat, and deletes one', async () => {
  const app = await open({ at: '/pages/allSessions/allSessions', signedIn: teacher });
  app.screen.getByText('未读');
  await app.tap('[图片]');
  await write(app, '收到');
  await app.userBack();
  // The new text appears in the list without a manual reload, and the unread mark is gone because
  // the chat was opened.
  app.screen.getByText('收到');
  expect(app.screen.queryByText('未读')).toBeNull();
  await app.tap('删除：林知夏');
  app.screen.getByText('还没有会话');
});
