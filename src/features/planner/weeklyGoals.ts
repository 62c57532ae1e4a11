// A student's goals for one week: one text for each subject, which may be empty.
import { shape, text } from '@/api/read';

export const readWeeklyGoals = shape({ math: text, logic: text, write: text, english: text, other: text });
export type WeeklyGoals = ReturnType<typeof readWeeklyGoals>;

/** The ids of a week's Monday and Sunday. */
export interface WeekRange {
  weekStart: string;
  weekEnd: string;
}
