/*
 * Plays whole essay workflows through requests to the service, as a student, the teacher who holds
 * the job, a reviewer and outsiders, and then compares the replies with the records in the store.
 * Each test starts its own service on the sample data, so the ids and balances below hold at the
 * start of every test. Many requests are sent twice on purpose: a retry must get the same answer
 * without a second credit, count or notice. The expected numbers depend on the samples, where
 * credit record 1 begins with 3 in each of its three balances.
 */
import { list, record, text } from '@/api/read';
import { inReview, jobTypes, passed, readJob, waiting, type JobType } from '@/features/essays/job';
import { passedNotice } from '@/features/essays/moveNotices';
import { essayPictures } from '@/utils/pictureMarkup';
import { readPdf } from '@tests/readPdf';
import { expect, it, onTestFinished } from 'vitest';
import { asking, askingAs } from '../../asking';
import { createService } from '../../service';
import { notices } from '../../system/notices';
import { credits } from './essayCredits';
import { jobs } from './essayJobs';
import { ratings, rounds } from './essayRounds';
import { teachers } from './essayTeachers';

/**
 * Requests are made by phone number, while the records name the same accounts by openid: the
 * student is qrv100001, the holder qrv100002 and the reviewer qrv100003.
 */
const phones = {
  student: '13800000001',
  holder: '13800000002',
  reviewer: '13800000003',
  stranger: '13800000005',
  otherTeacher: '13800000006',
};
type Who = keyof typeof phones;

// The sample student's jobs with the sample teacher.
const fine = { passed: 3, inReview: 6, waiting: 7 };
/**
 * `held` and `untaken` differ in what the student may do: an untaken job can be revoked, a held
 * one cannot.
 */
const simple = { passed: 1, inReview: 4, held: 5, untaken: 6 };

/**
 * Builds a service for one test and closes it when that test ends, also when it fails. `store`
 * gives direct access to the records, to set up a state or to check one without going through a
 * route.
 */
function start() {
  const service = createService();
  onTestFinished(service.close);
  // A string pattern replaces the first match alone, so just the space after the method turns into
  // the path prefix: "GET correctLimit/getById/3" becomes "GET
  // /exam/api/essay/correctLimit/getById/3".
  const ask = (who: Who, call: string, sent?: object) =>
    askingAs(service, phones[who])(call.replace(' ', ' /exam/api/essay/'), sent);
  const read = async (who: Who, id: number, type: JobType = 'fine') =>
    readJob((await ask(who, `GET ${type === 'fine' ? 'correctLimit' : 'simpleCorrect'}/getById/${id}`)).data);
  return { service, store: service.store, ask, read };
}

/**
 * A complete hand-in for the holder. Its `apprType` also decides which balance pays for a fine
 * job: this one takes from `chineseNum`, and "英语二" takes from `englishNum`. A simple job takes
 * from `favourableNum`.
 */
const form = {
  apprType: '199北京',
  sysYear: '2025年真题',
  sysType: '论说文',
  tchOpenid: 'qrv100002',
  followTch: '周老师',
  apprContext: '正文',
  apprTitleImg: essayPictures(['/static/sample/answer-sheet.svg']),
};

it('takes one credit for a hand-in however often it is sent, and only the form from its body', async () => {
  const { ask, store } = start();
  // The state, score, settlement and `roborder` in this body are not the student's to set. The
  // stored job must still be waiting, with score 0 and `roborder` 1.
  const sent = { ...form, apprType: '英语二', ...passed, apprScore: 99, isSettlement: 3, roborder: 4 };
  const { data: id } = await ask('student', 'POST correctLimit/addJobReduceNum', sent);
  expect((await ask('student', 'POST correctLimit/addJobReduceNum', sent)).data).toBe(id);
  expect(store.of(credits).get(1)).toMatchObject({ chineseNum: 3, englishNum: 2, favourableNum: 3 });
  expect(store.of(jobs.fine).find({})).toMatchObject({
    id,
    ...waiting,
    apprScore: 0,
    roborder: 1,
  });
});

