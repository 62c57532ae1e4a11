/*
 * Tests the page for asking the AI about a picture, from the counting of uses and the life of the
 * socket to the rating on leaving. `openChat` uploads a picture, opens the page with it and
 * returns the app with an `ask` helper; the tests then pass simulated time, break the network or
 * the sockets, and compare the screen with the service's store. Opening the page already sends the
 * picture as the first question, so it costs a use and brings an answer before anything is typed.
 * Many counts below therefore include that first turn.
 */
import { allowances } from '@server/exam/answering/allowance';
import { answerMessages, answerSessions } from '@server/exam/answering/answerChats';
import { answerRatings } from '@server/exam/answering/answerRatings';
import { signOut, accounts } from '@server/accounts';
import { holdCall } from '@tests/holdCall';
import { bubbles, silenceSomeQuestions } from '@tests/chatting';
import { openApp, student, type App, type AppOptions } from '@tests/openApp';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { uploadImage } from '@/api/upload';
import { addFile } from '@/platform/files';
import { setDevice } from '@/platform/simulated/device';
import * as sockets from '@/platform/sockets';
import { pages, push, relaunch } from '@/shell';
import { jsonArg } from '@/utils/json';
import { pageUrl } from '@/utils/pageUrl';
import { getZwQue } from './turns';

const nonMember = '13800000005';
/**
 * Simulated milliseconds that are enough for one answer to arrive in full. Two answers in a row
 * need it twice, since only one question is in flight at a time.
 */
const WHOLE_ANSWER = 4000;

async function openChat(options: AppOptions = {}) {
  // `options` is spread last, so a test can sign in somebody else than the non-member.
  const app = await openApp({ at: '/pages/my/systemSet/systemSet', signedIn: nonMember, ...options });
  // The encoding `latin1` turns \x89 into one byte. UTF-8 would make two of it, and the file would
  // no longer begin with a PNG signature.
  const png = new File([Buffer.from('\x89PNG\r\n\x1a\n', 'latin1')], 'question.png');
  const queImg = await uploadImage(addFile(png));
  const address = pageUrl('/pages/AIQue/index/index', { queImg: JSON.stringify(queImg) });
  await push(address);
  await app.settle();
  async function ask(text: string) {
    await app.type('请输入您的问题', text);
    await app.tap('发送');
  }
  return { ...app, ask, queImg, address };
}

type Chat = Awaited<ReturnType<typeof openChat>>;

/** The messages that the service holds of the newest conversation, oldest first. */
function stored({ service }: App) {
  const messages = service.store.of(answerMessages);
  // The store gives the newest record first, hence `find({})` for the newest conversation and
  // `reverse` for reading order.
  return messages.where({ sessionIds: messages.find({})?.sessionIds }).reverse();
}
const answers = (app: App) => stored(app).filter(({ fromOpenid }) => fromOpenid === 'ruvere');
const usesLeft = ({ service }: App) => service.store.of(allowances).find({ userOpenid: 'qrv100005' })?.num;
const box = ({ screen }: App) => screen.getByLabelText<HTMLTextAreaElement>('请输入您的问题').value;

/**
 * With an app the service handles the request before the error, so the message is stored and only
 * the response is lost. Without one the request never arrives. The caller sees the same
 * `TypeError` both times, as `fetch` gives for a network failure.
 */
async function loseResponse(request: Request, app?: App): Promise<Response> {
  await app?.service.fetch(request);
  throw new TypeError('lost');
}

/** Spoils the next message that is stored after `arm`: it never arrives, or it arrives and its response is lost. */
function spoiler() {
  let armed: { app?: App } | undefined;
  function answer(request: Request) {
    if (!armed || !request.url.endsWith('ChatDetail/add')) return undefined;
    const { app } = armed;
    // Disarmed before the failure, so that just one message is spoiled and a retry gets through.
    armed = undefined;
    return loseResponse(request, app);
  }
  return { answer, block: () => (armed = {}), loseResponse: (app: App) => (armed = { app }) };
}

