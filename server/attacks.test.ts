// Requests that once stopped the service for everybody. While each is being answered, somebody else's ordinary request
// must still get its response.
import { createAdaptorServer } from '@hono/node-server';
import jpeg from 'jpeg-js';
import { once } from 'node:events';
import { get, request, type IncomingMessage, type RequestOptions } from 'node:http';
import { buffer } from 'node:stream/consumers';
import { beforeEach, expect, it, onTestFinished } from 'vitest';
import { sheetQuestions, sheetSizes } from '@/platform/capture/sampleSheets';
import { sendOrder } from '@tests/buyer';
import { text } from '@/api/read';
import { UNREAD } from '@/features/chat/conversations';
import { asking, askingAs, longestWait, type Ask } from './asking';
import { calls, withFile, type Handler } from './call';
import { answerMessages } from './exam/answering/answerChats';
import { logicBank } from './exam/banks/banks';
import { ownQuestions } from './exam/books/ownQuestionRecords';
import { mostStored } from './limits';
import type { Kind, Stored } from './records';
import { createService, type Service } from './service';
import { chatMessages } from './system/chat';
import { questionsIn } from './system/questionReader';

/**
 * Each test gets a service of its own from `beforeEach`, so samples, counted tries and stored
 * records don't pass from one test to the next.
 */
let service: Service;
let now: Date;
/**
 * The service gets `() => now` and not the date itself, so a new value counts from its next look
 * at the clock. Nothing really waits.
 */
const pass = (minutes: number) => (now = new Date(now.getTime() + 60_000 * minutes));

beforeEach(() => {
  // Eight hours after midnight at +08:00. The tests of study time rest on this: 8 * 60 minutes are
  // the most that can have passed today.
  now = new Date('2026-03-09T08:00+08:00');
  service = createService({ now: () => now, smsCode: '246810' });
  // Vitest calls the function that `beforeEach` returns once the test has ended.
  return () => service.close();
});

/**
 * Signs in directly at the service, without a password, so it needs no request to the login whose
 * tries are counted below.
 */
const tokenOf = (phone: string) => ({ Authorization: `Bearer ${service.signIn(phone).token}` });
const student = '13800000005';

/** Sends a request while somebody else, who must not wait for it, sends ordinary ones. */
async function attack(path: string, request: RequestInit) {
  // The request must be under way before the measuring starts. Its promise is used twice:
  // `longestWait` watches for its end, and the last line takes the response from it.
  const attacked = service.request(path, { method: 'POST', ...request });
  // The bound is on processor time of the whole process, other threads included, between two
  // ordinary answers. A slow machine that merely idles doesn't fail the test, but one long
  // synchronous step does.
  expect(await longestWait(service, Promise.resolve(attacked))).toBeLessThan(1000);
  return (await (await attacked).json()) as { code: number };
}

const form = 'application/x-www-form-urlencoded';
/**
 * About 10 MB: 200,000 parts of 51 bytes, all with the same name and no content. The closing
 * boundary is left out.
 */
const parts = '--x\r\nContent-Disposition: form-data; name="a"\r\n\r\n\r\n'.repeat(200_000);
const upload = '/system/api/uploadImg';
/**
 * Counting in base 36 gives each member a different short name, such as "a" for 10 and "10" for
 * 36, so none replaces another when the text is parsed. With 200,000 members it comes to about
 * 1.75 MB.
 */
const record = (members: number) =>
  `{${Array.from({ length: members }, (_, at) => `"${at.toString(36)}":1`).join()}}`;