// The shared `sessionId` ties the requests to one attempt, and `corrects` lets a later one replace
// what the earlier one stored. Each change moves the credit along. From 3, 3 and 3, the first
// request leaves `chineseNum` at 2. The change to "英语二" restores it to 3 and takes `englishNum` to
// 2. The change to a simple job restores that as well and takes `favourableNum` to 2.
it('lets a correction change the job that a lost response had confirmed, for the same credit', async () => {
  const { ask, store } = start();
  const count = () => jobTypes.map((type) => store.of(jobs[type]).where({ userOpenid: 'qrv100001' }).length);
  const [fineJobs = 0, simpleJobs = 0] = count();
  const send = async (type: JobType, more: object) =>
    (
      await ask('student', `POST ${type === 'fine' ? 'correctLimit' : 'simpleCorrect'}/addJobReduceNum`, {
        ...form,
        sessionId: 'a',
        corrects: true,
        ...more,
      })
    ).data;

  const id = await send('fine', {});
  const told = store.of(notices).where().length;
  expect(await send('fine', { apprType: '英语二', apprContext: '更正' })).toBe(id);
  // The correction must not send the teacher a second notice for the same job.
  expect(store.of(notices).where()).toHaveLength(told);
  expect(store.of(credits).get(1)).toMatchObject({ chineseNum: 3, englishNum: 2, favourableNum: 3 });
  await send('simple', {});
  expect(count()).toEqual([fineJobs, simpleJobs + 1]);
  expect(store.of(credits).get(1)).toMatchObject({ chineseNum: 3, englishNum: 3, favourableNum: 2 });

  // With `chineseNum` at 0, turning the job back into a fine one cannot be paid for, so the answer
  // is -2.
  store.of(credits).change(1, { chineseNum: 0 });
  expect(await send('fine', {})).toBe(-2);
});

// The second request has the same `sessionId` but another remark and no `corrects`, so it is
// answered with a description of the stored essay. As that essay has no text, `words` falls back
// to its year and type, here "2025年真题 论说文".
it('names the prompt of a stored essay that has no text, when other photos come with the same attempt', async () => {
  const { ask } = start();
  const send = (userRemark: string) =>
    ask('student', 'POST simpleCorrect/addJobReduceNum', {
      ...form,
      apprContext: '',
      userRemark,
      sessionId: 'a',
    });
  await send('');
  expect((await send('更清楚的照片')).data).toMatchObject({ words: `${form.sysYear} ${form.sysType}` });
});

// The refusal must not be remembered as the answer to this request, or the student could not send
// the same form again after getting a credit.
it('answers -2 without a credit, and takes the same request once there is one', async () => {
  const { ask, store } = start();
  store.of(credits).change(1, { favourableNum: 0 });
  expect((await ask('student', 'POST simpleCorrect/addJobReduceNum', form)).data).toBe(-2);
  store.of(credits).change(1, { favourableNum: 1 });
  expect((await ask('student', 'POST simpleCorrect/addJobReduceNum', form)).data).toBeGreaterThan(0);
});

// Both calls answer true, but the balance goes from 3 to 4 and not to 5.
it('gives the credit of a revoked job back once', async () => {
  const { ask, store } = start();
  const revoke = async () =>
    (await ask('student', `GET simpleCorrect/revokeUserJobById/${simple.untaken}`)).data;
  expect([await revoke(), await revoke()]).toEqual([true, true]);
  expect(store.of(credits).get(1)?.favourableNum).toBe(4);
});

// The balance shows each step: 3 falls to 2 with the hand-in and returns to 3 with the revocation.
// The repeated request gets 409 and leaves it at 3, and the rewritten essay becomes a new job,
// which takes it to 2 again.
it('does not hand a revoked job in again when its first request is repeated', async () => {
  const { ask, store } = start();
  const send = (more = {}) =>
    ask('student', 'POST simpleCorrect/addJobReduceNum', { ...form, sessionId: 'a', ...more });
  const { data: id } = await send();
  await ask('student', `GET simpleCorrect/revokeUserJobById/${String(id)}`);
  expect([(await send()).code, store.of(jobs.simple).get(Number(id))]).toEqual([409, undefined]);
  expect(store.of(credits).get(1)?.favourableNum).toBe(3);

  expect((await send({ userRemark: '重写了开头', corrects: true })).data).not.toBe(id);
  expect(store.of(credits).get(1)?.favourableNum).toBe(2);
});

