// The service's side of the essay desk: takes, transfers, credits, pay and rankings.
import { beforeEach, describe, expect, it } from 'vitest';
import { readPage } from '@/api/pages';
import { list, listOf, record } from '@/api/read';
import { inReview, passed, readJob, waiting, type JobType } from '@/features/essays/job';
import { LOST_RACE } from '@/features/essays/orders';
import { claimFor, readRankInfo, readSettleWorkNums } from '@/features/essays/pay';
import { transferStates } from '@/features/essays/transfer';
import { askingAs, type Ask } from '../../asking';
import { createService, type Service } from '../../service';
import { essayConfigs } from './essayConfig';
import { credits } from './essayCredits';
import { jobs } from './essayJobs';
import { ratings } from './essayRounds';
import { teachers } from './essayTeachers';
import { transfers } from './transferRequests';

/**
 * The first two are the accounts that `zhou` and `gu` sign in with. The third appears just as an
 * id in what others send.
 */
const [ZHOU, GU, SHEN] = ['qrv100002', 'qrv100006', 'qrv200012'];
const HOUR = 3_600_000;

/**
 * The service reads the time through a function that returns this variable, so assigning a later
 * date moves the clock of the running service.
 */
let now: Date;
let service: Service;
let student: Ask, zhou: Ask, gu: Ask, admin: Ask;

/** Takes a request such as "GET correctLimit/listSysAssign". */
function as(phone: string): Ask {
  // The replacement touches the first space alone, so "GET teacher/getCorTchRank" becomes "GET
  // /exam/api/essay/teacher/getCorTchRank".
  const ask = askingAs(service, phone);
  return (call, sent) => ask(call.replace(' ', ' /exam/api/essay/'), sent);
}

beforeEach(() => {
  now = new Date('2026-03-09T13:00+08:00');
  service = createService({ now: () => now });
  // The order of the names must match that of the phones: the third account is the administrator
  // and the fourth is 顾老师.
  [student, zhou, admin, gu] = [as('13800000001'), as('13800000002'), as('13800000003'), as('13800000006')];
});

const stored = (type: JobType) => service.store.of(jobs[type]);
const ids = (data: unknown) => listOf(readJob)(data).map(({ id }) => id);
/**
 * A page size of 50 holds all 14 open sample jobs, so the ids are complete without turning pages.
 */
const simpleOrders = async () =>
  readPage((await gu('GET simpleCorrect/pageSimpleJobList/1/50')).data, readJob).records.map(({ id }) => id);
const assignedOrders = async () => ids((await gu('GET correctLimit/listSysAssign')).data);
const overdueOrders = async (who = gu) => ids((await who('POST correctLimit/listWroksByGrab')).data);

/**
 * Saves draft 1 without finishing it. In the cases below the answer is 1 when the save is
 * accepted, and 2 when the job has moved away or is held by a pending transfer.
 */
const save = async (who: Ask, resource: string, id: number) =>
  (await who(`POST ${resource}/updateByIdNew`, { id, apprUpNum: 1, ...waiting })).data;

const dueOf = async (who: Ask) =>
  readSettleWorkNums((await who('GET correctLimit/getCheckedSettleWorkNums')).data);

async function deleteAccount(phone: string) {
  // The account deletes itself through the request. Expecting 200 here makes a failed deletion
  // show up at once, and not as a puzzling result later in the case.
  const { id } = service.signIn(phone).user;
  expect((await askingAs(service, phone)(`DELETE /system/api/sys/user/delUserById/${id}`)).code).toBe(200);
}

// Sample jobs: fine job 7 and simple job 5 wait with 周老师, and simple job 6 waits without a teacher.