it('splits suggested questions off an answer about mathematics only', () => {
  // A suggestion runs up to the next @ or the end of the text, so this gives two: the `<br>` and
  // the outer spaces are dropped, and the line break before the first marker stays in the content.
  const text = '解答\n@question: 第一问 @question:<br>第二问\n';
  expect(getZwQue(text, 'math')).toEqual({ content: '解答\n', probeQueList: ['第一问', '第二问'] });
  expect(getZwQue(text, 'logic')).toEqual({ content: text, probeQueList: [] });
});

describe('uses', () => {
  it('are counted for the picture, a suggestion and a typed question, until none is left', async () => {
    const app = await openChat();
    app.screen.getByText('请稍等，正在解题中...');
    app.screen.getByText('2次');
    await app.pass(WHOLE_ANSWER);
    // The first answer shows neither raw markers nor the offer of a tutor. The offer is tapped
    // below, after the second answer.
    expect(app.screen.queryByText(/@question|问问在线老师/)).toBeNull();

    await app.tap('等号成立的条件怎么验证？');
    await app.pass(WHOLE_ANSWER);
    await app.tap('题目不理解？问问在线老师');
    app.screen.getByText('抱歉TAT，您暂时还没有开启人工答疑权限哦');

    await app.ask('chatHeartBeat');
    await app.pass(WHOLE_ANSWER);
    await app.ask('还有一问');
    app.screen.getByText('今天AI对话次数已经用光了哦TAT，请明天再来吧～。');
    app.screen.getByText('0次');
    // A refused question stays in the box and is not stored: three questions with three answers
    // make the six messages below.
    expect(box(app)).toBe('还有一问');
    expect(stored(app)).toHaveLength(6);

    // The tip must not be waiting for a student who comes back with a membership.
    await app.tap('0次');
    await app.userBack();
    expect(app.screen.queryByText(/次数已经用光/)).toBeNull();
  });

  it('are there again after midnight, although the page has known of none', async () => {
    const app = await openChat({
      now: '2026-03-09 23:59:05',
      // One use is left for this day and the picture takes it. A minute after 23:59:05 a new day
      // has begun with three uses, and the typed question brings them to two, although the page
      // still showed none.
      records: (store) => store.of(allowances).change(2, { type: 0, num: 1, day: '2026-03-09' }),
    });
    app.screen.getByText('0次');
    await app.pass(60_000);
    await app.ask('为什么？');
    app.screen.getByText('2次');
    expect(app.screen.queryByText(/次数已经用光/)).toBeNull();
  });

  it('are counted once after a lost response, a double tap and a reload', async () => {
    const network = spoiler();
    const app = await openChat(network);
    await app.pass(WHOLE_ANSWER);
    network.loseResponse(app);
    await app.ask('为什么？');
    await vi.waitFor(() => expect(box(app)).toBe(''));
    // The first send is already stored and on its way to its answer, so the same text is not
    // stored again. Of three uses, the picture and this question have taken two.
    await app.ask('为什么？');
    expect(usesLeft(app)).toBe(1);

    // The page is opened anew before the second answer is complete. The conversation of the same
    // picture is found again, and a question without a stored answer is queued at no cost.
    await relaunch(app.address);
    await app.pass(WHOLE_ANSWER);
    expect(stored(app).map(({ fromOpenid }) => fromOpenid === 'ruvere')).toEqual([false, true, false, true]);
    expect(app.screen.getAllByText(/本地示例解答/)).toHaveLength(2);
    app.screen.getByText('1次');
  });

  it.each([
    {
      then: 'the connection is back',
      // A new link makes the page fetch the stored messages again while a question is still
      // unconfirmed.
      act: async (app: Chat) => {
        await app.dropSockets();
        await app.pass(3000);
      },
      left: '',
    },
    { then: 'the page was reloaded', act: (app: Chat) => app.reload(), left: '' },
    {
      then: 'the question was sent again with other words',
      // The retry carries the time of the first attempt, and the service stores one question for
      // each time. The old words therefore stand, and the new ones remain in the box.
      act: async (app: Chat) => {
        await app.ask('为什么是5？');
        app.screen.getByText('问题已经发出，后来的修改没有包括在内');
      },
      left: '为什么是5？',
    },
  ])('are counted once for a question that turns out to be stored when $then', async ({ act, left }) => {
    let isDown = false;
    const app: Chat = await openChat({
      // While `isDown` is set, requests reach the service but their responses are lost, so the
      // page's own check fails as well and the outcome stays unconfirmed. `app` is read only then,
      // because it has no value yet while `openChat` is running.
      answer: (request) => (isDown ? loseResponse(request, app) : undefined),
    });
    await app.pass(WHOLE_ANSWER);
    isDown = true;
    await app.ask('为什么？');
    await app.screen.findByText('网络异常，操作结果未确认，请稍后查看');
    expect(box(app)).toBe('为什么？');
    isDown = false;
    await act(app);
    await app.pass(WHOLE_ANSWER);
    expect(box(app)).toBe(left);
    expect(answers(app)).toHaveLength(2);
    expect(usesLeft(app)).toBe(1);
    app.screen.getByText('1次');
  });

  it('are counted once when the question is changed and sent again while it is being stored', async () => {
    // `app` is passed as a function because it is assigned only further down.
    const { answer, release } = holdCall('ChatDetail/add', () => app);
    let isSlow = false;
    const app: Chat = await openChat({ answer: (request) => (isSlow ? answer(request) : undefined) });
    await app.pass(WHOLE_ANSWER);
    isSlow = true;
    await app.ask('为什么？');
    await app.ask('为什么？怎么做？');
    expect(bubbles(app).filter((text) => text.startsWith('为什么'))).toEqual(['为什么？']);
    release();
    await app.pass(WHOLE_ANSWER);
    // The words that were sent are taken off the front of the box, and what was added to them
    // stays for the next question.
    expect(box(app)).toBe('怎么做？');
    expect(usesLeft(app)).toBe(1);
  });

  it('are read again when the page shows, so that a new membership counts', async () => {
    const app = await openChat();
    await app.tap('历史');
    app.service.store.of(allowances).change(2, { endTimer: Date.now() + 60_000 });
    await app.userBack();
    app.screen.getByText('VIP');
  });
});

