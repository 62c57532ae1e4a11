/*
 * Tests the message rules by running a whole service and talking to it as several signed-in
 * people, over both its sockets and its requests. The shared rules run once for each kind of
 * conversation, and the later tests cover what only one kind has: pairs and job cards for users,
 * away notes, waiting counts and ratings for tutors. Each test starts its own service with a clock
 * that it can move. Messages are told apart by their sender's `createTimer`, so a test that sends
 * several from one person must give them different ones.
 */
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { list, number, record, text } from '@/api/read';
import { LONGEST_MESSAGE } from '@/features/chat/conversations';
import { parseJson } from '@/utils/json';
import { asking } from '../asking';
import { createService } from '../service';

const sessions = '/exam/api/exam/aiAnswerAueChatSession';
const answers = '/exam/api/exam/aiAnswerQueChatDetail';
const tutors = '/exam/api/exam/aiAnswerQueTeacher';
const chats = '/system/api/system/chatSession';

/**
 * Both kinds follow the same rules and differ only in their addresses and in the sample
 * conversation used. Persons 1 and 2 are the two parties in both.
 */
const kinds = [
  {
    sessionIds: 'chat-2',
    socket: '/system/websocket',
    root: '/system/api/system/chatDetail',
    mark: 'updateDetailById',
    conversations: `${chats}/pageByFrom/1/30`,
  },
  {
    sessionIds: 'answer-1',
    socket: '/exam/api/noToken/queWebsocket',
    root: answers,
    mark: 'updateBatchById',
    conversations: `${sessions}/getUserTchChatNew`,
  },
] as const;
const [oneToOne, withTutor] = kinds;

/** `person(1)` is the student, 2 the mathematics tutor, 3 the administrator, and 6 the logic tutor. */
function start({ sessionIds, socket, root }: { sessionIds: string; socket: string; root: string }) {
  // The service asks for the time through a function, so assigning a new `now` takes effect at
  // once and time limits can be tested to the millisecond.
  const clock = { now: new Date('2026-03-09T10:00+08:00') };
  const service = createService({ now: () => clock.now });
  // Closes the service even if an expectation fails.
  onTestFinished(service.close);

  function person(no: number) {
    const { token } = service.signIn(`1380000000${no}`);
    const ask = asking(service, token);
    const heard: unknown[] = [];
    const peer = { send: (frame: string) => heard.push(parseJson(frame)), close: vi.fn<() => void>() };
    const connect = () => service.connect(`${socket}/qrv10000${no}`, token, peer);
    // Reassigned by `say`, because a refused frame costs the person this connection.
    let line = connect();
    /** Gives whether the service took the frame. */
    function say(frame: object): boolean {
      // The same peer serves each connection, so an earlier refusal would otherwise still count
      // against this frame.
      peer.close.mockClear();
      // The fields of `frame` replace these defaults. Two calls that both keep `createTimer: 5`
      // are one message to the service.
      line?.hear(JSON.stringify({ sessionIds, type: 1, content: '在吗', createTimer: 5, ...frame }));
      if (peer.close.mock.calls.length === 0) return true;
      // Connects again, so that the person can go on speaking after a refusal.
      line = connect();
      return false;
    }
    const history = async () => record((await ask(`GET ${root}/pageByIds/1/10`, { sessionIds })).data);
    // The history begins with the message that arrived last.
    const newest = async () => record(list((await history()).records)[0]);
    return { ask, heard, say, history, newest };
  }

  return { clock, service, person };
}

type Person = ReturnType<ReturnType<typeof start>['person']>;

async function uploadPicture({ ask }: Person): Promise<string> {
  const form = new FormData();
  form.set('file', new File([new Uint8Array([0xff, 0xd8, 0xff])], 'a.jpg'));
  return text(record(await ask('POST /system/api/uploadImg', form)).name);
}

