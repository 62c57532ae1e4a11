// The record of a spreadsheet that a student has exported from the planner.
import { number, shape, text } from '@/api/read';
import { settings } from '@/settings';
import type { WeekRange } from './weeklyGoals';

export const readExportedSheet = shape({
  id: number,
  userOpenid: text,
  downUrl: text,
  /** The file's name without its extension. */
  name: text,
  createTime: text,
});
export type ExportedSheet = ReturnType<typeof readExportedSheet>;

export const sheetAddress = (key: string): string => settings.planSheetBase + key;

export const sheetName = ({ weekStart, weekEnd }: WeekRange): string => `${weekStart}到${weekEnd}的规划任务`;
