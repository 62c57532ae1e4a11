// The requests of the staff's tools: who may send them, and what they change for the student.
import { beforeEach, describe, expect, it } from 'vitest';
import { list, record, text } from '@/api/read';
import { opinionParagraph } from '@/features/staff/proofreading';
import { askingAs, type Ask, type Reply } from '../asking';
import { errorEntries } from '../exam/books/errorBook';
import { paperRecords } from '../exam/papers/paperRecords';
import { enrolments } from '../plan/enrolment';
import { members } from '../plan/supervisor/members';
import { createService, type Service } from '../service';
import { remarkHistory } from '../system/estimates';

const entry = '/plan/api/teach/userEntry';
const member = '/plan/api/aiSupervisor/user';
const estimate = '/system/api/school/examGuessScore';
const math = '/exam/api/exam/queSelectMath';
/**
 * The account id of the phone 13800000101. It has no enrolments at the start, so whatever `held`
 * finds for it was added by the test.
 */
const newcomer = '13800000101qrv';
let time: Date;
/**
 * The service asks this function for the time, so a test moves the clock of a running service by
 * assigning `time`.
 */
const now = () => time;

let service: Service;
let student: Ask;
let teacher: Ask;
let office: Ask;

// The tests change stored data, so each gets a new service and the same starting time. Vitest runs
// the returned function after the test.
beforeEach(() => {
  time = new Date('2026-03-09T13:00+08:00');
  service = createService({ now });
  student = askingAs(service, '13800000001');
  teacher = askingAs(service, '13800000002');
  office = askingAs(service, '13800000003');
  return () => service.close();
});

const rowsOf = ({ data }: Reply) => list(record(data).records).map(record);

/** Two colleagues have opened the same record. One has saved it, and the other only now saves or deletes it. */
it.each([
  {
    name: 'an enrolment',
    root: entry,
    filter: { userOpenid: 'qrv100005', checkStatus: 1 },
    saved: { userOpenid: newcomer, handleRemark: '报名时填错账号' },
  },
  { name: 'an estimate', root: estimate, filter: {}, saved: { school: '云川师范大学', remark: '已回访' } },
])("refuses an older copy of $name, and sends the colleague's version", async ({ root, filter, saved }) => {
  // Both colleagues start from this copy. The first save is accepted because nothing has changed
  // since the copy was read, and it makes `older` stale for the update and the deletion that
  // follow. Each refusal carries the stored record, so that the tool can show what the colleague
  // has saved.
  const [older = {}] = rowsOf(await office(`POST ${root}/pageItems/1/10`, filter));
  expect((await office(`PUT ${root}/updateById`, { ...older, ...saved })).data).toBe(true);
  const refusal = { code: 409, data: { current: saved } };
  expect(await office(`PUT ${root}/updateById`, older)).toMatchObject(refusal);
  expect(await office(`DELETE ${root}/removeById/${text(older.id)}`, older)).toMatchObject(refusal);
});

it('refuses every request to a caller without the key', async () => {
  const forAdministrators = [
    `POST ${entry}/pageItems/1/10`,
    `POST ${entry}/add`,
    `POST ${entry}/addBatch`,
    `PUT ${entry}/updateById`,
    `DELETE ${entry}/removeById/5`,
    'GET /plan/api/teach/courseList/pageItems/1/10',
    'GET /plan/api/teach/courseListMultiple/pageByWeb/1/10',
    'GET /exam/api/exam/userTest/pageByOpenid/1/8',
    'DELETE /exam/api/exam/userTest/removeById/1',
    `POST ${estimate}/pageItems/1/20`,
    `PUT ${estimate}/updateById`,
    `DELETE ${estimate}/removeById/1`,
    'POST /system/api/school/guessOperateHistory/add',
    'GET /system/api/school/details/listBySchool',
  ];
  const forAllStaff = [
    ...['pageByItems/1/10', 'addVip', 'deleteVipUser', 'addSubjectCourse'].map(
      (name) => `POST ${member}/${name}`,
    ),
    ...['getUserSubjectList', 'deleteSubjectCourse', 'removeVipUser', 'reOpenVip'].map(
      (name) => `GET ${member}/${name}`,
    ),
    'GET /plan/api/teach/courseList/getAiCourseList',
    `POST ${math}/pageByQueCheck/1/8`,
    `POST ${math}/updateById`,
  ];
  // Collects the requests that get past the check of the caller's role. Any code but 403 counts,
  // even a 400 or 404, because such an answer concerns the content and not the caller. The
  // requests run one after another, so the result keeps the order of the lists, which `toEqual`
  // compares.
  async function admitted(ask: Ask) {
    const sent = { userOpenid: 'qrv100004', id: 1, courseId: 101, checkStatus: 3, oneCheck: 1 };
    const passed = [];
    for (const request of [...forAdministrators, ...forAllStaff])
      if ((await ask(request, sent)).code !== 403) passed.push(request);
    return passed;
  }
  expect(await admitted(student)).toEqual([]);
  expect(await admitted(teacher)).toEqual(forAllStaff);
});