describe('orders', () => {
  it('lists what may be taken, oldest first and without the essays', async () => {
    const { data } = await gu('GET simpleCorrect/pageSimpleJobList/1/12');
    expect(JSON.stringify(data)).not.toMatch(/apprContext|handedIn|img|Openid/);
    const all = await simpleOrders();
    expect([all.length, all.at(-1)]).toEqual([14, 6]);
    expect([(await assignedOrders()).length, (await overdueOrders()).length]).toEqual([3, 2]);

    // One hour makes a third job overdue. After 21 hours in all, job 7 is on offer too, though not
    // to 周老师, who holds it. His save takes it off the list, even though the draft is still
    // waiting.
    now = new Date(now.getTime() + HOUR);
    expect(await overdueOrders()).toHaveLength(3);
    now = new Date(now.getTime() + 20 * HOUR);
    expect(await overdueOrders()).toContain(7);
    expect(await overdueOrders(zhou)).not.toContain(7);
    await save(zhou, 'correctLimit', 7);
    expect(await overdueOrders()).not.toContain(7);
  });

  // Each row gives the job type, the request, the list it takes from, and the answers for the
  // winner and the loser. The overdue request tells a lost race by `false`, the other two by a
  // code.
  it.each([
    ['simple', 'simpleCorrect/grabWrok', simpleOrders, { data: '接单成功' }, { code: LOST_RACE }],
    ['fine', 'correctLimit/grabWrok', assignedOrders, { data: '接单成功' }, { code: LOST_RACE }],
    ['fine', 'correctLimit/grabOverTimeWork', overdueOrders, { data: true }, { data: false }],
  ] as const)('gives a %s job to the first teacher only: %s', async (type, call, orders, won, lost) => {
    const [id = 0] = await orders();
    // The teacher, the name and the `roborder` sent here are false on purpose. The stored job must
    // show the account that asked, with `roborder` 4 for a fine job and 0 for a simple one.
    const take = (who: Ask) => who(`POST ${call}`, { id, tchOpenid: SHEN, actualName: '别人', roborder: 3 });
    // 周老师 takes the job, 顾老师 comes too late, and 周老师 sends his request again. The repeat must get
    // the winner's answer, as if the first answer had been lost on the way.
    expect([await take(zhou), await take(gu), await take(zhou)]).toMatchObject([won, lost, won]);
    const roborder = type === 'fine' ? 4 : 0;
    expect(stored(type).get(id)).toMatchObject({ tchOpenid: ZHOU, actualName: '周老师', roborder });
    expect(await orders()).not.toContain(id);
  });

  it('lets either the take or the revoke win', async () => {
    await gu('POST simpleCorrect/grabWrok', { id: 6 });
    expect((await student('GET simpleCorrect/revokeUserJobById/6')).data).toBe(false);
    // Clearing the teacher puts the job back on offer, so that this time the revoke comes first
    // and the take must fail.
    stored('simple').change(6, { tchOpenid: '' });
    await student('GET simpleCorrect/revokeUserJobById/6');
    expect((await gu('POST simpleCorrect/grabWrok', { id: 6 })).msg).toBe('该作业已被学生撤销');
  });

  it('refuses a take without the right, over the quota, or of a job that is not on offer', async () => {
    const [first, second, third] = await simpleOrders();
    // Without an id, `take` asks for the third open job. It stays open throughout the case,
    // because each take of it is refused.
    const take = async (who: Ask, id = third) => (await who('POST simpleCorrect/grabWrok', { id })).msg;
    expect(await take(student)).toBe('没有权限');
    expect(await take(admin)).toBe('您不是简批老师，无法接单');
    expect((await gu('POST correctLimit/grabOverTimeWork', { id: 7 })).msg).toBe('该作业暂不能接单');
    // 周老师 already has simple job 5 waiting, so these two takes bring him to three uncorrected
    // simple jobs. That is the 3 in the message that refuses the next one.
    expect([await take(zhou, first), await take(zhou, second)]).toEqual(['', '']);
    expect(await take(zhou)).toContain('还有2篇，【简批】未批改作业还有3篇');
    service.store.of(teachers).change(2, { ifLimit: 1 });
    expect(await take(gu)).toBe('您已被限制接单，请联系管理员处理');
  });

  it('offers the waiting jobs of a deleted teacher again', async () => {
    await deleteAccount('13800000002');
    expect(await simpleOrders()).toContain(5);
    expect(await assignedOrders()).toEqual(expect.arrayContaining([7, 8]));
    // A deleted teacher cannot be given a job, not even by the administrator.
    expect((await admin('POST correctLimit/updateById', { id: 7, tchOpenid: ZHOU })).code).toBe(400);
    const own = readPage((await gu('POST simpleCorrect/pageByItems/1/50')).data, readJob).records;
    expect(own.filter(({ transferStatus }) => transferStatus === 1)).toEqual([]);
  });

  // Fine job 6 waits for its review, and fine job 2 has passed.
  it('never names a colleague as the author of what a deleted teacher has corrected', async () => {
    await deleteAccount('13800000002');
    // The job goes to a new teacher after the old one, who corrected it, is gone. `actualName`
    // must then name the new holder, while `author` says that the corrector's account was deleted.
    const given = await admin('POST correctLimit/updateById', { id: 6, tchOpenid: GU, roborder: 3 });
    expect(given.code).toBe(200);
    const { data } = await student('GET correctLimit/getById/6');
    expect(data).toMatchObject({ actualName: '顾老师', author: { tchOpenid: '', tchName: '已注销用户' } });
    const history = list((await student('GET correctLimitLink/getByLimitId/2')).data);
    expect(history.map((round) => record(round).actualName)).toEqual(['已注销用户', '已注销用户']);
  });
});