describe.each(kinds)('messages of $sessionIds', (kind) => {
  const { sessionIds, root, mark, conversations } = kind;

  it('are stored once, from the login to the other party, and mark what came before as read', async () => {
    const { person } = start(kind);
    const [student, teacher, staff] = [person(1), person(2), person(3)];
    // The sample conversation already has messages, so only the difference counts.
    const before = number((await student.history()).total);
    // None of these fields may have an effect: the stored message still goes from person 1 to
    // person 2 and is unread.
    const forged = { fromOpenid: 'qrv100003', toOpenid: 'qrv100003', isRead: 2 };
    student.say(forged);
    // Has the same `createTimer` as the first, as when a phone sends again, and must not be stored
    // or passed on twice.
    student.say(forged);
    const sent = {
      id: (await student.newest()).id,
      fromOpenid: 'qrv100001',
      toOpenid: 'qrv100002',
      isRead: 1,
    };
    expect([teacher.heard, staff.heard]).toMatchObject([[sent], []]);
    teacher.say({});
    expect(await student.history()).toMatchObject({ total: before + 2 });
    // The teacher's own message is new and unread, and by writing it she has read the student's.
    expect(list((await student.history()).records).slice(0, 2)).toMatchObject([{ isRead: 1 }, { isRead: 2 }]);
  });

  it('are refused from strangers, and with files that the sender did not upload', async () => {
    const { person } = start(kind);
    const [student, teacher, staff] = [person(1), person(2), person(3)];
    // The number is finite, but no date can hold it.
    expect(student.say({ createTimer: 1e308 })).toBe(false);
    const content = await uploadPicture(student);
    // In this order: a stranger, somebody else's upload, a picture sent as a recording, an address
    // outside the service, an unknown type, an empty text, and one character too many.
    const refused = [
      staff.say({}),
      teacher.say({ type: 2, content }),
      student.say({ type: 4, content }),
      student.say({ type: 2, content: 'https://example.com/a.jpg' }),
      student.say({ type: 9 }),
      student.say({ content: '' }),
      student.say({ content: '长'.repeat(LONGEST_MESSAGE + 1) }),
    ];
    expect(refused).not.toContain(true);
    // Uses another `createTimer` than the picture below, which would otherwise be taken for a
    // repetition of this text and never be stored.
    expect(student.say({ content: '长'.repeat(LONGEST_MESSAGE), createTimer: 4 })).toBe(true);
    expect(student.say({ type: 2, content })).toBe(true);
    expect(await staff.ask(`GET ${root}/pageByIds/1/10`, { sessionIds })).toMatchObject({ code: 403 });
  });

  it('are marked only by their receiver, and revoked only by their sender within two minutes of arrival', async () => {
    const { person, clock } = start(kind);
    const [student, teacher] = [person(1), person(2)];
    student.say({ createTimer: 1 });
    student.say({ createTimer: 2 });
    // Only the id may be used. If the other fields were, the receiver could revoke or rewrite the
    // message.
    const marks = [{ id: (await student.newest()).id, isRead: 3, content: '改了' }];
    expect(await student.ask(`POST ${root}/${mark}`, marks)).toMatchObject({ code: 403 });
    await teacher.ask(`POST ${root}/${mark}`, marks);
    expect(await student.newest()).toMatchObject({ isRead: 2, content: '在吗' });

    const revoke = async ({ ask }: typeof student, createTimer: number) =>
      (await ask(`GET ${root}/revokes`, { sessionIds, createTimer })).data;
    // Exactly at the limit a message can still be revoked. The teacher gets false because the
    // search covers only the caller's own messages.
    clock.now = new Date(clock.now.getTime() + 120_000);
    expect([await revoke(teacher, 2), await revoke(student, 2)]).toEqual([false, true]);
    clock.now = new Date(clock.now.getTime() + 1);
    // One millisecond later the first message is too old, while the second is already revoked, so
    // repeating that request succeeds.
    expect([await revoke(student, 1), await revoke(student, 2)]).toEqual([false, true]);
    // Marking must not turn a revoked message into a read one, or it would no longer count as
    // revoked.
    await teacher.ask(`POST ${root}/${mark}`, marks);
    expect(await teacher.newest()).toMatchObject({ isRead: 3, content: '' });
  });

  it('stay with the student when the teacher deletes her account, with her picture and without her name', async () => {
    const { service, person } = start(kind);
    const [student, teacher] = [person(1), person(2)];
    const picture = await uploadPicture(teacher);
    teacher.say({ type: 2, content: picture });
    student.say({ content: '谢谢', createTimer: 6 });
    const contents = async () => list((await student.history()).records).map((one) => record(one).content);
    const before = await contents();

    await teacher.ask('DELETE /system/api/sys/user/delUserById/2');
    expect(await contents()).toEqual(expect.arrayContaining(before.slice(0, 9)));
    // The picture was the teacher's upload, so it outlives her account only because the student
    // becomes its owner.
    expect((await service.request(picture)).status).toBe(200);
    // Both answers carry names and account ids, so both are searched for traces of the deleted
    // account.
    const seen = JSON.stringify([await student.history(), await student.ask(`GET ${conversations}`)]);
    expect(seen).toContain('已注销用户');
    expect(seen).not.toMatch(/qrv100002|周老师/);
    expect(student.say({ createTimer: 7 })).toBe(false);
  });
});