it('does not revoke a job under review, even after its teacher has left', async () => {
  const { ask, store } = start();
  // Without a teacher the job looks untaken, so its state has to be what prevents the revocation.
  store.of(jobs.simple).change(simple.inReview, { tchOpenid: '' });
  const { data } = await ask('student', `GET simpleCorrect/revokeUserJobById/${simple.inReview}`);
  expect([data, store.of(credits).get(1)?.favourableNum]).toEqual([false, 3]);
  expect(store.of(jobs.simple).get(simple.inReview)).toBeDefined();
});

it('takes a fine job through rejection, pass and resubmission, with every request sent twice', async () => {
  const { ask, read, store } = start();
  const id = fine.waiting;
  const sampleNotices = store.of(notices).where().length;
  const { apprContext: handedIn } = await read('student', id);
  // Reads the job once and sends the same body twice, as a phone does after a lost response.
  // Reading again in between would hide faults, because the second body would carry the new state.
  // `Number` lets a reply of `true` count as 1.
  async function twice(who: Who, call: string, changes: object) {
    const body = { ...(await read(who, id)), ...changes };
    const send = async () => (await ask(who, `POST correctLimit/${call}`, body)).data;
    expect([await send(), await send()].map(Number)).toEqual([1, 1]);
  }
  const correction = {
    apprContext: '<s>批注</s>',
    updatedContext: '改文',
    apprReview: '总评',
    apprScore: '25.5',
  };

  await twice('holder', 'updateByIdNew', { ...correction, isApproved: 2 });
  // The reviewer sends a score of 1 along with the rejection, but the teacher's 25.5 must remain.
  // The reviewer's remark is stored with the openid of its writer.
  await twice('reviewer', 'updateById', {
    ...waiting,
    apprScore: 1,
    annotations: [{ checkRemark: '再细一些' }],
  });
  expect(await read('holder', id)).toMatchObject({
    ...waiting,
    apprScore: 25.5,
    roborder: 4,
    annotations: [{ checkRemark: '再细一些', checkOpenid: 'qrv100003', isHandle: 1 }],
  });

  await twice('holder', 'updateByIdNew', { isApproved: 2 });
  // While the correction is under review, the student sees the text as handed in, with empty
  // corrections and a score of 0.
  expect(await read('student', id)).toMatchObject({
    ...inReview,
    apprContext: handedIn,
    updatedContext: '',
    apprReview: '',
    apprScore: 0,
  });

  await twice('reviewer', 'updateAndAddLink', passed);
  expect(await read('student', id)).toMatchObject({ ...correction, apprScore: 25.5, annotations: null });
  // Four review requests, two for the rejection and two for the pass, must count as one of each.
  expect(store.of(teachers).get(1)).toMatchObject({ passedNum: 1, rejectedNum: 1 });

  // The new draft names another teacher, which must have no effect: the holder still reads the job
  // below. The passed correction moves to the history once, and no further credit is taken.
  await twice('student', 'updateById', {
    ...waiting,
    apprUpNum: 2,
    apprContext: '二稿',
    tchOpenid: 'qrv100006',
  });
  expect(await read('holder', id)).toMatchObject({ ...waiting, apprUpNum: 2, apprContext: '二稿' });
  expect(store.of(rounds).where({ limitId: id })).toMatchObject([{ updatedContext: '改文' }]);
  expect(store.of(credits).get(1)?.chineseNum).toBe(3);
  // The newest notice comes first in the store. Reversing puts the sample notices in front, where
  // `slice` drops them, and leaves the new ones in the order of the steps: one for each pair of
  // requests.
  const told = store.of(notices).where().reverse().slice(sampleNotices);
  expect(told.map(({ userOpenid, msgTitle }) => `${userOpenid} ${msgTitle}`)).toEqual([
    'qrv100003 作业批改完成通知',
    'qrv100002 作业审核通知',
    'qrv100003 作业批改完成通知',
    'qrv100001 作业通知',
    'qrv100002 作业通知',
  ]);
});

