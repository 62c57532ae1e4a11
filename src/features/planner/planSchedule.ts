// Lays the plans of one week out as a timeline: an agenda for each day, and blocks for the chart.
import { finite, text } from '@/api/read';
import { formatTime1 } from '@/utils/dateUtils';
import { formatDuration } from '@/utils/durations';
import { parsePlanDate, type PlanDay } from '@/utils/planCalendar';
import { isPlanTaskFinished } from './planTaskRules';
import type { PlanTask, UserPlan } from './userPlan';

/** A task's `taskType` is an index into this table. */
export const planTaskTypes = [
  { key: 'study', label: '学习', shortLabel: '学' },
  { key: 'practice', label: '做题', shortLabel: '练' },
  { key: 'other', label: '其他', shortLabel: '其他' },
  { key: 'custom', label: '自定义', shortLabel: '自定义' },
] as const;
type PlanTaskType = (typeof planTaskTypes)[number];

export const planTaskTypeOf = ({ taskType }: Partial<PlanTask>): PlanTaskType | undefined =>
  planTaskTypes[finite(taskType) ?? -1];

export const DAY_MINUTES = 1440;
const SHORTEST_WINDOW = 240;

/** All times in these records are minutes of the day. */
export interface PlanTimelineTask {
  key: string;
  date: string;
  name: string;
  type: PlanTaskType;
  start: number | null;
  duration: number | null;
  completed: boolean;
}

/** The part of a task that falls on one day. `end` is null when the task lacks a start or a duration. */
export interface PlanTimelineEntry {
  task: PlanTimelineTask;
  start: number | null;
  end: number | null;
  /** The task began on an earlier day. */
  continued: boolean;
}

interface TimedEntry extends PlanTimelineEntry {
  start: number;
  end: number;
}

/** Blocks that overlap share their day's column, which is split into `laneCount` lanes. */
export interface PlanTimelineBlock extends TimedEntry {
  lane: number;
  laneCount: number;
}

export interface PlanTimelineModel {
  days: (PlanDay & { entries: PlanTimelineEntry[]; blocks: PlanTimelineBlock[] })[];
  taskCount: number;
  completedCount: number;
  /** The chart shows `span` minutes from `start`, and labels the `ticks`. `span` is 0 when there is no block. */
  start: number;
  span: number;
  ticks: number[];
}

/** 75 gives "01:15", and 1440 gives "24:00". */
export const formatPlanMinutes = (minutes: number): string => formatDuration(minutes);

/** The minute of the day at which a task starts, or null if it has no valid start. */
export function startOf({ startTime }: PlanTask): number | null {
  const match = /^([01]?\d|2[0-3]):([0-5]\d)(?::[0-5]\d)?$/.exec(startTime.trim());
  return match && Number(match[1]) * 60 + Number(match[2]);
}

function timelineTask(task: PlanTask, key: string, date: string): PlanTimelineTask {
  const duration = Math.round(Number(text(task.continueTime)));
  return {
    key,
    date,
    name: task.taskName.trim() || '未命名任务',
    type: planTaskTypeOf(task) ?? planTaskTypes[2],
    start: startOf(task),
    duration: Number.isSafeInteger(duration) && duration > 0 ? duration : null,
    completed: isPlanTaskFinished(task),
  };
}

/** Returns what remains of the task on the day that lies `daysLater` after its own. */
function entryOf(task: PlanTimelineTask, daysLater: number): PlanTimelineEntry[] {
  const { start, duration } = task;
  if (start === null || duration === null)
    return daysLater === 0 ? [{ task, start, end: null, continued: false }] : [];
  const end = Math.min(DAY_MINUTES, start + duration - daysLater * DAY_MINUTES);
  if (daysLater < 0 || end <= 0) return [];
  return [{ task, start: daysLater === 0 ? start : 0, end, continued: daysLater > 0 }];
}

const isTimed = (entry: PlanTimelineEntry): entry is TimedEntry => entry.end !== null;

function packLanes(entries: TimedEntry[]): PlanTimelineBlock[] {
  const groups: { laneEnds: number[]; placed: (TimedEntry & { lane: number })[] }[] = [];
  for (const entry of entries.toSorted((one, other) => one.start - other.start || other.end - one.end)) {
    let group = groups.at(-1);
    if (!group || entry.start >= Math.max(...group.laneEnds)) {
      group = { laneEnds: [], placed: [] };
      groups.push(group);
    }
    const free = group.laneEnds.findIndex((end) => end <= entry.start);
    const lane = free < 0 ? group.laneEnds.length : free;
    group.laneEnds[lane] = entry.end;
    group.placed.push({ ...entry, lane });
  }
  return groups.flatMap(({ laneEnds, placed }) =>
    placed.map((entry) => ({ ...entry, laneCount: laneEnds.length })),
  );
}

function windowOf(blocks: PlanTimelineBlock[]): Pick<PlanTimelineModel, 'start' | 'span' | 'ticks'> {
  if (blocks.length === 0) return { start: 0, span: 0, ticks: [] };
  let start = Math.floor(Math.min(...blocks.map((block) => block.start)) / 60) * 60;
  let end = Math.ceil(Math.max(...blocks.map((block) => block.end)) / 60) * 60;
  if (end - start < SHORTEST_WINDOW) {
    start = Math.min(Math.max(start - 60, 0), DAY_MINUTES - SHORTEST_WINDOW);
    end = start + SHORTEST_WINDOW;
  }
  const step = Math.ceil((end - start) / 420) * 60;
  const ticks = [start];
  // A tick that is closer than half a step to the end would collide with the last label.
  for (let tick = start + step; end - tick >= step / 2; tick += step) ticks.push(tick);
  return { start, span: end - start, ticks: [...ticks, end] };
}

/** Records whose date is not one of the `weekDays` are left out. */
export function buildPlanTimeline(
  weekDays: PlanDay[],
  records: Pick<UserPlan, 'planDate' | 'stuAllgoal'>[],
): PlanTimelineModel {
  const tasks = records.flatMap(({ planDate, stuAllgoal }, recordIndex) => {
    const date = parsePlanDate(planDate);
    const id = date ? formatTime1(date) : '';
    const place = weekDays.findIndex((day) => day.id === id);
    if (place < 0) return [];
    return stuAllgoal.map((task, index) => ({
      place,
      task: timelineTask(task, `${recordIndex}-${index}`, id),
    }));
  });
  const days = weekDays.map((day, index) => {
    const entries = tasks
      .flatMap(({ place, task }) => entryOf(task, index - place))
      .toSorted((one, other) => (one.start ?? DAY_MINUTES) - (other.start ?? DAY_MINUTES));
    return { ...day, entries, blocks: packLanes(entries.filter(isTimed)) };
  });
  return {
    days,
    taskCount: tasks.length,
    completedCount: tasks.filter(({ task }) => task.completed).length,
    ...windowOf(days.flatMap(({ blocks }) => blocks)),
  };
}
