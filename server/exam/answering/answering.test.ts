/*
 * Runs the whole service in memory and checks the rules of question conversations through its
 * requests and its answer socket. Each test builds a fresh service with a clock it can move, and
 * most open an AI conversation and post messages into it with chosen times. Those times matter,
 * because a message is recognised by its conversation, sender and time. Some expectations rest on
 * sample records, such as the tutor conversation answer-1.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { list, record, text } from '@/api/read';
import { askingAs, type Ask } from '../../asking';
import { createService } from '../../service';

const sessions = '/exam/api/exam/aiAnswerAueChatSession';
const messages = '/exam/api/exam/aiAnswerQueChatDetail';
const rate = 'POST /exam/api/exam/aiAnswerAueFeedback/add';

/** The member is qrv100001, and the guest qrv100005, whose membership has ended. */
function start() {
  // The service reads this object whenever it needs the time, so assigning a new date moves its
  // clock. The start lies ten minutes before midnight in China.
  const clock = { now: new Date('2026-03-09T23:50+08:00') };
  const service = createService({ now: () => clock.now });
  const [member, guest] = [askingAs(service, '13800000001'), askingAs(service, '13800000005')];
  return { clock, service, member, guest };
}

async function begin(ask: Ask) {
  const session = record((await ask(`POST ${sessions}/add`, { toOpenid: 'ruvere', subject: 'math' })).data);
  const sessionIds = text(session.sessionIds);
  // The extra fields are spread last, so a test can replace the defaults, for example to post as
  // the AI or into another conversation.
  const say = (createTimer: number, more = {}) =>
    ask(`POST ${messages}/add`, { sessionIds, createTimer, type: 1, content: '为什么？', ...more });
  return { sessionIds, isTopic: text(session.isTopic), say };
}

it('counts each question of a non-member once, refuses the fourth, and refills on the next day in China', async () => {
  const { clock, guest } = start();
  const left = async () =>
    record((await guest('GET /exam/api/exam/aiAnswerQueAuth/getByOpenid/qrv100005')).data).num;
  const { say } = await begin(guest);
  const first = await say(10);
  expect(await say(10)).toEqual(first);
  // Neither the AI's answer nor the app's own request to subtract one changes the count. With the
  // question at time 10 sent twice but counted once, 3 - 1 = 2 remain.
  await say(11, { fromOpenid: 'ruvere' });
  await guest('GET /exam/api/exam/aiAnswerQueAuth/minusOneByOpenid/qrv100005');
  expect(await left()).toBe(2);
  await say(20);
  const third = await say(30);
  expect(await say(40)).toMatchObject({ code: 402 });
  // A retry of a stored question succeeds even with nothing left, because it is found before
  // anything is counted.
  expect(await say(30)).toEqual(third);
  // In UTC this is still 9 March, so a refill by the UTC day would fail here.
  clock.now = new Date('2026-03-10T00:01+08:00');
  expect(await left()).toBe(3);
});

it('lets nobody but the two parties read or change a conversation, staff included', async () => {
  const { service, member, guest } = start();
  const { sessionIds, isTopic, say } = await begin(member);
  // The message is an answer addressed to the member, so she could rate it, and the refusals below
  // depend on who asks.
  const id = (await say(11, { fromOpenid: 'ruvere' })).data;
  const topic = { fromOpenid: 'qrv100001', isTopic };
  const attempts: [string, object][] = [
    [`GET ${messages}/pageByIds/1/10`, { sessionIds }],
    [`POST ${messages}/add`, { sessionIds, createTimer: 1, type: 1, content: '你好' }],
    [`POST ${messages}/updateById`, { id, ifRight: 1 }],
    [`POST ${messages}/updateBatchById`, [{ id, isRead: 2 }]],
    [`GET ${sessions}/getByFromAndIsTopic`, topic],
    [`GET ${sessions}/hideSessionByOpenid`, topic],
    [`GET ${sessions}/pageByFrom/1/20`, topic],
    [rate, { sessionIds, score: 5 }],
  ];
  // The request is compared along with its code, so that a failure shows which one was let
  // through.
  for (const other of [guest, askingAs(service, '13800000003')])
    for (const [call, sent] of attempts) expect([call, (await other(call, sent)).code]).toEqual([call, 403]);

  // The member belongs to answer-1, but it is a conversation with a tutor, so the AI's name is not
  // accepted as the sender.
  expect(await say(20, { sessionIds: 'answer-1', fromOpenid: 'ruvere' })).toMatchObject({ code: 403 });
  expect(await say(20, { type: 2, content: 'https://example.com/a.jpg' })).toMatchObject({ code: 400 });
});