it('keeps every draft with its marks, and shows the student only those that have passed', async () => {
  const { ask, read } = start();
  const id = fine.waiting;
  const send = async (who: Who, call: string, changes: object) =>
    expect(
      Number((await ask(who, `POST correctLimit/${call}`, { ...(await read(who, id)), ...changes })).data),
    ).toBe(1);
  // Each draft is an attempt of its own unless a `sessionId` is given. Passing the one of "三稿"
  // again makes the request a retry of that hand-in.
  const handIn = (apprContext: string, apprUpNum: number, sessionId = apprContext) =>
    send('student', 'updateById', { ...waiting, apprContext, apprUpNum, sessionId });
  // Puts each round on one line for comparison. Empty fields still leave their spaces, so "二稿 二稿
  // 0" means no corrected text and no review.
  const history = async (who: Who) =>
    list((await ask(who, `GET correctLimitLink/getByLimitId/${id}`)).data).map((round) => {
      const { handedIn, apprContext, updatedContext, apprReview, apprScore, actualName } = record(round);
      return [handedIn, apprContext, updatedContext, apprReview, apprScore, actualName].join(' ');
    });
  const correction = { updatedContext: '改文', apprReview: '总评', apprScore: 20 };

  await handIn('一稿', 2);
  await send('holder', 'updateByIdNew', { ...correction, apprContext: '<s>一稿</s>', isApproved: 2 });
  await send('reviewer', 'updateAndAddLink', passed);
  expect(await read('student', id)).toMatchObject({ handedIn: '一稿', apprContext: '<s>一稿</s>' });
  await handIn('二稿', 3);
  expect(await read('holder', id)).toMatchObject({ updatedContext: '', apprReview: '', apprScore: 0 });
  await send('holder', 'updateByIdNew', { ...correction, apprContext: '<s>二稿</s>' });
  await handIn('三稿', 4);
  // Both are retries with other words. Only the second one comes after the teacher has finished.
  await handIn('三稿更正', 4, '三稿');
  // The body adds nothing but `isApproved` to what the holder reads. The corrected text, review
  // and score expected for "三稿更正" are therefore those saved for "二稿", which had not been through a
  // review.
  await send('holder', 'updateByIdNew', { isApproved: 2 });
  // The teacher has sent the draft to review, so it can no longer be replaced. These words start a
  // new draft, and "三稿更正" enters the history.
  await handIn('四稿', 4, '三稿');

  // The first entry is the sample's own draft, which the hand-in numbered 2 moved into the
  // history.
  expect((await history('reviewer')).slice(1)).toEqual([
    '一稿 <s>一稿</s> 改文 总评 20 周老师',
    '二稿 <s>二稿</s> 改文 总评 20 周老师',
    '三稿更正 三稿更正 改文 总评 20 周老师',
  ]);
  // Only "一稿" has passed. For the other two the student gets their own words, without marks,
  // review or score.
  expect((await history('student')).slice(1)).toEqual([
    '一稿 <s>一稿</s> 改文 总评 20 周老师',
    '二稿 二稿   0 周老师',
    '三稿更正 三稿更正   0 周老师',
  ]);
});

// Each draft repeats its one-digit number 49,000 times. Drafts 2 to 6, 245,000 characters
// together, are taken, and draft 7 gets 409.
it('takes no further drafts of an essay whose history is longer than everybody else can wait for', async () => {
  const { ask } = start();
  const handIn = async (apprUpNum: number) =>
    (
      await ask('student', 'POST correctLimit/updateById', {
        ...{ id: fine.waiting, ...waiting, apprUpNum },
        apprContext: String(apprUpNum).repeat(49_000),
      })
    ).code;
  const codes: number[] = [];
  for (let apprUpNum = 2; apprUpNum < 8; apprUpNum += 1) codes.push(await handIn(apprUpNum));
  expect(codes).toEqual([200, 200, 200, 200, 200, 409]);
});

/**
 * The sample jobs are at draft 1, so a body needs `apprUpNum: 1` to get past the check for an
 * outdated draft. One row below sends 0 to meet that check.
 */
const job = (id: number, more: object = {}) => ({ id, apprUpNum: 1, ...more });
const stars = { evaType: 1, profIndex: 5, resIndex: 2 };
const refused = (code: number) => ({ code });

