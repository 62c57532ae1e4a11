// A student's goals for one week: one text for each subject, which may be empty.
import { shape, text } from '@/api/read';

const goals = { math: text, logic: text, write: text, english: text, other: text };

export const readWeeklyGoals = shape(goals);
export type WeeklyGoals = ReturnType<typeof readWeeklyGoals>;

/** The goals as the app loads and saves them. */
export const readVersionedGoals = shape({ ...goals, version: text });
export type VersionedGoals = ReturnType<typeof readVersionedGoals>;

/** The ids of a week's Monday and Sunday. */
export interface WeekRange {
  weekStart: string;
  weekEnd: string;
}