it("gives a member one open tutor conversation for a topic, which then is the topic's row in the history", async () => {
  const { member, guest } = start();
  const handOver = (ask: Ask, isTopic: string) =>
    ask(`POST ${sessions}/addSession`, { toOpenid: 'qrv100002', isTopic });
  const history = async () => record((await member(`GET ${sessions}/pageByFrom/1/20`)).data);
  const { isTopic } = await begin(member);
  const first = await handOver(member, isTopic);
  expect(first.data).toMatchObject({ ifNew: true, isTopic });
  // The repeated request must return the same response in full, including ifNew.
  expect(await handOver(member, isTopic)).toEqual(first);
  expect((await handOver(member, 'topic-1')).data).toMatchObject({ ifNew: false, sessionIds: 'answer-1' });
  expect(await handOver(guest, (await begin(guest)).isTopic)).toMatchObject({ code: 403 });

  expect(list((await history()).records)[0]).toMatchObject({ isTopic, chatType: 1 });
  // The topic now has an AI and a tutor conversation but counts as one row, so hiding it below
  // lowers the total by one, to 25.
  expect(await history()).toMatchObject({ total: 26 });
  const checked = await member(`GET ${sessions}/getByFromOpenIdAndChatType`, { subject: 'math' });
  expect(checked.data).toMatchObject({ sessionIds: 'answer-1', unreadNum: 1 });

  await member(`GET ${sessions}/hideSessionByOpenid`, { isTopic });
  expect(await history()).toMatchObject({ total: 25 });
  expect((await member(`GET ${sessions}/getUserTchChatNew`)).data).toHaveLength(2);
});

it('asks for one rating a day of each kind', async () => {
  const { clock, member } = start();
  const wanted = async (chatType: number) =>
    (await member(`GET ${sessions}/getTchSessionNum`, { chatType })).data;
  const { sessionIds } = await begin(member);
  expect(await member(rate, { sessionIds, score: 7 })).toMatchObject({ code: 400 });
  await member(rate, { sessionIds, score: 4.5 });
  // Type 0 is the AI and type 1 a tutor. The refused 7 stored nothing, while the half star in 4.5
  // is allowed.
  expect([await wanted(0), await wanted(1)]).toEqual([false, true]);
  clock.now = new Date('2026-03-10T00:01+08:00');
  expect(await wanted(0)).toBe(true);
});

it('streams an answer only to a stored question, and stops with the line', async () => {
  // Only setTimeout is faked, so the awaited requests still run normally.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const { service, guest } = start();
  function ask() {
    const peer = { send: vi.fn(), close: vi.fn() };
    const line = service.connect(
      '/outside/answer/chat/aiQue/qrv100005',
      service.signIn('13800000005').token,
      peer,
    );
    line?.hear(JSON.stringify({ subject: 'math_pro', type: 'text', content: '为什么？' }));
    return { peer, line };
  }
  // No question has been stored yet, so the line is closed at once.
  expect(ask().peer.close).toHaveBeenCalled();
  await (await begin(guest)).say(10);
  const { peer, line } = ask();
  // This is long enough for exactly one piece of the answer. Running all remaining timers after
  // the line has ended would reveal any piece still sent.
  vi.advanceTimersByTime(510);
  line?.end();
  vi.runAllTimers();
  expect(peer.send).toHaveBeenCalledOnce();
});
