/*
 * Exports a week of plans, downloads the workbook and compares its cells with the tasks that were
 * sent. The path is `plan` to store tasks, `exportWeek` to get a key, and `rowsAt` to read the
 * file under that key. The list of a student's sheets is separate: an export enters it only when
 * its address is added. The clock stands still, so creation times can be compared exactly.
 */
import { inflateRawSync } from 'node:zlib';
import { readPage } from '@/api/pages';
import { text } from '@/api/read';
import { readExportedSheet } from '@/features/planner/exportedSheet';
import { readDate } from '@/utils/dateUtils';
import { beforeEach, expect, it } from 'vitest';
import { askingAs, type Ask } from '../asking';
import { createService, type Service } from '../service';

let service: Service;
let student: Ask;

beforeEach(() => {
  service = createService({ now: () => readDate('2026-03-09 09:00') });
  student = askingAs(service, '13800000005');
});

const root = '/plan/api/plan';
/**
 * Monday 00:00 to Sunday 23:59:59, one second short of the seven days that an export may span.
 */
const week = {
  startTime: readDate('2026-03-09').getTime(),
  endTime: readDate('2026-03-15 23:59:59').getTime(),
};
const plan = (planDate: string, ...stuAllgoal: object[]) =>
  student(`POST ${root}/userPlan/add`, { planDate, stuAllgoal });
const exportWeek = (ask = student, more = {}) =>
  ask(`GET ${root}/userPlan/getStuTaskUrl`, { ...week, ...more });
const listed = async (ask: Ask) =>
  readPage((await ask(`GET ${root}/userDownExcel/page/1/30`)).data, readExportedSheet).records;

/** Downloads a workbook without a token and returns the cells of its rows. A text cell is put in quotes. */
async function rowsAt(address: string): Promise<string[]> {
  const zip = Buffer.from(await (await service.request(address)).arrayBuffer());
  function unpack(name: string): string {
    // The first match is the name in the entry's local header, since the central directory of a
    // zip stands at the end. The two bytes before the name hold the length of the extra field,
    // which lies between the name and the data.
    const at = zip.indexOf(name);
    return inflateRawSync(zip.subarray(at + name.length + zip.readUInt16LE(at - 2))).toString();
  }
  const texts = [...unpack('xl/sharedStrings.xml').matchAll(/<t[^>]*>([^<]*)<\/t>/g)].map(
    ([, value]) => value,
  );
  // A text cell holds an index into the shared strings, marked by `t="s"`. Empty cells have no
  // value and are left out, so a row can show fewer than nine values.
  return [...unpack('xl/worksheets/sheet1.xml').matchAll(/<row.*?<\/row>/g)].map(([row]) =>
    [...row.matchAll(/<c ([^>]*)><v>([^<]*)/g)]
      .map(([, attributes, value]) => (attributes?.includes('t="s"') ? `"${texts[Number(value)]}"` : value))
      .join(' '),
  );
}

it('writes the tasks of the week as they were at the export, by date and start', async () => {
  const result = { finish: true, taskFinishTime: '50', allQuestion: '12', rightNum: '10' };
  await plan('2026/03/15', { taskName: '复盘\u0001', startTime: '07:00', taskType: 2, timecost: 8 });
  await plan('2026/03/16', { taskName: '下周', startTime: '07:00' });
  // The tasks are sent out of order. As text, "14:00" would come before "8:00", so the expected
  // order shows that times are compared as times.
  await plan(
    '2026/03/09',
    { taskName: '待定', taskType: 0 },
    { taskName: '=1+1', startTime: '14:00', continueTime: '30', taskType: 0 },
    { taskName: '真题', startTime: '8:00', continueTime: 60, taskType: 1, ...result },
  );
  const { data: key } = await exportWeek();
  expect(await exportWeek()).toMatchObject({ data: key });
  // Added after the export, this task must be missing from the first file and must give the next
  // export a new key.
  await plan('2026/03/10', { taskName: '后加的', startTime: '07:00' });
  expect((await rowsAt(`/plan/sheets/${text(key)}`)).slice(1)).toEqual([
    '"2026/03/09" "8:00" "真题" "做题" 60 "已完成" 50 12 10',
    '"2026/03/09" "14:00" "=1+1" "学习" 30 "待完成"',
    '"2026/03/09" "待定" "学习" "待完成"',
    '"2026/03/15" "07:00" "复盘" "其他" "待完成" 8',
  ]);
  expect((await exportWeek()).data).not.toBe(key);
  // A sheet opens by its random key, not by its number in the store.
  expect((await service.request('/plan/sheets/1')).status).toBe(404);
});

it('uses code 500 only for a week without tasks, and exports no longer period', async () => {
  await plan('2026/03/09');
  expect(await exportWeek()).toMatchObject({ code: 500 });
  // The limit is Monday 00:00 plus seven days. Two seconds more than Sunday 23:59:59 is 00:00:01
  // on the next Monday, just past it. The period is checked before the tasks, so the empty week
  // still gives 400.
  for (const endTime of ['soon', week.endTime + 2000])
    expect(await exportWeek(student, { endTime })).toMatchObject({ code: 400 });
  const administrator = askingAs(service, '13800000003');
  expect(await exportWeek(administrator, { stuOpenid: 'qrv100001' })).toMatchObject({ code: 403 });
});

it("records only the caller's own sheets, each of them once", async () => {
  const [sample] = await listed(askingAs(service, '13800000001'));
  expect((await rowsAt(sample?.downUrl ?? '')).length).toBeGreaterThan(20);

  await plan('2026/03/09', { taskName: '甲' });
  const own = `/plan/sheets/${text((await exportWeek()).data)}`;
  const add = (downUrl?: string) => student(`POST ${root}/userDownExcel/add`, { downUrl, name: '规划' });
  // The first address exists but belongs to another student. The second ends in the student's own
  // path, but has a host in front.
  for (const foreign of [sample?.downUrl, `https://example.com${own}`])
    expect(await add(foreign)).toMatchObject({ code: 404 });
  expect(await add(own)).toEqual(await add(own));
  expect(await listed(student)).toMatchObject([{ downUrl: own, createTime: '2026-03-09 09:00:00' }]);
});
