import { readUserPlan } from '@/features/planner/userPlan';
import { beforeEach, expect, it } from 'vitest';
import { askingAs, type Ask } from '../asking';
import { createService, type Service } from '../service';

let service: Service;
let student: Ask;

beforeEach(() => {
  // It is still 8 March in UTC.
  service = createService({ now: () => new Date('2026-03-09T00:30+08:00') });
  student = askingAs(service, '13800000005');
});

const root = '/plan/api/plan';
const task = (taskName: string) => ({ taskName, startTime: '08:00', continueTime: '30', note: 1 });
const day = (planDate: string, ...names: string[]) => ({ planDate, stuAllgoal: names.map(task) });
const add = (plan: object) => student(`POST ${root}/userPlan/add`, plan);
const planOf = async (planDate: string) =>
  readUserPlan((await student(`GET ${root}/userPlan/getStuThatdayData`, { planDate })).data);
const namesOf = async (planDate: string) =>
  (await planOf(planDate)).stuAllgoal.map(({ taskName }) => taskName);

it('keeps one plan for a date, to which a second create appends what it lacks', async () => {
  const { data: id } = await add({ ...day('2026/03/10', '甲'), stuName: '别人', timeStamp: 1 });
  expect(await add(day('2026-3-10', '甲', '乙'))).toMatchObject({ data: id });
  expect(await planOf('2026/03/10')).toMatchObject({
    stuName: '许念安',
    timeStamp: Date.parse('2026-03-10T00:06+08:00'),
    stuAllgoal: [task('甲'), task('乙')],
  });
});

it.each([
  ['a date that does not exist', day('2026/02/30', '乙')],
  ['a task without a name', day('2026/03/10', '乙', ' ')],
  ['no list', { planDate: '2026/03/10' }],
  ['a 201st task', day('2026/03/10', ...Array.from({ length: 200 }, (_, index) => `任务${index}`))],
])('refuses %s and changes nothing', async (_, plan) => {
  await add(day('2026/03/10', '甲'));
  expect(await add(plan)).toMatchObject({ code: 400 });
  expect(await namesOf('2026/03/10')).toEqual(['甲']);
});

it('adopts days after today under their old ids, all or none', async () => {
  const { data: id } = await add(day('2026/03/10', '甲'));
  const adopt = (...days: object[]) => student(`POST ${root}/userPlan/addXuebaBatch`, days);
  expect(await adopt(day('2026/03/10', '乙'), day('2026/03/09', '丙'))).toMatchObject({ code: 400 });
  expect(await namesOf('2026/03/10')).toEqual(['甲']);
  expect(await adopt(day('2026/03/10'), day('2026/03/11', '丙'))).toMatchObject({
    data: [{ id, stuAllgoal: [] }, { planDate: '2026/03/11' }],
  });
});

it("lets not even an administrator read or write a student's plans and history", async () => {
  const staff = askingAs(service, '13800000003');
  const hers = { stuOpenid: 'qrv100001', ...day('2026/03/10', '甲') };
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