describe('transfers', () => {
  const move = (who: Ask, resource: string, sent: object) => who(`POST ${resource}/updateById`, sent);
  const request = (who: Ask, toOpenid = GU) =>
    who('POST correctJobTransferRecord/add', { jobId: 5, toOpenid });
  // The transfer's id is looked up in the store, because `request` answers just true. The result
  // is the data on success and the code otherwise, so 0, 1, 2 and 403 can be compared in one list.
  const decide = async (who: Ask, call: 'receive' | 'revoke') => {
    const id = service.store.of(transfers).find({ jobId: 5 })?.id;
    const { code, data } = await who(`GET correctJobTransferRecord/${call}JobTransferById`, { id });
    return code === 200 ? data : code;
  };

  it('moves a fine job, and only an assignment binds it', async () => {
    const sent = { id: 7, tchOpenid: GU, actualName: '别人', roborder: 3 };
    // The second move is sent when 周老师 no longer holds the job. It still answers true, because it
    // repeats what has already happened.
    const twice = [await move(zhou, 'correctLimit', sent), await move(zhou, 'correctLimit', sent)];
    expect(twice).toMatchObject([{ data: true }, { data: true }]);
    expect(stored('fine').get(7)).toMatchObject({ tchOpenid: GU, actualName: '顾老师', roborder: 4 });
    expect(await save(zhou, 'correctLimit', 7)).toBe(2);

    // The administrator's move stores the 3 as sent, while a teacher's own move stored 4 in its
    // place. The binding also outlasts the next move by 周老师, who sends 4 and leaves 3.
    await move(admin, 'correctLimit', { ...sent, tchOpenid: ZHOU });
    await move(zhou, 'correctLimit', { ...sent, roborder: 4 });
    expect(stored('fine').get(7)).toMatchObject({ tchOpenid: GU, roborder: 3 });
  });

  it('refuses every other move in words', async () => {
    service.store.of(teachers).change(3, { correctAuth: 3 });
    // The refusals and the messages below are paired by position. The third is refused although
    // 周老师 holds simple job 5: a teacher passes on a simple job by a transfer request, not by a
    // direct move.
    const refusals = [
      await move(student, 'correctLimit', { id: 7, tchOpenid: GU }),
      await move(gu, 'correctLimit', { id: 7, tchOpenid: GU }),
      await move(zhou, 'simpleCorrect', { id: 5, tchOpenid: GU }),
      await move(zhou, 'correctLimit', { id: 7, tchOpenid: ZHOU }),
      await move(zhou, 'correctLimit', { id: 7, tchOpenid: SHEN }),
      await move(zhou, 'correctLimit', { id: 7, tchOpenid: '' }),
      await move(admin, 'correctLimit', { id: 1, tchOpenid: GU, roborder: 3 }),
      await move(admin, 'simpleCorrect', { id: 11, tchOpenid: SHEN }),
      await request(gu, SHEN),
    ];
    expect(refusals.map(({ msg }) => msg)).toEqual([
      '没有权限',
      '该作业已不在您的名下',
      '没有权限',
      '该作业已在这位教师名下',
      '该教师暂不能批改精批作业',
      '未查询到该教师，请检查输入是否有误！',
      '当前作业订单已经结算，无法指定',
      '当前作业订单正在转让中',
      '该作业已不在您的名下',
    ]);
  });

  it('holds a simple job while its request is pending, and decides a request once', async () => {
    expect([(await request(zhou)).data, (await request(zhou)).data]).toEqual([true, true]);
    expect(service.store.of(transfers).where({ jobId: 5 })).toHaveLength(1);
    expect(await save(zhou, 'simpleCorrect', 5)).toBe(2);
    // The sender may not accept his own request, and the administrator may not withdraw it for
    // him.
    expect([await decide(zhou, 'receive'), await decide(admin, 'revoke')]).toEqual([403, 403]);
    // The first decision counts. After the withdrawal, accepting gives 0, and the sender can save
    // the job again. In the second round the acceptance comes first, so the withdrawal gives 2 and
    // the right to save passes to 顾老师.
    expect([await decide(zhou, 'revoke'), await decide(gu, 'receive')]).toEqual([1, 0]);
    expect(await save(zhou, 'simpleCorrect', 5)).toBe(1);

    await request(zhou);
    expect([await decide(gu, 'receive'), await decide(zhou, 'revoke')]).toEqual([1, 2]);
    expect([await save(zhou, 'simpleCorrect', 5), await save(gu, 'simpleCorrect', 5)]).toEqual([2, 1]);
  });
});

