/*
 * Sends requests for day plans, task history and weekly goals to a service and checks the replies
 * and what is stored afterwards. Each test starts with a new service, a fixed clock and one
 * signed-in student, so no test sees the records of another. Small helpers build tasks and days,
 * send them and read a plan back by its date. A refusal arrives as a `code` in the reply, not as
 * an exception. Where a test needs a plan that the requests would refuse, it writes it to the
 * store directly.
 */
import { number, record } from '@/api/read';
import { MOST_TASKS, readUserPlan } from '@/features/planner/userPlan';
import { randomUUID } from 'node:crypto';
import { beforeEach, expect, it } from 'vitest';
import { askingAs, type Ask } from '../asking';
import { createService, type Service } from '../service';
import { userPlans } from './userPlans';

let service: Service;
let student: Ask;

beforeEach(() => {
  // It is still 8 March in UTC.
  service = createService({ now: () => new Date('2026-03-09T00:30+08:00') });
  student = askingAs(service, '13800000005');
});

const root = '/plan/api/plan';
/**
 * Stored plans are compared with this same object, so the duration sent as text and the extra
 * `note` must come back as they were sent.
 */
const task = (taskName: string) => ({ taskName, startTime: '08:00', continueTime: '30', note: 1 });
/**
 * Without names this is a day with an empty list, which is valid and differs from a day without a
 * list.
 */
const day = (planDate: string, ...names: string[]) => ({ planDate, stuAllgoal: names.map(task) });
const add = (plan: object) => student(`POST ${root}/userPlan/add`, plan);
const planOf = async (planDate: string) =>
  readUserPlan((await student(`GET ${root}/userPlan/getStuThatdayData`, { planDate })).data);
const namesOf = async (planDate: string) =>
  (await planOf(planDate)).stuAllgoal.map(({ taskName }) => taskName);

it('keeps one plan for a date, and answers a second create with it', async () => {
  // The name and the time stamp sent here must not be stored: the expected plan has the account's
  // own name and a time on the plan's day.
  const { data: id } = await add({ ...day('2026/03/10', '甲'), stuName: '别人', timeStamp: 1 });
  const plan = {
    id,
    stuName: '许念安',
    timeStamp: Date.parse('2026-03-10T00:06+08:00'),
    stuAllgoal: [task('甲')],
  };
  // The date is written differently but means the same day, so it must meet the first plan. The
  // new task 乙 is not merged into it.
  expect(await add(day('2026-3-10', '乙'))).toMatchObject({ code: 409, data: { current: plan } });
  expect(await planOf('2026/03/10')).toMatchObject(plan);
});

// Both requests save through the same function, so the check of the version must hold for each.
it.each(['updateByField', 'updateToClock'])(
  'refuses a list for %s that is based on an outdated one',
  async (call) => {
    const { data: planid } = await add(day('2026/03/09', '甲'));
    const { version } = record(
      (await student(`GET ${root}/userPlan/getStuThatdayData`, { planDate: '2026/03/09' })).data,
    );
    // Every save sends the version that was loaded before the first one. The first save changes
    // the plan, which makes that version outdated for the second.
    const save = (name: string) =>
      student(`POST ${root}/userPlan/${call}`, { planid, version, stuAllgoal: [task('甲'), task(name)] });
    expect(await save('乙')).toMatchObject({ data: true });
    expect(await save('丙')).toMatchObject({
      code: 409,
      data: { current: { id: planid, stuAllgoal: [task('甲'), task('乙')] } },
    });
  },
);

// The tasks are checked before the date is looked up, so the cases for 10 March get 400 although a
// plan for that day exists, not 409. The last case has 201 tasks, one more than allowed.
it.each([
  ['a date that does not exist', day('2026/02/30', '乙')],
  ['a task without a name', day('2026/03/10', '乙', ' ')],
  ['no list', { planDate: '2026/03/10' }],
  ['a 201st task', day('2026/03/11', ...Array.from({ length: 201 }, (_, index) => `任务${index}`))],
])('refuses %s and changes nothing', async (_, plan) => {
  await add(day('2026/03/10', '甲'));
  expect(await add(plan)).toMatchObject({ code: 400 });
  expect(await namesOf('2026/03/10')).toEqual(['甲']);
});