// Size alone doesn't settle these. The login refuses 8 MB with 413, but 1.6 MB of the same pairs
// gets 400 where a file may be sent, and so do the 10 MB of parts from a student. In the last row
// the body is divided by x while the header names y first: whoever goes by one name finds no
// parts, and whoever goes by the other finds 200,000.
it.each([
  ['a guest', '/system/user/login', form, 'a&'.repeat(4_000_000), 413],
  ['a guest who may send a file', '/outside/asrapi', form, 'a&'.repeat(800_000), 400],
  ["a guest's record", '/outside/asrapi', 'application/json', record(200_000), 400],
  ["a guest's nested lists", '/outside/asrapi', 'application/json', '['.repeat(2_000_000), 400],
  ["a student's nested lists", upload, 'application/json', '[{"a":'.repeat(2_000_000), 400],
  ["a guest's record inside a field", '/outside/asrapi', form, `q=${record(200_000)}`, 400],
  ['a student', upload, 'multipart/form-data; boundary=x', parts, 400],
  ['a student who names two boundaries', upload, 'multipart/form-data; boundary=y; boundary=x', parts, 400],
])('refuses the countless fields of %s', async (_, path, type, body, code) => {
  // Guests send no token; the rows for `upload` come from a student and need one.
  const headers = { 'Content-Type': type, ...(path.endsWith('uploadImg') && tokenOf(student)) };
  expect(await attack(path, { headers, body })).toMatchObject({ code });
});

it('answers a hand-in quickly that claims to have been interrupted thousands of times', async () => {
  const questions = logicBank.questions.slice(0, 30).map(({ id }) => id);
  const handIn = (interruptions: number) => {
    // Periods of 100 ms that begin 6 s apart, and no two of them touch, so they can't be merged
    // into fewer. With 500 interruptions, question 1 begins 6000 * 500 + 1000 ms ago, just over 50
    // minutes, and all 30 questions make 15,000 periods that reach back almost 25 hours.
    const periods = (place: number) =>
      Array.from({ length: interruptions }, (_, part) => {
        const from = now.getTime() - 6000 * (interruptions * place + part) - 1000;
        return [from, from + 100];
      });
    const body = JSON.stringify({
      answers: [{ queId: questions[0], userAnswer: 'A', answerTime: 60 }],
      studied: Object.fromEntries(questions.map((id, place) => [id, periods(place)])),
    });
    // The method is named here because the first hand-in goes straight to `service.request`,
    // without the POST that `attack` fills in.
    return { method: 'POST', headers: { 'Content-Type': 'application/json', ...tokenOf(student) }, body };
  };
  const path = '/exam/api/exam/practice/submit';
  // The first one also makes the samples.
  await service.request(path, handIn(0));
  expect(await attack(path, handIn(500))).toMatchObject({ code: 200 });
});

/** A photo of one colour. */
function photo([red, green, blue]: readonly number[], width: number, height: number) {
  const pixel = Uint8Array.from([red ?? 0, green ?? 0, blue ?? 0, 255]);
  // Four bytes a pixel: `at % 4` walks through red, green, blue and the full alpha again and
  // again, so byte 5 is the green of the second pixel.
  const data = new Uint8Array(4 * width * height).map((_, at) => pixel[at % 4] ?? 0);
  return jpeg.encode({ width, height, data }, 90).data;
}

/** The segment of a JPEG file that tells its size. */
function frame(width: number, height: number) {
  const segment = Buffer.from('ffc00011080000000003011100021100031100', 'hex');
  // Height comes before width, two bytes each, in place of the zeros at bytes 5 to 8. A side over
  // 65,535 would make the write throw.
  segment.writeUInt16BE(height, 5);
  segment.writeUInt16BE(width, 7);
  return segment;
}

it('reads a photo by its own size, whatever a header says, and refuses one without any', async () => {
  const [question] = sheetQuestions;
  // The reader finds the sample by the colour of its ground, so a plain photo in that colour is
  // enough to get its question back.
  expect(await questionsIn(() => photo(question?.ground ?? [], 80, 40), 'qrv100001')).toEqual([question]);

  const { width, height } = sheetSizes.questions;
  const flat = photo([0, 0, 0], 8, 8);
  // The width stands 7 bytes after the start of the marker, as in `frame`. Setting it to 0 leaves
  // the real picture without a usable size.
  const size = flat.indexOf('ffc0', 0, 'hex') + 7;
  flat.writeUInt16BE(0, size);
  // The made-up segment goes in right behind the first two bytes, which open a JPEG file. A reader
  // that believes the first size it meets would take this for a full sheet, although the picture
  // behind it is 8 by 8 with its width erased.
  const lying = Buffer.concat([flat.subarray(0, 2), frame(width, height), flat.subarray(2)]);
  const send = (path: string) => {
    const body = new FormData();
    body.set('file', new File([lying], 'a.jpg'));
    // No Content-Type is given, since the boundary in it has to be the one that is chosen when the
    // form is written out.
    return attack(path, { headers: tokenOf(student), body });
  };
  expect(await send('/exam/api/exam/paper/recognizeEduPaperCutUploadImg')).toMatchObject({ code: 200 });
  expect(await send('/system/api/chatGpt/recPictureQueByGpt')).toMatchObject({ code: 415 });
});