// Each row holds the sender, the call, the body and the part of the reply that must match. Not
// every row expects an error code: a teacher who does not hold the job gets `data: 2`, a
// revocation that comes too late gets `false`, and teacher/updateById answers 200 without storing
// anything.
it.each<[Who, string, object, object]>([
  ['stranger', `GET correctLimit/getById/${fine.passed}`, {}, refused(403)],
  ['otherTeacher', `GET simpleCorrect/getById/${simple.passed}`, {}, refused(403)],
  ['otherTeacher', `GET correctLimitLink/getByLimitId/${fine.passed}`, {}, refused(403)],
  ['stranger', 'GET correctLimit/createLimitApprovalPDF', { id: fine.passed }, refused(403)],
  ['holder', 'GET correctLimit/getUserFineAndSimpleJob', { userOpenid: 'qrv100001' }, refused(403)],
  ['otherTeacher', 'GET correctLimit/getUserRecord', { userOpenid: 'qrv100001' }, { data: [] }],
  ['student', 'POST correctLimit/pageByItems/1/10', {}, refused(403)],
  ['otherTeacher', 'POST correctLimit/pageByItems/1/10', { userOpenid: 'qrv100001' }, { data: { total: 0 } }],
  ['otherTeacher', 'POST correctLimit/pageTchFineAndSimpleJob', { tchOpenid: 'qrv100002' }, refused(403)],
  ['holder', 'GET correctUser/getByOpenidAndType/qrv100001/1', {}, refused(403)],
  ['student', 'POST correctLimit/addJobReduceNum', { ...form, tchOpenid: 'qrv100004' }, refused(409)],
  [
    'student',
    'POST correctLimit/addJobReduceNum',
    { ...form, apprTitleImg: "<img src='https://x.example/'>" },
    refused(400),
  ],
  ...['<img src="https://x.example/">', "<IMAGE alt='' src=https://x.example/>"].map(
    (picture): [Who, string, object, object] => [
      'student',
      'POST correctLimit/addJobReduceNum',
      { ...form, apprContext: `正文${picture}` },
      refused(400),
    ],
  ),
  ['stranger', `GET simpleCorrect/revokeUserJobById/${simple.untaken}`, {}, refused(403)],
  ['student', `GET simpleCorrect/revokeUserJobById/${simple.held}`, {}, { data: false }],
  ['student', 'POST correctLimit/updateByIdNew', job(fine.waiting), refused(403)],
  [
    'otherTeacher',
    'POST correctLimit/updateByIdNew',
    job(fine.waiting, { tchOpenid: 'qrv100006' }),
    { data: 2 },
  ],
  ['holder', 'POST simpleCorrect/updateByIdNew', job(simple.untaken), { data: 2 }],
  ['holder', 'POST correctLimit/updateByIdNew', job(fine.waiting, { apprUpNum: 0 }), refused(409)],
  ['holder', 'POST correctLimit/updateByIdNew', job(fine.waiting, { apprScore: '101' }), refused(400)],
  ['holder', 'POST correctLimit/updateByIdNew', job(fine.waiting, { isApproved: 2 }), refused(400)],
  ['holder', 'POST correctLimit/updateByIdNew', job(fine.inReview, waiting), refused(409)],
  [
    'holder',
    'POST correctLimit/updateByIdNew',
    job(fine.inReview, { ...inReview, apprReview: '新' }),
    refused(409),
  ],
  ['holder', 'POST correctLimit/updateAndAddLink', job(fine.inReview, passed), refused(403)],
  ['student', 'POST simpleCorrect/updateById', job(simple.inReview, passed), refused(403)],
  ['student', 'POST correctLimit/updateById', job(fine.inReview, passed), refused(400)],
  ['reviewer', 'POST correctLimit/updateAndAddLink', job(fine.waiting, passed), refused(409)],
  ['reviewer', 'POST correctLimit/updateAndAddLink', job(fine.inReview, { reviewCount: 5 }), refused(409)],
  ['reviewer', 'POST correctLimit/updateById', job(fine.passed, waiting), refused(409)],
  [
    'stranger',
    'POST correctLimit/updateById',
    job(fine.passed, { ...waiting, ...form, apprUpNum: 2 }),
    refused(403),
  ],
  ['student', 'POST correctLimit/updateById', job(fine.passed, { ...waiting, ...form }), refused(409)],
  ['stranger', 'POST correctEvaluate/add', { jobId: fine.passed, ...stars }, refused(403)],
  ['student', 'POST correctEvaluate/add', { jobId: fine.inReview, ...stars }, refused(409)],
  ['student', 'POST correctEvaluate/add', { jobId: fine.passed, ...stars, resIndex: 50 }, refused(400)],
  ['student', 'POST teacher/updateById', { id: 1, profIndex: 0, ifLimit: 1 }, { code: 200 }],
])('changes nothing when the %s sends %s with %j', async (who, call, sent, reply) => {
  const { ask, store } = start();
  // Compares the full records before and after, so a call that answers with a refusal but has
  // already written something fails too.
  const everything = () => [
    ...[jobs.fine, jobs.simple].map((kind) => store.of(kind).where()),
    store.of(credits).where(),
    store.of(teachers).where(),
    store.of(ratings).where(),
  ];
  const before = everything();
  expect(await ask(who, call, sent)).toMatchObject(reply);
  expect(everything()).toEqual(before);
});

