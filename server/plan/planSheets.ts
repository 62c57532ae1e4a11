// Exports a student's plans as a spreadsheet. The rows are stored as they were at the export, and the file is written
// from them at each download. A download needs no token, so the file's random key is its secret.
import writeXlsxFile from 'write-excel-file/node';
import { finite, number } from '@/api/read';
import { sheetAddress, sheetName, type ExportedSheet } from '@/features/planner/exportedSheet';
import { DAY_MINUTES, planTaskTypeOf, startOf } from '@/features/planner/planSchedule';
import { isPlanTaskFinished, isPracticeTask } from '@/features/planner/planTaskRules';
import type { PlanTask, UserPlan } from '@/features/planner/userPlan';
import { DateAddDay, FirstDayInThisWeek, formatTime1 } from '@/utils/dateUtils';
import { calls, digest, open, refuse, type Call } from '../call';
import { FairTurns } from '../fairTurns';
import { fileNotFound, randomName } from '../files/downloads';
import { counted, kind, type Stored } from '../records';
import { momentIn } from '../sentDates';
import { timeText } from '../time';
import { plansBetween, userPlans } from './userPlans';

/** Texts are written as text cells, so a name that begins with "=" never becomes a formula. Null is an empty cell. */
type Row = (string | number | null)[];

interface PlanSheet extends Stored {
  userOpenid: string;
  key: string;
  rows: Row[];
  /** A hash of the rows, by which a repeated export is found. */
  content?: string;
}

const columns = [
  { title: '日期', width: 12 },
  { title: '开始时间', width: 10 },
  { title: '任务名称', width: 30 },
  { title: '类型', width: 8 },
  { title: '计划用时（分钟）', width: 18 },
  { title: '是否完成', width: 10 },
  { title: '实际用时（分钟）', width: 18 },
  { title: '做题数量', width: 10 },
  { title: '正确数量', width: 10 },
];

/** An unfinished task shows its focus minutes and its planned number of questions. */
function rowOf(planDate: string, task: PlanTask): Row {
  const isFinished = isPlanTaskFinished(task);
  const count = (value: unknown) => (isPracticeTask(task) ? (finite(value) ?? null) : null);
  return [
    planDate,
    task.startTime,
    task.taskName,
    planTaskTypeOf(task)?.label ?? '自定义',
    finite(task.continueTime) ?? null,
    isFinished ? '已完成' : '待完成',
    isFinished ? (finite(task.taskFinishTime) ?? null) : number(task.timecost) || null,
    count(isFinished ? task.allQuestion : task.questionNum),
    isFinished ? count(task.rightNum) : null,
  ];
}

/** The plans must be in the order of their dates. Tasks without a start come last in their day. */
function newSheet(userOpenid: string, plans: UserPlan[]) {
  const rows = plans.flatMap(({ planDate, stuAllgoal }) =>
    stuAllgoal
      .toSorted((one, other) => (startOf(one) ?? DAY_MINUTES) - (startOf(other) ?? DAY_MINUTES))
      .map((task) => rowOf(planDate, task)),
  );
  return { userOpenid, key: randomName('.xlsx'), rows, content: digest(rows) };
}

const sampleOwner = 'qrv100001';

function weekBefore(now: Date) {
  const dayId = (offset: number) => formatTime1(DateAddDay(FirstDayInThisWeek(now), offset));
  return { weekStart: dayId(-7), weekEnd: dayId(-1) };
}

const sheets = counted(
  kind<PlanSheet>(
    'planSheet',
    (now, store) => {
      const { weekStart, weekEnd } = weekBefore(now);
      const plans = store.of(userPlans).where({ stuOpenid: sampleOwner }).toReversed();
      const ofWeek = plans.filter(({ planDate }) => planDate >= weekStart && planDate <= weekEnd);
      return [{ id: 1, ...newSheet(sampleOwner, ofWeek) }];
    },
    ['key', ['userOpenid', 'content']],
  ),
);

export const exportedSheets = counted(
  kind<ExportedSheet>(
    'userDownExcel',
    (now, store) => {
      const sheet = store.of(sheets).get(1);
      if (!sheet) return [];
      const [downUrl, name] = [sheetAddress(sheet.key), sheetName(weekBefore(now))];
      return [{ id: 1, userOpenid: sampleOwner, downUrl, name, createTime: timeText(now) }];
    },
    ['userOpenid'],
  ),
);

/** A week of many tasks takes a moment to write. */
const writing = new FairTurns(1);

async function fileResponse(rows: Row[], askedBy: string): Promise<Response> {
  const heading = columns.map(({ title }) => ({ value: title, fontWeight: 'bold' as const }));
  const options = { sheet: '规划任务', columns, stickyRowsCount: 1 };
  const file = await writing.take(askedBy, () => writeXlsxFile([heading, ...rows], options).toBuffer());
  return new Response(new Uint8Array(file), {
    headers: {
      'Content-Type': 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
      'Cache-Control': 'private, no-store',
      'X-Content-Type-Options': 'nosniff',
    },
  });
}

/** Returns the sheet's key. The same rows keep theirs, so that a repeated export adds no second file to the list. */
function exportPeriod(call: Call): string {
  const userOpenid = call.owner('stuOpenid');
  const [start, end] = [momentIn(call, 'startTime'), momentIn(call, 'endTime')];
  // The app reads code 500 as "no tasks", so every other refusal here needs another code.
  if (end > DateAddDay(start, 7)) refuse('一次最多导出一周的规划', 400);
  const sheet = newSheet(userOpenid, plansBetween(call, userOpenid, start, end));
  if (sheet.rows.length === 0) refuse('该时间段没有规划任务', 500);
  const records = call.records(sheets);
  return (records.find({ userOpenid, content: sheet.content }) ?? records.add(sheet)).key;
}

export default calls({
  'GET /api/plan/userPlan/getStuTaskUrl': exportPeriod,

  'GET /sheets/:key': open((call) => {
    const sheet = call.records(sheets).find({ key: call.text('key') });
    return sheet ? fileResponse(sheet.rows, call.address) : fileNotFound();
  }),

  'POST /api/plan/userDownExcel/add': (call) => {
    const userOpenid = call.owner();
    const downUrl = call.text('downUrl');
    const key = downUrl.slice(sheetAddress('').length);
    if (downUrl !== sheetAddress(key) || !call.records(sheets).find({ key, userOpenid }))
      refuse('规划表不存在', 404);
    const name = call.text('name').trim() || refuse('请填写文件名', 400);
    const records = call.records(exportedSheets);
    const known = records.find({ userOpenid, downUrl });
    return (known ?? records.add({ userOpenid, downUrl, name, createTime: timeText(call.now) })).id;
  },

  'GET /api/plan/userDownExcel/page/:page/:size': (call) =>
    call.pageOf(call.records(exportedSheets), { userOpenid: call.owner() }),
});