describe('answers', () => {
  it('never mix when a question is sent during another answer, and arrive while the page is covered', async () => {
    const app = await openChat();
    await app.pass(800);
    await app.ask('再问一句');
    await app.tap('历史');
    await app.pass(2 * WHOLE_ANSWER);
    const [first, second] = answers(app).map(({ content }) => content);
    // `[^]` also matches line breaks. A frame that strayed into the other answer would spoil this
    // pattern or the comparison below.
    expect(first).toMatch(/^> 这是本地示例解答[^]+\*\*5\*\*。\s*$/);
    expect(second).toBe(first);
  });

  it.each([
    ['a tap', (app: Chat) => app.tap(/解答中断了/)],
    ['the same question', (app: Chat) => app.ask('断线')],
  ])('are asked for once more after a break, and after a second break only by %s', async (_, askAgain) => {
    const app = await openChat();
    await app.pass(WHOLE_ANSWER);
    await app.ask('断线');
    // The first break comes without a call here, and within the next three seconds the question is
    // repeated by itself. The break 700 ms into that repeat is the second one, after which the
    // turn stays cut until the student acts.
    await app.pass(2000);
    await app.pass(3000);
    await app.pass(700);
    await app.dropSockets();
    await app.pass(3000);
    await askAgain(app);
    await app.pass(WHOLE_ANSWER);
    const [first, second] = answers(app).map(({ content }) => content);
    expect(second).toBe(first);
    expect(usesLeft(app)).toBe(1);
  });

  it('come over a new socket when the line is dead but claims to be open', async () => {
    const app = await openChat();
    await app.pass(WHOLE_ANSWER);
    app.killSockets();
    await app.ask('为什么？');
    // The dead socket reports no error. It is the missing echo that gets it replaced within these
    // five seconds, and the new socket repeats the question.
    await app.pass(5000);
    await app.pass(WHOLE_ANSWER);
    expect(answers(app)).toHaveLength(2);
  });

  it('count as cut after 30 silent seconds, also after a reload, and let the next question go', async () => {
    silenceSomeQuestions();
    const app = await openChat();
    await app.pass(WHOLE_ANSWER);
    await app.ask('沉默');
    await app.ask('为什么？');
    // The reload starts the wait afresh. Both questions return as queued in the order of their
    // times, so the silent one goes first and holds up the other for 30 seconds.
    await app.reload();
    await app.pass(29_000);
    expect(app.screen.queryByText(/解答中断了/)).toBeNull();
    await app.pass(1000);
    app.screen.getByText(/解答中断了/);
    await app.pass(WHOLE_ANSWER);
    expect(answers(app)).toHaveLength(2);
  });

  it('are stored before their verdict when that had failed', async () => {
    const network = spoiler();
    const app = await openChat(network);
    // Armed only now, when the picture's question is stored, so the next message to be added is
    // the answer.
    network.block();
    await app.pass(WHOLE_ANSWER);
    expect(answers(app)).toEqual([]);
    await app.tap('没有帮助');
    app.screen.getByText(/很抱歉给您带来了不好的体验/);
    // The verdict needs the answer's id, so the answer is stored first and then gets 2 for "not
    // helpful".
    expect(answers(app)).toMatchObject([{ ifRight: 2 }]);
  });
});