describe('enrolments', () => {
  const held = (userOpenid: string) => service.store.of(enrolments).where({ userOpenid });
  // Looks the enrolment up anew at each call, so it shows the current state and is undefined after
  // the removal.
  const waiting = () => held('qrv100005').find(({ courseId }) => courseId === 205);

  it("approves a waiting enrolment by adding it, in the caller's name, and keeps the remark and the handler from the student", async () => {
    const own = askingAs(service, '13800000005');
    const classroom = async () =>
      (await own('GET /plan/api/teach/courseList/getUserCourseById', { id: 205 })).code;
    // The student's own request leaves the enrolment waiting, and a waiting one does not open the
    // classroom.
    await own(`POST ${entry}/add`, { courseId: 205, checkStatus: 0 });
    expect(await classroom()).toBe(403);

    // The spaces around the id must be trimmed. The sent handler and time must give way to the
    // caller's account and the service's clock, which is why the row below shows `qrv100003` and
    // 13:00.
    const sent = {
      userOpenid: ' qrv100005 ',
      courseId: 205,
      checkStatus: 3,
      handleRemark: '内部备注',
      handleOpenid: 'x',
      handleTime: '1999',
    };
    // The answer is the id of the student's enrolment in course 205, which is looked up only after
    // the addition.
    expect((await office(`POST ${entry}/add`, sent)).data).toBe(waiting()?.id);
    expect(rowsOf(await office(`POST ${entry}/pageItems/1/10`, { checkStatus: 3 }))[0]).toMatchObject({
      id: waiting()?.id,
      handleOpenid: 'qrv100003',
      handleTime: '2026-03-09 13:00:00',
    });
    expect(await classroom()).toBe(200);
    const seen = [
      await own(`POST ${entry}/pageByApp/1/15`),
      await own(`GET ${entry}/getUserRecord`, { courseId: 205 }),
    ];
    // Searches the whole text of both replies, so the remark or the handler is found under
    // whatever field name it might appear.
    expect(JSON.stringify(seen)).not.toMatch(/内部备注|qrv100003/);

    await office(`DELETE ${entry}/removeById/${waiting()?.id}`);
    expect(await classroom()).toBe(403);
  });

  it('adds a package whole or not at all, and once', async () => {
    const add = (...ids: number[]) =>
      office(
        `POST ${entry}/addBatch`,
        ids.map((courseId) => ({ courseId, userOpenid: newcomer })),
      );
    // Course 202 could be added and 999 could not. Since 202 comes first, storing the rows one by
    // one without a rollback would leave it behind.
    expect((await add(202, 999)).code).not.toBe(200);
    expect(held(newcomer)).toEqual([]);
    await add(202, 204);
    // The repeated package adds no second copy of either course. The expected list has the later
    // addition first.
    await add(202, 204);
    expect(held(newcomer).map(({ courseId }) => courseId)).toEqual([204, 202]);
  });

  it('keeps an earlier remark when the same student is added again, and takes a retry for the same addition', async () => {
    const add = (sessionId: string, sent: object) =>
      office(`POST ${entry}/add?sessionId=${sessionId}`, { courseId: 202, checkStatus: 3, ...sent });
    // The `sessionId` tells a retry from a new addition. "second" is new, so its remark is joined
    // to the first with "；". Its repetition differs only in `handleTime` and adds nothing. The
    // same `sessionId` for another student is refused with 409, because this request does not say
    // that it corrects the first.
    await add('first', { userOpenid: newcomer, handleRemark: '线下转账' });
    await add('second', { userOpenid: newcomer, handleRemark: '补发教材', handleTime: '1' });
    await add('second', { userOpenid: newcomer, handleRemark: '补发教材', handleTime: '2' });
    expect(await add('second', { userOpenid: 'qrv100004' })).toMatchObject({ code: 409 });
    expect(held(newcomer)).toMatchObject([{ handleRemark: '线下转账；补发教材' }]);
    expect(held('qrv100004')).toEqual([]);
  });

  it('lets a correction take the place of what its first try has added', async () => {
    const add = (userOpenid: string, courseIds: number[]) =>
      office(
        `POST ${entry}/addBatch?sessionId=one&corrects=true`,
        courseIds.map((courseId) => ({ courseId, userOpenid })),
      );
    await add(newcomer, [202, 204]);
    // The same `sessionId` with `corrects=true` undoes the first try before it adds: the newcomer
    // loses both courses, and the other account has the single one named here.
    expect((await add('qrv100004', [202])).code).toBe(200);
    expect([held(newcomer), held('qrv100004')]).toMatchObject([[], [{ courseId: 202 }]]);
  });

  it('gives enrolments that a corrected addition had approved their earlier state back', async () => {
    const other = '13800000112qrv';
    const add = (userOpenid: string) =>
      office(
        `POST ${entry}/addBatch?sessionId=one&corrects=true`,
        [202, 204, 205].map((courseId) => ({ courseId, userOpenid, handleRemark: '误加' })),
      );
    // Leaves out the ids and sorts by course, so that only the content of the enrolments has to
    // come back, not their ids or order.
    const stored = () =>
      held(other)
        .map(({ id, ...enrolment }) => enrolment)
        .sort((one, next) => one.courseId - next.courseId);
    const before = stored();
    // Makes sure that the account starts with a waiting and a refused enrolment. Without them,
    // nothing would have an earlier state to return to.
    expect(before).toMatchObject([
      { courseId: 201 },
      { checkStatus: '未审核' },
      { checkStatus: '审核不通过' },
    ]);
    await add(other);
    expect((await add(newcomer)).code).toBe(200);
    // The first account is back to its three enrolments, without any that the mistaken addition
    // had created, and the newcomer has all three courses of the package.
    expect([stored(), held(newcomer).length]).toEqual([before, 3]);
  });

  it('takes only the account and the remark from an update, and refuses a move that would double a course', async () => {
    const id = waiting()?.id;
    // Sends a course and a status along with the account. Course 301 must not arrive: after the
    // move, the enrolment still has its id and course 205.
    const move = (userOpenid: string) =>
      office(`PUT ${entry}/updateById`, { id, userOpenid, courseId: 301, checkStatus: 2 });
    expect((await move('nobody')).msg).toContain('不存在');
    // This account already has course 205, so the move would give it the course twice.
    expect((await move('13800000112qrv')).msg).toContain('已报名');
    await move(newcomer);
    expect(held(newcomer)).toMatchObject([{ id, courseId: 205, checkStatus: '审核通过' }]);
  });
});

