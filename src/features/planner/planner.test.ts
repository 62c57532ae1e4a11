/*
 * Checks what the planner's functions return for dates, the ring of weeks, form messages and a
 * week's timeline. The timeline cases share a helper that turns short texts into tasks, puts them
 * on one date, and lays them out in the week from 9 to 15 March 2026. That week stays fixed while
 * the date varies, so a case can also place its tasks outside it.
 */
import { formatTime1, readDate } from '@/utils/dateUtils';
import { buildPlanCalendar, getPlanWeek, parsePlanDate } from '@/utils/planCalendar';
import { expect, it } from 'vitest';
import { buildPlanTimeline, formatPlanMinutes } from './planSchedule';
import { validatePlanTaskForm } from './planTaskRules';
import type { PlanTask } from './userPlan';

it.each([
  ['2024-2-3', '2024/02/03'],
  ['2024/02/03 08:30', '2024/02/03'],
  ['2024-02-03T08:30', '2024/02/03'],
  ['2024-02-03x', null],
  ['0024-02-03', null],
  ['2024/02/30', null],
])('reads the date %s as %s', (value, id) => {
  const date = parsePlanDate(value);
  // A refused text stays null here and never reaches the formatter.
  expect(date && formatTime1(date)).toBe(id);
});

it('wraps the ring of weeks around the current slot, and reuses known weeks', () => {
  // Slot 6 gets the week of 15 March, which began on Monday the 9th. Slot 7 follows, then slot 0,
  // while slot 2 lies four weeks back, on 9 February.
  const { weeks = [] } = buildPlanCalendar('2026/03/15', 6) ?? {};
  expect([6, 7, 0, 2].map((slot) => weeks[slot]?.id)).toEqual([
    '2026/03/09',
    '2026/03/16',
    '2026/03/23',
    '2026/02/09',
  ]);
  // `toBe` compares identity, so an equal but rebuilt week would fail.
  expect(buildPlanCalendar('2026/03/16', 7, weeks)?.weeks[6]).toBe(weeks[6]);
});

const edit = { taskName: '套卷', startTime: '08:00', continueTime: '30', questionNum: '3.0' };
/**
 * Both values sit on a limit: 0 minutes is accepted, and the right answers may equal the total.
 */
const checkin = { taskFinishTime: 0, allQuestion: '10', rightNum: '10' };

// Type 1 is a practice task, whose counts are checked; type 0 skips them, so its empty
// `questionNum` passes. The row with two mistakes fixes the order, name before start.
it.each<['edit' | 'checkin', Partial<PlanTask>, number, string]>([
  ['edit', edit, 1, ''],
  ['edit', { ...edit, taskName: ' ', startTime: '' }, 1, '请输入计划名称'],
  ['edit', { ...edit, startTime: '8:00' }, 1, '请选择有效的开始时间'],
  ['edit', { ...edit, continueTime: 0 }, 1, '持续时间需大于 0 分钟'],
  ['edit', { ...edit, continueTime: '1441' }, 0, '时长不能超过一天（1440 分钟）'],
  ['edit', { ...edit, questionNum: '1441' }, 1, '一天的做题数量不能超过 1440 题'],
  ['edit', { ...edit, questionNum: '1.5' }, 1, '做题数量需为非负整数'],
  ['edit', { ...edit, questionNum: '' }, 0, ''],
  ['checkin', checkin, 1, ''],
  ['checkin', { ...checkin, taskFinishTime: ' ' }, 0, '请输入有效的完成时长'],
  ['checkin', { ...checkin, taskFinishTime: '3000' }, 0, '时长不能超过一天（1440 分钟）'],
  ['checkin', { ...checkin, allQuestion: '' }, 1, '做题数量需为非负整数'],
  ['checkin', { ...checkin, rightNum: 11 }, 1, '正确数量需在 0 与做题总数之间'],
])('checks the %s form %o for a task of type %i', (mode, form, taskType, error) => {
  expect(validatePlanTaskForm(mode, form, { taskType })).toBe(error);
});

/** Each task is written as "start minutes". */
function timeline(planDate: string, ...tasks: string[]) {
  const stuAllgoal = tasks.map((task) => {
    // "09:00" leaves the minutes undefined, and " 30" leaves the start empty.
    const [startTime = '', continueTime] = task.split(' ');
    return { taskName: task, startTime, continueTime };
  });
  return buildPlanTimeline(getPlanWeek(readDate('2026/03/09')).days, [{ planDate, stuAllgoal }]);
}

it.each([
  [['09:10 30'], '08:00 09:00 10:00 11:00 12:00'],
  [['00:00 60'], '00:00 01:00 02:00 03:00 04:00'],
  [['23:30 30'], '20:00 21:00 22:00 23:00 24:00'],
  [['06:00 60', '21:00 60'], '06:00 09:00 12:00 15:00 18:00 22:00'],
  [['23:00 120'], '00:00 04:00 08:00 12:00 16:00 20:00 24:00'],
  [['09:00', ' 30', '24:00 30'], ''],
])('labels the time axis for %j', (tasks, labels) => {
  const { ticks, days, taskCount } = timeline('2026/03/09', ...tasks);
  expect(ticks.map(formatPlanMinutes).join(' ')).toBe(labels);
  // Tasks that cannot be drawn, such as "24:00 30", give no ticks but still count as entries.
  expect([taskCount, days[0]?.entries.length]).toEqual([tasks.length, tasks.length]);
});

it('splits a column only among tasks that overlap, the longer of two first', () => {
  const { days } = timeline(
    '2026-3-9',
    '10:00 120',
    '12:00 60',
    '08:00 120',
    '09:00 120',
    '15:00 30',
    '15:00 60',
  );
  // The task at 10:00 takes lane 0 again, because the one from 08:00 has just ended. Touching ends
  // do not overlap, so 12:00 has the full width.
  expect(days[0]?.blocks.map(({ task, lane, laneCount }) => `${task.name}: ${lane}/${laneCount}`)).toEqual([
    '08:00 120: 0/2',
    '09:00 120: 1/2',
    '10:00 120: 0/2',
    '12:00 60: 0/1',
    '15:00 60: 0/2',
    '15:00 30: 1/2',
  ]);
});

it('continues a task after midnight, but not beyond the week', () => {
  const blocks = (date: string) => timeline(date, '23:00 120').days.flatMap((day) => day.blocks);
  // 23:00 is minute 1380. Of the 120 minutes, 60 fit before 1440 and the rest open the next day.
  const evening = { start: 1380, end: 1440, continued: false };
  expect(blocks('2026/03/14')).toMatchObject([evening, { start: 0, end: 60, continued: true }]);
  expect(blocks('2026/03/15')).toMatchObject([evening]);
  expect(blocks('2026/03/08')).toEqual([]);
});