/** Serves these handlers, and returns how a student reaches them. */
async function serve(handlers: Record<string, Handler>) {
  // A handler named "GET /api/long" is reached at "/exam/api/long", because its family supplies
  // the first part of the path. This service hides the outer one and runs on the real clock.
  const service = createService({ families: { './exam/': { default: handlers } } });
  const headers = { Authorization: `Bearer ${service.signIn(student).token}` };
  const server = createAdaptorServer(service);
  onTestFinished(() => void server.close());
  // Port 0 lets the system pick a free one. `listen` returns the server and reports later, so it
  // isn't too late to wait for the event here.
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const address = server.address();
  // `agent: false` gives each request a connection of its own; with a shared agent, they might
  // reuse one.
  return { port: typeof address === 'object' ? address?.port : undefined, headers, agent: false as const };
}

/** Asks for replies of 12 MB over connections of its own, and reads only the last one. */
async function leaveUnread(address: RequestOptions, count: number) {
  const replies = [];
  for (let sent = 0; sent < count; sent += 1) {
    const request = get({ ...address, path: '/exam/api/long' });
    // The response event comes with the headers, while the body waits in the connection. As the
    // next request is sent only after that, the replies are ordered from oldest to newest.
    replies.push((await once(request, 'response'))[0] as IncomingMessage);
  }
  return replies;
}

it('ends the replies that a sender has left unread for longest, and not the new ones', async () => {
  const address = await serve(calls({ 'GET /api/long': () => 'x'.repeat(12 * 1024 ** 2) }));
  const replies = await leaveUnread(address, 12);
  const lengthOf = (reply?: IncomingMessage) => (reply ? buffer(reply).then(({ length }) => length) : 0);
  // Of twelve replies of 12 MB, the oldest has been cut off and the newest arrives whole. It is a
  // little longer than the text itself, because the reply wraps it in JSON.
  await expect(lengthOf(replies[0])).rejects.toThrow('aborted');
  expect(await lengthOf(replies.at(-1))).toBeGreaterThan(12 * 1024 ** 2);
  // Replies that are still unread would hold their connections open, and the server couldn't
  // finish closing.
  for (const reply of replies) reply.destroy();
});

it('takes no more work from a sender who closes each connection before the work on it has ended', async () => {
  const ends: (() => void)[] = [];
  let onWork: (() => void) | undefined;
  // The work ends only when the test calls the function kept in `ends`, so every piece that has
  // begun stays unfinished through the whole loop.
  const work = withFile(() => {
    onWork?.();
    return new Promise<void>((end) => ends.push(end));
  });
  const address = await serve(calls({ 'POST /api/work': work }));
  for (let sent = 0; sent < 60; sent += 1) {
    const asked = request({ ...address, method: 'POST', path: '/exam/api/work' });
    // A round goes on as soon as the work has begun or the request has been refused, whichever
    // comes first. `onWork` has to be set before `end` sends the body. The spaces after the braces
    // leave the 2 MB valid JSON.
    await new Promise<void>((resolve) => {
      onWork = resolve;
      asked
        .on('response', resolve)
        .on('error', resolve)
        .end('{}'.padEnd(2 * 1024 ** 2));
    });
    asked.destroy();
  }
  // Twelve of the 60 never began. Closing a connection doesn't free its place while the work
  // behind it goes on; otherwise all 60 would be in here.
  expect(ends).toHaveLength(48);
  for (const end of ends) end();
});