describe('members', () => {
  const userOpenid = 'qrv100001';
  const boundIn = (subject: string) =>
    service.store
      .of(members)
      .find({ userOpenid })
      ?.subjectDaos.filter((bound) => bound.subject === subject);

  // Adding a closed member is answered with 200 and `data: 0`, not with an error code, so a caller
  // has to look at `data` too. The two course rows fail because 203 belongs to logic and 103
  // cannot be planned.
  it.each<[string, object, object]>([
    ['a closed member', { userOpenid: 'qrv100004', mathCourseId: 201 }, { code: 200, data: 0 }],
    ['an unknown account', { userOpenid: 'nobody', mathCourseId: 201 }, { code: 404, data: null }],
    ['a logic course as mathematics', { userOpenid: newcomer, mathCourseId: 203 }, { code: 400 }],
    ['a course that the supervisor cannot plan', { userOpenid: newcomer, logicCourseId: 103 }, { code: 400 }],
  ])('opens no membership for %s', async (_, sent, reply) => {
    // Compares all members and not just the named account, so a change to any other membership
    // would be noticed as well.
    const before = service.store.of(members).where();
    expect(await teacher(`POST ${member}/addVip`, sent)).toMatchObject(reply);
    expect(service.store.of(members).where()).toEqual(before);
  });

  it('keeps the progress in a course that is bound again, and starts another one at its first lesson', async () => {
    const bind = (courseId: number) =>
      teacher(`POST ${member}/addSubjectCourse`, { userOpenid, subject: '数学', courseId, lastTaskTag: 0 });
    // Course 201 is bound already, so the `lastTaskTag` of 0 that `bind` sends must not reset its
    // progress. Course 202 then takes its place and starts at 0, while the binding in logic stays.
    await bind(201);
    expect(boundIn('数学')?.[0]?.lastTaskTag).toBeGreaterThan(0);
    await bind(202);
    expect(boundIn('数学')).toMatchObject([{ courseId: 202, lastTaskTag: 0 }]);
    expect(boundIn('逻辑')).toHaveLength(1);
  });

  it('lets a member catch up on the planned lesson of a course that was replaced, and closes that course after a week', async () => {
    const own = askingAs(service, '13800000101');
    const classroom = async () =>
      (await own('GET /plan/api/teach/courseList/getUserCourseById', { id: 201 })).code;
    await teacher(`POST ${member}/addVip`, { userOpenid: newcomer, mathCourseId: 201 });
    // The lesson has to be planned while course 201 is still bound. It is what keeps that course
    // open after 202 has replaced it.
    await own('GET /plan/api/aiSupervisor/dayTask/generateDayTask', { planDate: '2026/03/09' });
    await teacher(`POST ${member}/addSubjectCourse`, {
      userOpenid: newcomer,
      subject: '数学',
      courseId: 202,
    });
    // The planned day counts as the first of seven: 9 March to 15 March. The course is open in the
    // last minute of the 15th and closed from midnight on.
    time = new Date('2026-03-15T23:59+08:00');
    expect(await classroom()).toBe(200);
    time = new Date('2026-03-16T00:00+08:00');
    expect(await classroom()).toBe(403);
  });

  it('lets a correction take the place of the member whom its first try has added', async () => {
    const add = async (userOpenid: string) =>
      (await teacher(`POST ${member}/addVip?sessionId=one&corrects=true`, { userOpenid, mathCourseId: 201 }))
        .data;
    const listed = async (userOpenid: string) =>
      rowsOf(await teacher(`POST ${member}/pageByItems/1/10`, { userOpenid })).length;
    // The same request sent twice answers with the same membership and does not open a second one.
    expect(await add(newcomer)).toBe(await add(newcomer));
    await add('qrv100003');
    expect([await listed(newcomer), await listed('qrv100003')]).toEqual([0, 1]);

    // Binding another course is a change that the addition did not make. From then on, a
    // correction may no longer take this membership away, so the last `add` moves nothing.
    const logic = { userOpenid: 'qrv100003', subject: '逻辑', courseId: 203 };
    await teacher(`POST ${member}/addSubjectCourse`, logic);
    await add(newcomer);
    expect([await listed(newcomer), await listed('qrv100003')]).toEqual([0, 1]);
  });

  it('gives a member back what she has done when her membership is opened again, also after its deletion', async () => {
    // What the student herself gets to see: the tasks of one day and her knowledge reviews.
    // Without an open membership, both are refused with 403.
    const seen = () =>
      Promise.all([
        student('GET /plan/api/aiSupervisor/dayTask/getUserDayTask', { planDate: '2026/03/05' }),
        student('POST /plan/api/aiSupervisor/knowReview/pageByItems/1/20'),
      ]);
    const isShutOut = async () => (await seen()).every(({ code }) => code === 403);
    const before = await seen();
    // Without any reviews at the start, the comparisons below could not show that they came back.
    expect(record(before[1].data).total).toBeGreaterThan(0);
    await teacher(`GET ${member}/removeVipUser`, { userOpenid });
    expect(await isShutOut()).toBe(true);
    await teacher(`GET ${member}/reOpenVip`, { userOpenid });
    expect(await seen()).toEqual(before);

    // The parts of the membership record that hold her own results, read from the store because
    // `seen` does not request them.
    const own = () => {
      const { learningTestReport, aiAnnualPlanning } = service.store.of(members).find({ userOpenid }) ?? {};
      return { learningTestReport, aiAnnualPlanning, progress: boundIn('数学') };
    };
    const ownBefore = own();
    const listed = async () =>
      rowsOf(await teacher(`POST ${member}/pageByItems/1/10`, { userOpenid })).length;
    // The `supervisorId` must fit the account: 2 is answered with 404, and 1 deletes the
    // membership.
    expect((await teacher(`POST ${member}/deleteVipUser`, { userOpenid, supervisorId: 2 })).code).toBe(404);
    await teacher(`POST ${member}/deleteVipUser`, { userOpenid, supervisorId: 1 });
    expect([await isShutOut(), await listed()]).toEqual([true, 0]);
    // A deleted membership, unlike a removed one, cannot be reopened. Only a new addition brings
    // it back.
    expect((await teacher(`GET ${member}/reOpenVip`, { userOpenid })).code).toBe(404);
    // The first try names the wrong course, and its response is lost.
    for (const mathCourseId of [202, 201])
      await teacher(`POST ${member}/addVip?sessionId=again&corrects=true`, { userOpenid, mathCourseId });
    // Her work has to survive the deletion, the binding to the wrong course 202 and the correction
    // to 201, whose progress must equal that of `ownBefore`.
    expect([await seen(), await listed(), own()]).toEqual([before, 1, ownBefore]);
  });
});