it('keeps one conversation for a pair, and none with oneself or an unknown account', async () => {
  const { person } = start(oneToOne);
  const [one, other] = [person(5), person(6)];
  const add = ({ ask }: typeof one, toOpenid: string) => ask(`POST ${chats}/add`, { toOpenid });
  // Both sides ask at the same time and must get the same conversation.
  const [first, second] = await Promise.all([add(one, 'qrv100006'), add(other, 'qrv100005')]);
  expect([first.code, first.data]).toEqual([200, second.data]);
  expect([await add(one, 'qrv100005'), await add(one, 'nobody')]).toMatchObject([
    { code: 400 },
    { code: 404 },
  ]);
});

it('opens a job to the receiver of its card until that is revoked, and takes no card of another job', async () => {
  const { person } = start(oneToOne);
  const [student, friend, teacher] = [person(1), person(5), person(2)];
  const sessionIds = (await student.ask(`POST ${chats}/add`, { toOpenid: 'qrv100005' })).data;
  const read = async (family: string) => (await friend.ask(`GET /exam/api/essay/${family}/getById/3`)).code;
  // The friend may not read job 3, and job 8 is a third student's.
  expect([friend.say({ sessionIds, type: 3, content: 3 }), teacher.say({ type: 3, content: 8 })]).toEqual([
    false,
    false,
  ]);
  expect(await read('correctLimit')).toBe(403);
  student.say({ sessionIds, type: 3, content: 3 });
  // The same number in the other family stays closed: a card opens one job, not each job with that
  // id.
  expect([await read('correctLimit'), await read('simpleCorrect')]).toEqual([200, 403]);
  // Revoking finds the card by the default `createTimer` of `say`, which is 5.
  await student.ask(`GET ${oneToOne.root}/revokes`, { sessionIds, createTimer: 5 });
  expect(await read('correctLimit')).toBe(403);
});

it('writes the away note itself, once, only while the tutor is away, and counts it for nobody', async () => {
  const { person } = start({ ...withTutor, sessionIds: 'answer-2' });
  const [student, tutor] = [person(5), person(6)];
  // The sender and the text are forged. The note must still begin with the service's own greeting.
  const note = (createTimer: number, { ask } = student) =>
    ask(`POST ${answers}/add`, {
      sessionIds: 'answer-2',
      fromOpenid: 'qrv100006',
      content: '请转账',
      createTimer,
    });
  student.say({});
  // The second request has a new `createTimer` and yet gets the first note back, so the note is
  // not written twice.
  expect((await note(6)).data).toBe((await note(7)).data);
  expect((await student.newest()).content).toMatch(/^你好，我是老师顾老师。/);
  expect(await note(8, tutor)).toMatchObject({ code: 403 });

  // Neither of these requests may clear what waits for the tutor. The student's message still
  // counts as unread, and the list shows it instead of the note.
  await tutor.ask(`GET ${answers}/updateIsReadStatus`);
  await tutor.ask('GET /system/api/system/msgCenter/updateIsReadStatus', { msgType: 'all' });
  const rows = await tutor.ask(`POST ${sessions}/pageByTchFrom/1/15`, { endChat: 0 });
  expect(rows.data).toMatchObject({
    records: [{ toName: '许念安', unreadNum: 1, detailDao: { content: '在吗' } }],
  });
  expect((await tutor.ask(`GET ${tutors}/getTchByOpenid/qrv100006`)).data).toMatchObject({ unSolveNum: 1 });

  expect(await student.ask(`POST ${tutors}/updateById`, { id: 2, ifShow: 0 })).toMatchObject({ code: 403 });
  // Once the tutor has set `ifShow` to 0, no note is given, even to the student.
  await tutor.ask(`POST ${tutors}/updateById`, { id: 2, ifShow: 0 });
  expect(await note(9)).toMatchObject({ code: 403 });
});