it('does not keep somebody new waiting for all that another has sent over new connections', async () => {
  const work = () => {
    // Spins for 6 ms without giving way, so nothing else can be answered meanwhile. Fifty of these
    // take 300 ms.
    for (const end = performance.now() + 6; performance.now() < end;);
  };
  const address = await serve(calls({ 'GET /api/work': work, 'GET /api/noToken/quick': () => true }));
  const answered: string[] = [];
  // The empty default replaces the headers in `address`, so the quick request comes from a guest
  // and not from the student. All requests share one network address.
  const ask = async (path: string, headers = {}) => {
    const [reply] = (await once(get({ ...address, headers, path }), 'response')) as [IncomingMessage];
    answered.push(path);
    reply.resume();
  };
  const crowd = Array.from({ length: 50 }, () => ask('/exam/api/work', address.headers));
  // The quick request is sent last. Strictly in order of arrival it would come at place 50, so a
  // place below 40 shows that it was let past the student's queue.
  await Promise.all([...crowd, ask('/exam/api/noToken/quick')]);
  expect(answered.indexOf('/exam/api/noToken/quick')).toBeLessThan(40);
});

/** Sends requests from this network address. */
function askingFrom(address: string) {
  // The shape in which the Node.js server hands its connection to the service, reduced to the
  // address.
  const env = { incoming: { socket: { remoteAddress: address } } };
  return async (path: string, sent?: object) => {
    // An empty object still counts as something sent and makes this a POST; leaving it out makes a
    // GET.
    const body = sent && JSON.stringify(sent);
    const response = await service.request(path, { method: sent ? 'POST' : 'GET', body }, env);
    return (await response.json()) as { code: number };
  };
}

it('answers all that 600 guests of one school ask at once, and somebody else before that', async () => {
  const ended: string[] = [];
  const ask = async (address: string) => {
    const { code } = await askingFrom(address)('/system/api/noToken/appIndexPop/getAppPop');
    // A refused request leaves its code in the list instead of its address, so one look at the set
    // shows whether any was refused.
    ended.push(code === 200 ? address : `${code}`);
  };
  const school = Array.from({ length: 3600 }, () => ask('10.0.2.1'));
  await Promise.all([...school, ask('10.0.2.2')]);
  expect(new Set(ended)).toEqual(new Set(['10.0.2.1', '10.0.2.2']));
  // The other address asked after all 3600, six for each guest, yet it must be among the first
  // hundred to be answered.
  expect(ended.indexOf('10.0.2.2')).toBeLessThan(100);

  await Promise.all(Array.from({ length: 6000 }, () => ask('10.0.2.3')));
  // The first 3601 entries belong to the round before. Of 6000 requests from one address, some are
  // answered and the others get 429.
  expect(new Set(ended.slice(3601))).toEqual(new Set(['10.0.2.3', '429']));
});

it('lets no stranger lock the owner out, who enters with her password or with a new code', async () => {
  const [stranger, owner] = [askingFrom('10.0.0.1'), askingFrom('10.0.0.2')];
  const signIn = (from: typeof stranger, password: string) =>
    from('/system/user/login', { phonenumber: student, password });
  const enter = (from: typeof stranger, code: string) =>
    from(`/system/user/code/verLogCode/${student}/${code}`, {});
  const sendCode = () => owner(`/system/user/code/sendCode/1/${student}`);

  await sendCode();
  for (let wrong = 0; wrong < 10; wrong += 1) {
    expect(await signIn(stranger, 'wrong')).toMatchObject({ code: 401 });
    expect(await enter(stranger, '000000')).toMatchObject({ code: 401 });
  }
  // Now not even the right ones let the stranger in, while the owner has a way from everywhere.
  expect(await signIn(stranger, 'quorvi-demo')).toMatchObject({ code: 429 });
  // The service sends the same digits each time, so it isn't the code that is wrong here: this
  // sender has used up the tries for it. The owner enters with the same code two lines below, and
  // a newly sent one gives the stranger tries again.
  expect(await enter(stranger, '246810')).toMatchObject({ code: 401 });
  expect(await signIn(owner, 'quorvi-demo')).toMatchObject({ code: 200 });
  expect(await enter(owner, '246810')).toMatchObject({ code: 200 });
  pass(1);
  await sendCode();
  expect(await enter(stranger, '246810')).toMatchObject({ code: 200 });
});