it('lets a student sit a paper again after its record was deleted, and leaves her error book alone', async () => {
  // A second service with the same clock supplies the error book as it is at the start, for
  // comparison with the one that remains after the deletion.
  const untouched = createService({ now });
  const errorBook = untouched.store.of(errorEntries).where();
  untouched.close();
  const { id, paperId } = service.store.of(paperRecords).find({ userOpenid: 'qrv100001', examType: 3 }) ?? {};
  const opened = async () => (await student('GET /exam/api/exam/paperAnswer/questions', { paperId })).data;
  // While the record exists, opening the paper returns only its id. After the deletion, it returns
  // the questions.
  expect(await opened()).toEqual({ recordId: id });

  const takers = async () =>
    record((await teacher(`GET /exam/api/exam/paper/wechat/getMockExamData/${paperId}`)).data).testCount;
  const before = Number(await takers());

  await office(`DELETE /exam/api/exam/userTest/removeById/${id}`);
  expect(await takers()).toBe(before - 1);
  expect(await opened()).toHaveProperty('questions');
  expect(service.store.of(errorEntries).where()).toEqual(errorBook);
});

it('ranks an estimate within its school and major, erases neither, and records a changed remark once', async () => {
  const target = { school: '新设大学', speciality: '审计' };
  // Moves two estimates to the same school and major, so that they are ranked against each other.
  // The sent score of 300 must not be stored, so the better of the two stays below it.
  for (const id of [1, 2])
    await office(`PUT ${estimate}/updateById`, {
      ...target,
      id,
      guessScore: 300,
      remark: id === 1 ? '已回访' : '',
    });
  // Reports the remark that the update has already recorded. The history must still hold one
  // entry, with the caller as its author and none for the empty remark of estimate 2.
  await office('POST /system/api/school/guessOperateHistory/add', { guessId: 1, remark: '已回访' });

  const rows = rowsOf(await office(`POST ${estimate}/pageItems/1/20`, target));
  // Puts the highest score first, so the test does not depend on the order of the page. The ranks
  // must then read 1 and 2.
  rows.sort((one, other) => Number(other.guessScore) - Number(one.guessScore));
  expect(rows.map(({ scoreRank }) => scoreRank)).toEqual([1, 2]);
  expect(rows[0]?.guessScore).toBeLessThan(300);
  for (const erased of [{ school: ' ' }, { speciality: '' }])
    expect(await office(`PUT ${estimate}/updateById`, { ...rows[0], ...erased })).toMatchObject({
      code: 400,
    });
  expect(service.store.of(remarkHistory).where()).toMatchObject([{ guessId: 1, userOpenid: 'qrv100003' }]);
});