describe('the socket', () => {
  it('says after ten reconnects that they fail, and loses no question that waits for the network', async () => {
    const app = await openChat();
    setDevice({ network: 'none' });
    await app.dropSockets();
    // Ten attempts three seconds apart take 30 seconds, so the message must still be absent after
    // 29.
    await app.pass(29_000);
    expect(app.screen.queryByText('连接失败，请退出重试！')).toBeNull();
    await app.pass(1000);
    app.screen.getByText('连接失败，请退出重试！');
    app.screen.getByText('重新连接');
    setDevice({ network: 'wifi' });
    await app.settle();
    await app.pass(WHOLE_ANSWER);
    expect(answers(app)).toHaveLength(1);
  });

  it('connects by itself when the service was out of reach while the phone had a network', async () => {
    const app = await openChat();
    const opened = vi.spyOn(sockets, 'openSocket').mockImplementation(({ onClose }) => {
      // `onClose` runs in a microtask, because the caller must have received the socket before it
      // hears that it has closed.
      queueMicrotask(onClose);
      return { send: () => false, close() {} };
    });
    await app.dropSockets();
    await app.pass(600_000);
    opened.mockRestore();
    app.screen.getByText('重新连接');
    // The device's network never changed, so no such event can help. The page has to try again by
    // itself, without a tap on the button.
    await app.pass(30_000);
    expect(app.screen.queryByText('重新连接')).toBeNull();
  });

  it('is replaced when a heartbeat or the return to the page brings no echo, and ends with the page', async () => {
    const app = await openChat();
    await app.pass(WHOLE_ANSWER);
    const opened = vi.spyOn(sockets, 'openSocket');
    // Restores the real function even when an expectation fails midway, so that later tests are
    // not affected.
    onTestFinished(() => opened.mockRestore());
    async function comeBack() {
      await app.tap('历史');
      await app.userBack();
      await app.pass(5000);
    }
    await comeBack();
    expect(opened).toHaveBeenCalledTimes(0);
    app.killSockets();
    await comeBack();
    expect(opened).toHaveBeenCalledTimes(1);
    app.killSockets();
    // The heartbeat goes out every 25 seconds and its echo is awaited for 5, so 30 seconds cover
    // one full round and the replacement.
    await app.pass(30_000);
    expect(opened).toHaveBeenCalledTimes(2);

    await app.dropSockets();
    await relaunch('/pages/my/systemSet/systemSet');
    await app.pass(60_000);
    // The sockets were dropped just before leaving, so a reconnect was due. The count stays at two
    // because leaving the page cancels it.
    expect(opened).toHaveBeenCalledTimes(2);
  });

  it('notices an ended login, and the typed question is still there after the sign-in and a reload', async () => {
    const app = await openChat();
    await app.pass(WHOLE_ANSWER);
    await app.type('请输入您的问题', '写了一半');
    const account = app.service.store.of(accounts).find({ phonenumber: nonMember });
    if (account) signOut(app.service.store, account);
    // The page learns of the ended login with its next heartbeat, 25 seconds on.
    await app.pass(25_000);
    app.screen.getByText('重新登录');
    await app.switchAccount(nonMember);
    expect(box(app)).toBe('写了一半');
    await app.reload();
    expect(box(app)).toBe('写了一半');
    await app.tap('发送');
    await app.pass(WHOLE_ANSWER);
    expect(answers(app)).toHaveLength(2);
  });
});