it('pauses the password login for everybody when many strangers are guessing', async () => {
  const signIn = (from: number, password: string) =>
    askingFrom(`10.0.0.${from}`)('/system/user/login', { phonenumber: student, password });
  // Twenty addresses with five wrong tries each, half of the ten that one address was allowed
  // above. So it is their sum that stops the last sign-in, which comes from a new address with the
  // right password.
  for (let tried = 0; tried < 100; tried += 1) await signIn(tried % 20, 'wrong');
  expect(await signIn(99, 'quorvi-demo')).toMatchObject({ code: 429 });
});

it('keeps nobody waiting while many passwords are checked', async () => {
  // One try from each address, and 60 in all, stays below both bounds on wrong passwords, so the
  // passwords really are hashed. `longestWait` counts the time of the hashing threads, too.
  const signIns = Array.from({ length: 60 }, (_, place) =>
    askingFrom(`10.0.1.${place}`)('/system/user/login', { phonenumber: student, password: 'wrong' }),
  );
  expect(await longestWait(service, Promise.all(signIns))).toBeLessThan(1000);
});

it('sends no codes to crowds of strangers, nor one after the other to the same phone', async () => {
  const send = async (phone: number) =>
    (await asking(service)(`GET /system/user/code/sendCode/0/${phone}`)).data;
  const sent = await Promise.all(Array.from({ length: 100 }, (_, place) => send(13_900_000_000 + place)));
  expect(sent.filter((answer) => answer === 'OK')).toHaveLength(30);
  pass(10);
  const again = [];
  // Twelve requests for one number, a minute apart, bring ten codes. They are far fewer than the
  // 30 that the crowd got at once, so this bound is the phone's own.
  for (let times = 0; times < 12; times += 1) {
    again.push(await send(13_900_000_000));
    pass(1);
  }
  expect(again.filter((answer) => answer === 'OK')).toHaveLength(10);
});

it("tells nobody another account's push id, and lets a phone change hands", async () => {
  const [one, other] = [askingAs(service, student), askingAs(service, '13800000001')];
  const cidOf = async (ask: typeof one, openid: string) =>
    (await ask(`GET /system/api/sys/user/getCidByOpenid/${openid}`)).data;
  await one('GET /system/api/sys/user/addCidById/5/phone-a');
  expect(await cidOf(one, 'qrv100005')).toMatchObject({ cid: 'phone-a' });
  expect(await cidOf(other, 'qrv100005')).toMatchObject({ userOpenid: 'qrv100005', cid: '' });
  await other('GET /system/api/sys/user/addCidById/1/phone-a');
  // When the other account claimed the phone, `releaseCid` wrote "null" here. The account sees
  // that word because `cidFor` shows it its own entry as stored.
  expect(await cidOf(one, 'qrv100005')).toMatchObject({ cid: 'null' });
  expect(await cidOf(other, 'qrv100001')).toMatchObject({ cid: 'phone-a' });
});

it('counts no more study time than has passed', async () => {
  const ask = askingAs(service, student);
  const report = (learnTime: number) => ask('POST /exam/api/exam/studyRecord/add', { queNum: 0, learnTime });
  const studied = async () =>
    (await ask('GET /exam/api/exam/studyRecord/getByStudyDate', { studyDate: '2026-03-09' })).data;
  for (let times = 0; times < 20; times += 1) await report(1440);
  expect(await studied()).toMatchObject({ learnTime: 8 * 60 });
  pass(10);
  // The small report comes first and uses 4 of the 10 new minutes, which leaves 6 for the next
  // one, however much it claims: 480 + 4 + 6 = 490.
  await report(4);
  await report(1440);
  expect(await studied()).toMatchObject({ learnTime: 8 * 60 + 10 });
});