describe('proofreading', () => {
  const found = async (filter: object) => rowsOf(await teacher(`POST ${math}/pageByQueCheck/1/8`, filter));

  it("refuses a verdict that does not know a colleague's, and lets a retry correct its own opinion", async () => {
    const [{ version } = {}] = await found({ queId: 310001 });
    // All three calls send the `version` that was read before the first. The second is accepted
    // because its `sessionId` marks it as a retry, and it replaces the opinion. The third comes
    // from another session, so the same old version is refused with the stored verdict.
    const mark = (ask: Ask, sessionId: string, opinion: string) =>
      ask(`POST ${math}/updateById`, {
        id: 310001,
        oneCheck: 1,
        oneRemark: opinionParagraph(opinion),
        version,
        sessionId,
      });
    await mark(teacher, 'one', '缺图');
    await mark(teacher, 'one', '缺两张图');
    const stored = { oneCheck: 1, oneRemark: opinionParagraph('缺两张图') };
    expect(await mark(office, 'two', '无误')).toMatchObject({ code: 409, data: { current: stored } });
    expect(await found({ queId: 310001 })).toMatchObject([stored]);
  });

  it('keeps the opinions of two stale pages, each once, and shows none to a student', async () => {
    const id = 310001;
    // The short opinion is the beginning of the long one. A repeated opinion must be recognised as
    // a whole paragraph, because a search for the bare words would take the short one for a
    // duplicate and drop it.
    const [long, short] = [opinionParagraph('配图缺失'), opinionParagraph('配图')];
    const asStudent = () => student(`GET ${math}/getById/${id}`);
    const before = await asStudent();
    // Without a `version`, as from a stale page, an opinion is added to the stored ones and not
    // refused. The repeated long one is not added again, and the last request, which has no
    // remark, changes only the verdict and erases nothing.
    await teacher(`POST ${math}/updateById`, { id, oneCheck: 1, oneRemark: long });
    await office(`POST ${math}/updateById`, { id, oneCheck: 2, oneRemark: short });
    await teacher(`POST ${math}/updateById`, { id, oneCheck: 1, oneRemark: long });
    await office(`POST ${math}/updateById`, { id, oneCheck: 2 });

    expect(await found({ queId: id })).toMatchObject([{ oneCheck: 2, oneRemark: long + short }]);
    // Makes sure that the student really receives the question, so that the equal replies below do
    // not merely repeat the same refusal.
    expect(before.data).toMatchObject({ id });
    expect(await asStudent()).toEqual(before);
  });

  // The text of a question is matched literally, with `$` as an ordinary character. An id has to
  // match as a whole: 31000 is the beginning of 310001 and finds nothing.
  it.each<[object, number[]]>([
    [{ question: '=16$。（1）' }, [310001]],
    [{ question: '<table>' }, []],
    [{ queId: 31000 }, []],
    [{ oneCheck: 0, pointCode: 'f04', bookQueNo: '例4', section: '描述' }, [310077]],
    [{ bookPage: 4, examPoints: '平均' }, []],
  ])('finds by %j', async (filter, ids) => {
    expect((await found(filter)).map(({ id }) => id)).toEqual(ids);
  });
});