describe('credits', () => {
  // Each row spoils one member of an otherwise valid form. Counts that are left out are read as 0,
  // so they do not cause the refusal. The last row names an account that exists but already has a
  // record.
  it.each([
    { chineseNum: '-1' },
    { englishNum: 1.5 },
    { favourableNum: 'abc' },
    { chineseNum: '10000' },
    { chineseNum: [1] },
    { userOpenid: 'nobody' },
    { userOpenid: 'qrv100001' },
  ])('refuses a new record with %j', async (wrong) => {
    expect((await admin('POST correctUser/add', { userOpenid: 'qrv100005', ...wrong })).code).toBe(400);
  });

  it('moves a new record to the right account only as it was added', async () => {
    // The shared `sessionId` together with `corrects` makes each later call a correction of the
    // first, not a further record.
    const add = (userOpenid: string) =>
      admin('POST correctUser/add', { userOpenid, chineseNum: '2', sessionId: 'one', corrects: true });
    const chineseOf = (userOpenid: string) => service.store.of(credits).find({ userOpenid })?.chineseNum;
    await add('qrv100005');
    // This account already has a record, so the correction is refused and the record of qrv100005
    // stays. The next correction succeeds, which takes that record away and adds one for
    // qrv100004.
    expect((await add('qrv100001')).msg).toMatch(/^上一条没有修改：该用户已有/);
    const { data: id } = await add('qrv100004');
    expect(['qrv100005', 'qrv100004'].map(chineseOf)).toEqual([undefined, 2]);

    // The student buys more.
    service.store.of(credits).change(Number(id), { chineseNum: 12 });
    expect(await add('qrv100005')).toMatchObject({ code: 409 });
    expect(['qrv100005', 'qrv100004'].map(chineseOf)).toEqual([undefined, 12]);
  });

  it('does not bring a spent credit back, and answers a repeated change as before', async () => {
    const load = async () =>
      record(list((await admin('GET correctUser/getByOpenidAndType/qrv100001/1')).data)[0]);
    const outdated = await load();
    // Revoking the job changes the student's credits, so the copy loaded before carries an
    // outdated version.
    await student('GET simpleCorrect/revokeUserJobById/6');
    expect((await admin('POST correctUser/updateRecordById', { ...outdated, chineseNum: 9 })).code).toBe(409);

    // A count may arrive as text, and null is stored as 0.
    const changed = { ...(await load()), chineseNum: '9', englishNum: null };
    const send = async () => (await admin('POST correctUser/updateRecordById', changed)).data;
    // The second request carries a version that the first has made outdated. It passes because its
    // values equal the stored ones, and the version is then not checked.
    expect([await send(), await send()]).toEqual([true, true]);
    expect(service.store.of(credits).get(1)).toMatchObject({
      chineseNum: 9,
      englishNum: 0,
      favourableNum: 4,
    });
  });
});