it('counts what a phone without a clock has studied as studied just now', async () => {
  const ask = askingAs(service, student);
  // The earliest time that a Date can hold. The 60 minutes must still appear under today.
  await ask('POST /exam/api/exam/studyRecord/add', { queNum: 0, learnTime: 60, endedAt: -8.64e15 });
  pass(10);
  await ask('POST /exam/api/exam/practice/submit', {
    sessionId: 'practice',
    answers: [{ queId: 320_001, userAnswer: 'A', answerTime: 600 }],
    studied: { 320_001: [[0, 600_000]] },
  });
  const asked = { studyDate: '2026-03-09' };
  expect(await ask('GET /exam/api/exam/studyRecord/getByStudyDate', asked)).toMatchObject({
    data: { learnTime: 70, queNum: 1 },
  });
});

it('counts ten hand-ins of one question three times, and for no longer than an exam until more time has passed', async () => {
  const ask = askingAs(service, student);
  const answers = [{ queId: 320_001, userAnswer: 'A', answerTime: 9e9 }];
  const studied = async () =>
    (await ask('GET /exam/api/exam/studyRecord/getByStudyDate', { studyDate: '2026-03-09' })).data;
  // Each hand-in has its own `sessionId`, so none passes for a repeat of another. All the same,
  // the question counts three times and the time stops at 240 minutes. Ten minutes later there is
  // room for just ten more.
  for (let time = 0; time < 10; time += 1)
    await ask('POST /exam/api/exam/practice/submit', { sessionId: `practice ${time}`, answers });
  expect(await studied()).toMatchObject({ learnTime: 240, queNum: 3 });
  pass(10);
  await ask('POST /exam/api/exam/practice/submit', { sessionId: 'later', answers });
  expect(await studied()).toMatchObject({ learnTime: 250 });
});

it('believes no minutes of a lesson or of a planned task that nobody can have studied', async () => {
  const ask = askingAs(service, student);
  const supervisor = '/plan/api/aiSupervisor';
  await ask(`GET ${supervisor}/dayTask/generateDayTask`, { planDate: '2026/03/09' });
  const lesson = { courseId: 201, oneMulu: 0, twoMulu: 0, threeMulu: 0 };
  const watched = { ...lesson, lookTime: 99_999_999, courseTime: 99_999_999 };
  await ask('POST /plan/api/teach/userLookCourseDetail/add', watched);
  expect((await ask(`GET ${supervisor}/rank/studyTime`)).data).toContainEqual({
    nickName: '许念安',
    studyTimeMin: 240,
  });

  const task = { taskName: '刷题', startTime: '08:00', finish: true, taskFinishTime: 99_999_999 };
  const plan = { planDate: '2026/03/09', stuAllgoal: [task] };
  const listed = async () =>
    (await askingAs(service, '13800000003')('GET /plan/api/plan/userPlan/getStudyTimeOfTD')).data;
  const eightHours = expect.objectContaining({ stuOpenid: 'qrv100005', studyTime: 480 }) as unknown;
  const { data: planid } = await ask('POST /plan/api/plan/userPlan/add', plan);
  expect(await listed()).toContainEqual(eightHours);
  // The same task twice, each with an endless time. The total stays at the 480 minutes since
  // midnight, so the bound holds for the day's sum and not for each task.
  await ask('POST /plan/api/plan/userPlan/updateByField', { planid, stuAllgoal: [task, task] });
  expect(await listed()).toContainEqual(eightHours);
});