it('adopts days after today under their old ids, all or none', async () => {
  const { data: id } = await add(day('2026/03/10', '甲'));
  const adopt = (...days: object[]) => student(`POST ${root}/userPlan/addXuebaBatch`, days);
  // The first day is valid and is stored before the second is refused, because midnight of 9 March
  // is not later than now. The old list must be back afterwards, so the whole request has to be
  // undone.
  expect(await adopt(day('2026/03/10', '乙'), day('2026/03/09', '丙'))).toMatchObject({ code: 400 });
  expect(await namesOf('2026/03/10')).toEqual(['甲']);
  // An empty list replaces the tasks but keeps the plan's id, while 11 March gets a new plan.
  expect(await adopt(day('2026/03/10'), day('2026/03/11', '丙'))).toMatchObject({
    data: [{ id, stuAllgoal: [] }, { planDate: '2026/03/11' }],
  });
});

it("lets not even an administrator read or write a student's plans and history", async () => {
  const staff = askingAs(service, '13800000003');
  const hers = { stuOpenid: 'qrv100001', ...day('2026/03/10', '甲') };
  // Deleting looks up the history entry before it checks the owner, so entry 1 must be among the
  // sample records; otherwise the reply would be 404 instead of 403.
  const replies = await Promise.all([
    staff(`GET ${root}/userPlan/getStuThatdayData`, hers),
    staff(`GET ${root}/userPlan/getStuThisWeekData`, { ...hers, thatDay: '2026/03/12' }),
    staff(`POST ${root}/userPlan/add`, hers),
    staff(`POST ${root}/userPlan/updateByField`, { planid: 1, stuAllgoal: [] }),
    staff(`POST ${root}/userPlan/addXuebaBatch`, [hers]),
    staff(`GET ${root}/stuTaskHis/page/1/14`, hers),
    staff(`POST ${root}/stuTaskHis/add`, { ...hers, taskName: '甲' }),
    staff(`DELETE ${root}/stuTaskHis/removeById/1`),
  ]);
  expect(replies.map(({ code }) => code)).toEqual(replies.map(() => 403));
});

it('stores a name and type once in the history, newest first', async () => {
  // The third request repeats the first. Its entry is removed and stored anew, so type 0 moves
  // ahead of type 3 and two records remain.
  for (const [taskName, taskType] of [
    ['甲', 0],
    ['甲', 3],
    ['甲', 0],
  ])
    await student(`POST ${root}/stuTaskHis/add`, { taskName, taskType });
  expect(await student(`GET ${root}/stuTaskHis/page/1/14`)).toMatchObject({
    data: { records: [{ taskType: 0 }, { taskType: 3 }] },
  });
});

it('checks the counts of a task that is newly checked in, and only of that one', async () => {
  // This task is finished without minutes or counts. It was so before the check-in, so its gaps
  // must not block the other task.
  const old = { ...task('甲'), finish: true };
  const { data: planid } = await add({ planDate: '2026/03/09', stuAllgoal: [old, task('乙')] });
  const checkIn = (rightNum: string, ask = student) =>
    ask(`POST ${root}/userPlan/updateToClock`, {
      planid,
      stuAllgoal: [
        old,
        { ...task('乙'), taskType: 1, finish: true, taskFinishTime: 0, allQuestion: '12', rightNum },
      ],
    });
  expect(await checkIn('13')).toMatchObject({ code: 400, msg: '正确数量需在 0 与做题总数之间' });
  // The counts are valid here, so only the ownership of the plan can be the reason for the
  // refusal.
  expect(await checkIn('10', askingAs(service, '13800000003'))).toMatchObject({ code: 403 });
  expect((await planOf('2026/03/09')).stuAllgoal[1]?.finish).toBeUndefined();
  expect(await checkIn('10')).toMatchObject({ data: true });
});

