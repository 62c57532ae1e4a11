/*
 * Checks the rules for early clock-ins and reminders by sending requests as several accounts to a
 * fresh service. The service's clock reads `now` on every request, so a test moves time by
 * assigning a new string. Where a reply cannot show the result, the tests look into the service's
 * store or add records to it directly.
 */
import { readPage } from '@/api/pages';
import { listOf } from '@/api/read';
import { readPunchRecord } from '@/features/clockIn/punchRecord';
import { readDate } from '@/utils/dateUtils';
import { beforeEach, expect, it } from 'vitest';
import { askingAs, type Ask } from '../asking';
import { createService, type Service } from '../service';
import { clockIns, reminders } from './clockIns';

let now: string;
let service: Service;
let lin: Ask;
let xu: Ask;

beforeEach(() => {
  now = '2026-03-09 06:30';
  service = createService({ now: () => readDate(now) });
  [lin, xu] = [askingAs(service, '13800000001'), askingAs(service, '13800000005')];
});

const root = '/plan/api/plan/punchClockRank';
/**
 * A day is identified by its 06:00 timestamp, whatever the minute of the clock-in. That is why a
 * clock-in at 06:30 is expected to carry this value.
 */
const today = readDate('2026-03-09 06:00').getTime();
const recordOf = async (ask: Ask, openid: string) => (await ask(`GET ${root}/getByStuOpenid/${openid}`)).data;
const ranking = async (ask: Ask) =>
  readPage((await ask(`GET ${root}/page/1/100`)).data, readPunchRecord).records;

// Both ends of the window belong to it: 05:00:00 and 08:00:00 are accepted, one second outside is
// not.
it.each([
  ['04:59:59', 400],
  ['05:00:00', 200],
  ['08:00:00', 200],
  ['08:00:01', 400],
])('answers a clock-in at %s with %i', async (time, code) => {
  now = `2026-03-09 ${time}`;
  expect(await xu(`POST ${root}/add`, { punchTimeStamp: today })).toMatchObject({ code });
});

it('works out the figures itself, once a day, and restarts a broken streak', async () => {
  // None of these figures may be believed, nor the name. The server derives its own from the
  // stored record.
  const boast = { stuName: '别人', points: 9999, accrueDays: 99, runningDays: 99, punchTimeStamp: 1 };
  expect(await lin(`POST ${root}/add`, boast)).toMatchObject({ data: 1 });
  now = '2026-03-09 08:30';
  // A repeat on the same day succeeds even after the window has closed, but adds nothing: the
  // points stay at 240.
  expect(await lin(`PUT ${root}/updateById`, boast)).toMatchObject({ data: true });
  const figures = { points: 240, accrueDays: 24, runningDays: 7, punchTimeStamp: today };
  expect(await recordOf(lin, 'qrv100001')).toMatchObject({ stuName: '林知夏', ...figures });

  // The 10th was missed, so the streak restarts at 1, while the points and the total of days go on
  // growing.
  now = '2026-03-11 06:30';
  await lin(`PUT ${root}/updateById`);
  expect(await recordOf(lin, 'qrv100001')).toMatchObject({ points: 250, accrueDays: 25, runningDays: 1 });
  expect(service.store.of(clockIns).where({ stuOpenid: 'qrv100001' })).toHaveLength(1);
});

it('gives 10 points to the first 101 students of a day, and 5 after that', async () => {
  const { data: classmates } = await xu(`GET ${root}/getCountOfTodayPunch/${today}`);
  // Fills the day up to 100 clock-ins, counting the classmates already there. The next student is
  // then the 101st and gets 10 points, and the one after gets 5, which takes 230 to 235.
  for (let count = Number(classmates); count < 100; count++)
    service.store.of(clockIns).add({ ...readPunchRecord({ punchTimeStamp: today }), at: today });
  await xu(`POST ${root}/add`);
  await lin(`POST ${root}/add`);
  expect(await recordOf(xu, 'qrv100005')).toMatchObject({ points: 10 });
  expect(await recordOf(lin, 'qrv100001')).toMatchObject({ points: 235 });
});

it('ranks by points, then by the earlier clock-in, without the account ids of others', async () => {
  await xu(`POST ${root}/add`);
  // Both students have 10 points, so only this minute decides their order at the end of the
  // ranking.
  now = '2026-03-09 06:31';
  await askingAs(service, '13800000004')(`POST ${root}/add`);
  const ranked = await ranking(xu);
  expect(ranked.slice(-2).map(({ stuName }) => stuName)).toEqual(['许念安', '陈一鸣']);
  // The ids of the others come back empty and are filtered out, which leaves the caller's own.
  expect(ranked.map(({ stuOpenid }) => stuOpenid).filter(Boolean)).toEqual(['qrv100005']);
});

it('shows the overview only to staff, who cannot write for a student', async () => {
  const teacher = askingAs(service, '13800000002');
  expect(await xu(`GET ${root}/getAllWithTec`)).toMatchObject({ code: 403, data: null });
  expect(listOf(readPunchRecord)((await teacher(`GET ${root}/getAllWithTec`)).data)).toHaveLength(23);
  // The body names a student, yet the teacher is refused for both the record and the reminder.
  for (const call of [`PUT ${root}/updateById`, 'POST /plan/api/plan/punchClock/add'])
    expect(await teacher(call, { id: 1, stuOpenid: 'qrv100001', tipTime: '07:00' })).toMatchObject({
      code: 403,
    });
});

it('keeps one reminder for a student, within the window', async () => {
  const add = (tipTime: string) => lin('POST /plan/api/plan/punchClock/add', { tipTime });
  expect(await add('08:00')).toMatchObject({ data: 1 });
  // One minute too early, one too late, a minute that does not exist, and no time at all. None of
  // them may replace the reminder already stored.
  for (const time of ['04:59', '08:01', '06:75', '']) expect(await add(time)).toMatchObject({ code: 400 });
  expect(service.store.of(reminders).where()).toMatchObject([{ tipTime: '08:00' }]);
});