it('hands a member to a tutor together with the picture', async () => {
  const app = await openChat({ signedIn: student, stored: { aiSubject: 'logic' } });
  await app.ask('还是不懂');
  // The question was sent during the picture's answer and waits for it, so two whole answers have
  // to pass. In logic, no suggestions are split off.
  await app.pass(WHOLE_ANSWER);
  await app.pass(WHOLE_ANSWER);
  expect(app.screen.queryByText('等号成立的条件怎么验证？')).toBeNull();
  await app.tap('题目不理解？问问在线老师');
  expect(jsonArg(pages().at(-1)?.query.sessionInfo)).toMatchObject({
    toName: '顾老师',
    subject: 'logic',
    ifNew: true,
    ifShow: 1,
    role: 'stu',
    queImg: app.queImg,
  });
});

it.each([
  { act: '题目不理解？问问在线老师', shown: ['3次', '抱歉TAT，您暂时还没有开启人工答疑权限哦'] },
  { act: '发送', shown: ['2次'] },
])('notices at "$act" that staff have closed the membership', async ({ act, shown }) => {
  const app = await openChat({ signedIn: student });
  await app.ask('还是不懂');
  await app.pass(2 * WHOLE_ANSWER);
  await app.type('请输入您的问题', '讲慢一点');
  app.screen.getByText('VIP');
  const records = app.service.store.of(allowances);
  records.change(records.find({ userOpenid: 'qrv100001' })?.id ?? 0, { endTimer: Date.now() });
  await app.tap(act);
  for (const text of shown) app.screen.getByText(text);
});

it("begins no conversation about the previous account's picture", async () => {
  const app = await openChat();
  await app.switchAccount('13800000101');
  app.screen.getByText('发起聊天失败，请稍后再试！');
  // The one conversation found is the previous account's own. The new account has added none for
  // this picture.
  expect(app.service.store.of(answerSessions).where({ queImg: app.queImg })).toHaveLength(1);
});

describe('leaving', () => {
  it('ignores the back key, asks for a rating, and keeps what has arrived of the answer', async () => {
    const app = await openChat();
    // Only part of the answer has arrived after 800 ms. Leaving stores every answer that has some
    // text, which the last check relies on.
    await app.pass(800);
    await app.userBack();
    for (const name of ['结束对话', '是的', '计算复杂', '确定']) await app.tap(name);
    expect(pages().map(({ route }) => route)).toEqual(['pages/index/index']);
    expect(app.service.store.of(answerRatings).where({ type: 1 })).toMatchObject([
      { score: 5, contentType: '计算复杂', serviceOpenid: 'ruvere', type: 1 },
    ]);
    expect(answers(app)[0]?.content).toContain('本地示例解答');
  });

  it('is possible after a rating has failed', async () => {
    const app = await openChat();
    // The network stays off to the end, so leaving must not depend on the rating getting through.
    setDevice({ network: 'none' });
    for (const name of ['结束对话', '是的', '确定']) await app.tap(name);
    app.screen.getByText('网络出现问题，评价失败，请稍后再试');
    await app.tap('暂不评价，直接离开');
    expect(pages().at(-1)?.route).toBe('pages/index/index');
  });
});