it('refuses tasks that take longer than a day together, but lets a plan that was longer before shrink', async () => {
  const hours = (continueTime: number) => ({ ...task('甲'), continueTime: 60 * continueTime });
  const refused = { code: 400, msg: '一天的任务合计不能超过 24 小时' };
  // 12 and 13 hours make 25, one more than a day has.
  expect(await add({ planDate: '2026/03/09', stuAllgoal: [hours(12), hours(13)] })).toMatchObject(refused);
  const planid = number((await add({ planDate: '2026/03/09', stuAllgoal: [hours(12)] })).data);
  const save = (...stuAllgoal: object[]) =>
    student(`POST ${root}/userPlan/updateByField`, { planid, stuAllgoal });
  expect(await save(hours(12), hours(13))).toMatchObject(refused);
  // Written to the store directly, because 32 hours would be refused in a request. The next save
  // still has 30 hours, but is accepted since that is less than before.
  service.store.of(userPlans).change(planid, { stuAllgoal: [hours(30), hours(2)] });
  expect(await save(hours(30))).toMatchObject({ data: true });
});

it('keeps unknown fields as long as the day stays small, and takes 200 tasks that are checked in with a photo', async () => {
  // The character takes three bytes in UTF-8, so one such task has about 147,000 bytes, just below
  // the limit of 150,000, and two exceed it.
  const large = { ...task('甲'), unknown: '长'.repeat(49_000) };
  const planid = number((await add(day('2026/03/09', '甲'))).data);
  const save = (...stuAllgoal: object[]) =>
    student(`POST ${root}/userPlan/updateByField`, { planid, stuAllgoal });
  expect(await save(large)).toMatchObject({ data: true });
  expect(await save(large, { ...large, taskName: '乙' })).toMatchObject({ code: 413 });
  // Nine large tasks raise the limit to their own size, so a list of two, refused a moment ago,
  // now counts as shrinking.
  service.store.of(userPlans).change(planid, { stuAllgoal: Array.from({ length: 9 }, () => ({ ...large })) });
  expect(await save(large, large)).toMatchObject({ data: true });

  // With 200 tasks, each may take 750 bytes on average. Five minutes each make 1,000 minutes,
  // which stays within a day, so only the size and the number are put to the test.
  const full = Array.from({ length: MOST_TASKS }, (_, indexs) => ({
    id: randomUUID(),
    taskName: '整除与余数：课后练习和错题回顾',
    startTime: '08:00',
    continueTime: 5,
    taskType: 1,
    taskIcon: '/static/images/guihua/practice.png',
    finish: true,
    timecost: 5,
    focus: { [randomUUID()]: 5 },
    questionNum: 5,
    allQuestion: 5,
    rightNum: 4,
    taskFinishTime: 5,
    pushTime: 1_773_014_400_000,
    cid: randomUUID(),
    taskImgList: [`/system/files/${randomUUID()}/${randomUUID()}.jpg`],
    indexs,
  }));
  expect(await add({ planDate: '2026/03/10', stuAllgoal: full })).toMatchObject({ code: 200 });
});

it('keeps five goals for each student and week, which staff cannot write', async () => {
  const save = (sent: object, ask = student) =>
    ask(`POST ${root}/userWeeklyGoals/saveOrUpdateWeeklyGoal`, { userOpenid: 'qrv100005', ...sent });
  const { data: id } = await save({ weekStart: '2026/03/09', goals: { math: '甲' } });
  // Wednesday of the same week leads to the same record. Without a version the save is not refused
  // as outdated, and it replaces all goals, so math is empty afterwards.
  expect(await save({ weekStart: '2026-3-11', goals: { logic: '乙', sport: '丙' } })).toMatchObject({
    data: id,
  });
  const administrator = askingAs(service, '13800000003');
  expect(await save({ weekStart: '2026/03/09', goals: {} }, administrator)).toMatchObject({ code: 403 });
  const path = `GET ${root}/userWeeklyGoals/getWeeklyGoalByOpenidAndDate`;
  const { goals } = record((await student(path, { weekStart: '2026/03/09' })).data);
  expect(goals).toMatchObject({ math: '', logic: '乙', write: '', english: '', other: '' });
  const { version } = record(goals);
  // The same version is sent twice: it is current for the first save and outdated for the second,
  // which gets the stored goals back.
  expect(await save({ weekStart: '2026/03/09', version, goals: { math: '丁' } })).toMatchObject({ data: id });
  expect(await save({ weekStart: '2026/03/09', version, goals: {} })).toMatchObject({
    code: 409,
    data: { current: { math: '丁' } },
  });
});