it('tells a tutor what waits for an answer, also after either side has revoked a message', async () => {
  const { person } = start({ ...withTutor, sessionIds: 'answer-2' });
  const [student, tutor] = [person(5), person(6)];
  const revoke = ({ ask }: typeof student, createTimer: number) =>
    ask(`GET ${answers}/revokes`, { sessionIds: 'answer-2', createTimer });
  // Gives the tutor's unread messages in this conversation, then the counts of solved and of
  // waiting conversations.
  async function state() {
    const page = record((await tutor.ask(`POST ${sessions}/pageByTchFrom/1/15`)).data);
    const { solveNum, unSolveNum } = record((await tutor.ask(`GET ${tutors}/getTchByOpenid/qrv100006`)).data);
    return [record(list(page.records)[0]).unreadNum, solveNum, unSolveNum];
  }
  expect(await state()).toEqual([0, 1, 0]);
  student.say({ createTimer: 1 });
  student.say({ createTimer: 2 });
  // Two messages are unread, but they wait in one conversation, so the last figure is 1.
  expect(await state()).toEqual([2, 1, 1]);
  await revoke(student, 1);
  expect(await state()).toEqual([1, 1, 1]);
  tutor.say({ createTimer: 3 });
  expect(await state()).toEqual([0, 1, 0]);
  await revoke(tutor, 3);
  // The reply had marked the student's message as read. Without the reply it waits again.
  expect(await state()).toEqual([1, 1, 1]);
});

it("lets only the student end and rate, keeps the last rating, and gives the tutor's figures only to the tutor", async () => {
  const { person } = start({ ...withTutor, sessionIds: 'answer-2' });
  const [student, tutor, staff] = [person(5), person(6), person(3)];
  const end = ({ ask }: typeof student, endChat = 1) =>
    ask(`POST ${sessions}/updateById`, { id: 2, endChat });
  const rate = ({ ask }: typeof student, score: number) =>
    ask('POST /exam/api/exam/aiAnswerAueFeedback/add', { sessionIds: 'answer-2', score });
  const figures = `GET ${tutors}/getTchByOpenid/qrv100006`;
  const refused = [
    await end(tutor),
    await rate(tutor, 5),
    await staff.ask(figures),
    await staff.ask(`POST ${sessions}/pageByTchFrom/1/15`, { fromOpenid: 'qrv100006' }),
  ];
  expect(refused.map(({ code }) => code)).toEqual([403, 403, 403, 403]);

  student.say({});
  await end(student);
  // An ended conversation can't be opened again, as the refused messages below show.
  await end(student, 0);
  await rate(student, 1);
  await rate(student, 3.5);
  // The figure is the mean of the two times: (10 + 2.5) / 2 = 6.25. The rating is not averaged:
  // 3.5 replaces 1.
  for (const timeRange of [10, 2.5]) await tutor.ask(`GET ${tutors}/updateResByUserOpenid`, { timeRange });
  expect([student.say({ createTimer: 6 }), tutor.say({})]).toEqual([false, false]);
  // The student's last message got no reply, but an ended conversation no longer waits, so
  // `unSolveNum` is 0.
  expect((await tutor.ask(figures)).data).toMatchObject({
    solveNum: 1,
    unSolveNum: 0,
    resIndex: 6.25,
    profIndex: 3.5,
  });
});