it('keeps nobody waiting for an account at its bound, and takes from it only what makes room, hand-ins and orders', async () => {
  const [ask, other] = [askingAs(service, student), askingAs(service, '13800000001')];
  const tutor = askingAs(service, '13800000006');
  const { userOpenid } = service.signIn(student).user;
  const long = '长'.repeat(10_000);
  // Copies one sample until the account's records of all kinds together reach this share. Shares
  // therefore add up: questions fill the first half, and the two kinds of message a quarter each.
  // The size is looked at before each record, so the account ends at its bound or slightly above.
  // A kind without samples would add nothing.
  function fill<T extends Stored>(kind: Kind<T>, share: number, change: Partial<T>) {
    const records = service.store.of(kind);
    for (const sample of records.newest({}, 1))
      while (service.store.sizeOf(userOpenid) < share * mostStored) records.add({ ...sample, ...change });
  }
  const { data } = await ask('POST /system/api/system/chatSession/add', { toOpenid: 'qrv100001' });
  const said = { sessionIds: text(data), fromOpenid: userOpenid, toOpenid: 'qrv100001', isRead: UNREAD };
  const sides = { sessionIds: 'answer-2', fromOpenid: userOpenid, toOpenid: 'qrv100006' };
  const asked = { ...sides, role: '学生', isRead: UNREAD } as const;
  service.store.transaction(() => {
    fill(ownQuestions, 0.5, { userOpenid, question: long });
    fill(answerMessages, 0.75, { ...asked, content: long });
    fill(chatMessages, 1, { ...said, content: long });
  });

  // Pages of the student as well as of those he has written to. The messages are his and count
  // toward his account, but it is the others who have to load them as unread.
  const openings: [Ask, string, object?][] = [
    [ask, 'POST /exam/api/exam/queSelectUserPhotoInput/pageByItems/1/15'],
    [ask, 'POST /exam/api/exam/userPracticeError/pageByItems/1/8', { subject: '数学' }],
    [other, 'GET /system/api/system/chatDetail/getAllNotRead'],
    [other, 'GET /system/api/system/msgCenter/getUnReadChatNum'],
    [tutor, 'POST /exam/api/exam/aiAnswerAueChatSession/pageByTchFrom/1/15'],
    [tutor, 'GET /exam/api/exam/aiAnswerQueTeacher/getTchByOpenid/qrv100006'],
    [other, 'GET /system/api/system/chatDetail/pageByIds/1/15', said],
  ];
  for (const [open, page, sent] of openings) {
    // The first opening also makes the samples.
    await open(page, sent);
    // Ten openings at once, so the bound holds for their work together and not just for a single
    // page.
    const ten = Promise.all(Array.from({ length: 10 }, () => open(page, sent)));
    expect(await longestWait(service, ten), page).toBeLessThan(1000);
    expect((await ten).map(({ code }) => code)).toEqual(Array(10).fill(200));
  }

  const plan = { planDate: '2026/05/09', stuAllgoal: [{ taskName: '刷题', startTime: '08:00' }] };
  const addPlan = (by: Ask) => by('POST /plan/api/plan/userPlan/add', plan);
  expect(await addPlan(ask)).toMatchObject({
    code: 413,
    msg: expect.stringContaining('请先删减') as unknown,
  });
  // The same plan from somebody else is taken: the bound belongs to the account and not to the
  // service.
  expect(await addPlan(other)).toMatchObject({ code: 200 });
  const answers = [{ queId: 320_001, userAnswer: 'A', answerTime: 60 }];
  expect(await ask('POST /exam/api/exam/practice/submit', { answers })).toMatchObject({ code: 200 });
  const item = { productId: 1, productAttr: '数学精讲 单册', productPrice: 59.8, buyCount: 1 };
  expect(await sendOrder(ask, { item, payAmount: 67.8 })).toMatchObject({ code: 200 });

  const [question] = service.store.of(ownQuestions).newest({ userOpenid }, 1);
  // Two characters in place of 10,000. An update that shortens is allowed at the bound, and this
  // one frees enough for the plan, whatever the hand-in and the order have added.
  const shorter = { ...question, question: '题目' };
  expect(await ask('POST /exam/api/exam/queSelectUserPhotoInput/updateById', shorter)).toMatchObject({
    code: 200,
  });
  expect(await addPlan(ask)).toMatchObject({ code: 200 });
});