it('shows a guest the example job and no other', async () => {
  const ask = asking(start().service);
  expect(await ask('GET /exam/api/essay/correctLimit/getById/1')).toMatchObject({ data: passed });
  expect(await ask('GET /exam/api/essay/correctLimit/getById/2')).toMatchObject({ code: 28004 });
});

// The two equal requests must return the same `data`. A rating with another value is not a retry
// and gets 409, and the indexes must show the first rating alone.
it("takes one rating for a passed round, and moves the teacher's indexes once", async () => {
  const { ask, store } = start();
  const rate = (more = {}) =>
    ask('student', 'POST correctEvaluate/add', { jobId: fine.passed, ...stars, ...more });
  expect((await rate()).data).toBe((await rate()).data);
  expect(await rate({ resIndex: 1 })).toMatchObject({ code: 409, msg: '您已评价过这次批改' });
  expect(store.of(teachers).get(1)).toMatchObject({ profIndex: 4.9, resIndex: 3.3 });
});

// A picture is recognised by its path, not by its host. The avatar's path is known, so it is
// accepted from a foreign host and stored as a bare path, while "/a.png" is refused.
it('takes no foreign picture in a correction, and keeps known ones without the name of a host', async () => {
  const { ask, store } = start();
  const save = (apprReview: string) =>
    ask('holder', 'POST correctLimit/updateByIdNew', { id: fine.waiting, apprUpNum: 1, apprReview });
  expect(await save('<p>好<img src="https://x.example/a.png"></p>')).toMatchObject(refused(400));
  expect(await save('<img src="https://x.example/static/sample/avatar-1.svg" alt="">')).toMatchObject({
    data: 1,
  });
  expect(store.of(jobs.fine).get(fine.waiting)?.apprReview).toBe(
    '<img src="/static/sample/avatar-1.svg" alt="">',
  );
});

// The body is a well-formed notice of a passed job, sent by a reviewer, so nothing about its
// wording explains why it is not stored.
it('stores no notice that a request only claims', async () => {
  const { service, store } = start();
  const before = store.of(notices).where();
  const sent = { ...passedNotice('fine', form), userOpenids: ['qrv100001'] };
  await askingAs(service, phones.reviewer)('POST /system/api/system/msgCenter/pushAndSaveMsgCenter', sent);
  expect(store.of(notices).where()).toEqual(before);
});

it('prints only what the student may see, at an address that cannot be guessed', async () => {
  const { ask, service } = start();
  const address = async (id: number) =>
    text((await ask('holder', 'GET correctLimit/createLimitApprovalPDF', { id })).data);
  // Collects the colours used on all pages. The marks of a correction are coloured, so an empty
  // list for the job under review means that none were printed, even though its teacher asked.
  const colours = async (id: number) => {
    const file = await service.request(await address(id));
    return (await readPdf(new Uint8Array(await file.arrayBuffer()))).flatMap((page) => page.colours);
  };
  expect(await colours(fine.passed)).toContain('#cf2e2e');
  expect(await colours(fine.inReview)).toEqual([]);
  expect((await service.request((await address(fine.passed)).replace(/\w+\.pdf/, 'a.pdf'))).status).toBe(404);
});

// Both requests start before either has finished, so neither can simply find the other's file. The
// replies must still be equal, address included.
it('gives two phones that ask at the same time the same PDF', async () => {
  const { ask } = start();
  const print = () => ask('holder', 'GET correctLimit/createLimitApprovalPDF', { id: fine.passed });
  const [one, other] = await Promise.all([print(), print()]);
  expect(one).toEqual(other);
});
