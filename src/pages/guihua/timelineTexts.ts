// The texts of the week's chart, its agenda and its detail sheet.
import {
  DAY_MINUTES,
  formatPlanMinutes,
  type PlanTimelineEntry,
  type PlanTimelineTask,
} from '@/features/planner/planSchedule';
import { DateAddDay, inChina, readDate } from '@/utils/dateUtils';

/**
 * Gives an empty text for a date that cannot be read, which `timeLine` relies on to leave out the
 * end.
 */
export function dateLabel(date: string, daysLater = 0): string {
  const { month, day } = inChina(DateAddDay(readDate(date), daysLater));
  return Number.isNaN(month) ? '' : `${month} 月 ${day} 日`;
}

export const statusText = ({ completed }: PlanTimelineTask): string => (completed ? '已完成' : '待完成');

export function entryCaption({ task, start, end, continued }: PlanTimelineEntry): string {
  // Comes first because the part after midnight is marked as such whatever its times are.
  if (continued) return `${task.type.label} · 跨日延续`;
  return start !== null && end === null ? `${task.type.label} · 未定用时` : task.type.label;
}

/** When a task takes place, such as "5 月 6 日 23:00 – 5 月 7 日 01:00". */
export function timeLine({ date, start, duration }: PlanTimelineTask): string {
  if (start === null) return `${dateLabel(date)} · 未定开始时间`;
  const from = `${dateLabel(date)} ${formatPlanMinutes(start)}`;
  if (duration === null) return `${from} · 未定用时`;
  const end = start + duration;
  // A task that ends exactly at midnight still belongs to its own day. From 23:00 for 120 minutes,
  // `end` is 1500: one day later, with 60 minutes left, so 01:00.
  if (end <= DAY_MINUTES) return `${from} – ${formatPlanMinutes(end)}`;
  const laterDay = dateLabel(date, Math.floor(end / DAY_MINUTES));
  return laterDay ? `${from} – ${laterDay} ${formatPlanMinutes(end % DAY_MINUTES)}` : from;
}