describe('pay', () => {
  // The claim is built from what is due at that moment. `more` is spread last, so a case can
  // replace a single member such as the price.
  const askForPay = async (call: string, more = {}) =>
    zhou(`POST correctPay/${call}`, {
      ...claimFor(await dueOf(zhou)),
      alipayName: '周',
      alipayAccount: 'z',
      ...more,
    });
  const prices = async () =>
    list(record((await zhou('GET correctPay/pageByUserOpenid/1/30')).data).records).map(
      (one) => record(one).price,
    );

  it('pays all but the two newest fine jobs, once', async () => {
    // `add` is refused while the withdrawal limit applies, and the next line is refused because
    // 830 is not the amount due.
    expect((await askForPay('add')).code).toBe(409);
    expect((await askForPay('addAndPayLimit', { price: 830 })).code).toBe(409);
    await zhou('POST correctJobTransferRecord/add', { jobId: 1, toOpenid: GU });

    expect((await askForPay('addAndPayLimit')).code).toBe(200);
    // The new payment of 43 comes before the two sample payments of 50, so the list starts with
    // the newest.
    expect(await prices()).toEqual([3 * 5 + 16 + 12, 50, 50]);
    // The two jobs held back are worth 20 each. With the 43 just paid that makes 83, the sum that
    // the next case claims without the limit.
    expect(claimFor(await dueOf(zhou))).toMatchObject({ chineseNum: 2, price: 40 });
    expect(service.store.of(transfers).find({ jobId: 1 })?.isStatus).toBe(0);

    // Passing job 4 makes something due again, but the claim above is still being checked and
    // blocks a second one.
    await admin('POST simpleCorrect/updateById', { id: 4, apprUpNum: 1, ...passed });
    expect((await askForPay('addAndPayLimit')).msg).toBe('还有提现审核中,请审核过后再提交');
  });

  it('does not pay again for a job that was resubmitted and has passed again', async () => {
    // Switching the limit off lets `add` claim the newest jobs as well.
    service.store.of(essayConfigs).change(8, { content: [{ limitWithdrawal: false }] });
    await askForPay('add');
    expect((await prices())[0]).toBe(83);
    const round = { id: 3, apprUpNum: 2, apprContext: '二稿', apprScore: 25 };
    const give = async (tchOpenid: string) =>
      (await admin('POST correctLimit/updateById', { id: 3, tchOpenid, roborder: 3 })).msg;
    expect(await give(GU)).toContain('当前作业订单正在结算中，无法指定');
    // The new draft frees the job from the pending settlement, so it can be assigned again. It
    // goes to 顾老师 and back before 周老师 corrects it.
    await student('POST correctLimit/updateById', { ...round, ...waiting });
    expect([await give(GU), await give(ZHOU)]).toEqual(['', '']);
    await zhou('POST correctLimit/updateByIdNew', { ...round, ...inReview });
    expect((await admin('POST correctLimit/updateAndAddLink', round)).data).toBe(true);
    // Job 3 was part of the 83, so passing once more adds nothing.
    expect(claimFor(await dueOf(zhou)).price).toBe(0);
  });

  it('leaves pay and rating with the teacher who has corrected, and pays whoever corrects the next draft', async () => {
    const price = async (who: Ask) => claimFor(await dueOf(who)).price;
    // These amounts are the baseline. Neither the new assignment nor the second draft may change
    // them, because 周老师 corrected the first draft.
    const [ofZhou, ofGu] = [await price(zhou), await price(gu)];
    await admin('POST correctLimit/updateById', { id: 3, tchOpenid: GU, roborder: 3 });
    const round = { id: 3, apprUpNum: 2, apprContext: '二稿', apprScore: 25 };
    await student('POST correctLimit/updateById', { ...round, ...waiting });
    expect([await price(zhou), await price(gu)]).toEqual([ofZhou, ofGu]);
    await student('POST correctEvaluate/add', { jobId: 3, profIndex: 1, resIndex: 1 });
    // The rating is given while 顾老师 holds the job, yet it goes to 周老师, who corrected the draft
    // being rated.
    expect(service.store.of(ratings).find({})).toMatchObject({ jobId: 3, tchOpenid: ZHOU });

    await gu('POST correctLimit/updateByIdNew', { ...round, ...inReview });
    // The job moves back to 周老师 before the review. The 20 for the second draft must still go to
    // 顾老师, who corrected it.
    await admin('POST correctLimit/updateById', { id: 3, tchOpenid: ZHOU, roborder: 3 });
    await admin('POST correctLimit/updateAndAddLink', round);
    expect([await price(zhou), await price(gu)]).toEqual([ofZhou, ofGu + 20]);
  });

  // Fine job 6 and simple job 4 wait for their review, and nobody has begun with simple job 5.
  it('keeps what a deleted student’s jobs have earned, also before their review, and nothing of hers', async () => {
    stored('fine').change(3, waiting);
    await zhou('POST correctLimit/updateByIdNew', { id: 7, apprUpNum: 1, apprScore: 25, ...inReview });
    // The second draft replaces a correction that was never reviewed. After the deletion the job
    // must stand as passed with the score of the first draft, 25.
    await student('POST correctLimit/updateById', { id: 7, apprUpNum: 2, apprContext: '二稿', ...waiting });
    for (const jobId of [4, 5]) await zhou('POST correctJobTransferRecord/add', { jobId, toOpenid: GU });
    await deleteAccount('13800000001');
    // To the 83 already due come 20 for fine job 6, 5 for simple job 4 and 20 for fine job 7,
    // which makes 128. Simple job 5 earns nothing, since nobody has begun it, and it is removed
    // altogether.
    expect(claimFor(await dueOf(zhou)).price).toBe(83 + 20 + 5 + 20);
    expect(stored('fine').get(7)).toMatchObject({ ...passed, tchOpenid: ZHOU, apprScore: 25 });
    expect(stored('fine').get(6)).toMatchObject({ ...passed, tchOpenid: ZHOU, userOpenid: '' });
    expect(JSON.stringify(stored('fine').get(2))).not.toMatch(/林知夏|qrv100001|准备|论据|img/);
    expect(stored('simple').get(5)).toBeUndefined();
    const ofHers = service.store.of(transfers).newest({}, 2);
    expect(ofHers).toMatchObject([5, 4].map((jobId) => ({ jobId, isStatus: transferStates.returned })));
  });

  it('ranks this year’s jobs without fine English ones, and equal counts share a place', async () => {
    const ranks = async () => readRankInfo((await gu('GET teacher/getCorTchRank')).data);
    const { fineList, fineOne } = await ranks();
    // Two teachers with 3 jobs share place 4, so the next one gets place 6 and place 5 stays
    // empty.
    expect(fineList.slice(0, 6).map((row) => Object.values(row).join(' '))).toEqual([
      '1 沈老师 7 0 0',
      '2 秦老师 5 0 0',
      '3 周老师 4 0 0',
      '4 孟老师 3 0 0',
      '4 顾老师 3 1 1',
      '6 江老师 2 0 0',
    ]);
    expect(fineOne).toEqual({ corNum: 3, rank: 4, rankPerStr: '45%' });

    // At this moment it is still 31 December 2026 in UTC. The empty ranking shows that the year is
    // counted in China's time.
    now = new Date('2027-01-01T00:30+08:00');
    gu = as('13800000006');
    expect(await ranks()).toMatchObject({ fineList: [], fineOne: { corNum: 0, rank: undefined } });
  });

  // The first two rows differ by half a star, which decides whether a rating is bad. The first and
  // the third show that a bad rating counts after 29 days but no longer after 31.
  it.each([
    [{ profIndex: 3, resIndex: 1 }, 29, 1],
    [{ profIndex: 3, resIndex: 1.5 }, 0, 0],
    [{ profIndex: 1, resIndex: 1 }, 31, 0],
  ])('counts the rating %j of %i days ago as %i bad ones', async (stars, days, count) => {
    service.store.of(ratings).change(1, { ...stars, ratedAt: now.getTime() - days * 24 * HOUR });
    expect((await gu('GET correctEvaluate/getJobWarningNum')).data).toEqual({
      other_chinese: count,
      english_two: 0,
    });
  });
});

it('shows nobody another teacher’s figures, and no teacher the credits', async () => {
  // The same foreign id is sent under three names, so a request meets it whichever of these
  // members it reads.
  const ofZhou = { tchOpenid: ZHOU, userOpenid: ZHOU, fromOpenid: ZHOU };
  const refused = [
    'GET correctLimit/getTchOneCorrectJob',
    'GET correctLimit/getCheckedSettleWorkNums',
    'GET correctEvaluate/getJobWarningNum',
    'GET teacher/getCorTchRank',
    'GET correctPay/pageByUserOpenid/1/30',
    'POST correctPay/addAndPayLimit',
    'POST correctJobTransferRecord/pageByItems/1/10',
    'GET correctUser/page/1/20',
    'POST correctUser/add',
    'POST correctUser/updateRecordById',
    'DELETE correctUser/removeById/1',
  ];
  // The call is compared together with its code, so a failure tells which request was let through.
  for (const call of refused) expect([call, (await gu(call, ofZhou)).code]).toEqual([call, 403]);
  expect((await student('GET correctLimit/listSysAssign')).code).toBe(403);
});
