// What a student can make tasks from: templates, her own history, and recommended plans.
import { number, shape, text } from '@/api/read';

/** The `taskType` of a task that the student wrote herself. */
export const CUSTOM_TYPE = 3;

const templateFields = { id: number, taskName: text, taskType: number, taskIcon: text };

export const readTaskTemplate = shape(templateFields);
export type TaskTemplate = ReturnType<typeof readTaskTemplate>;

export const readTaskHistoryEntry = shape({
  ...templateFields,
  stuOpenid: text,
  /** The template's id or, for a custom task, the time of its creation. */
  taskId: number,
});
export type TaskHistoryEntry = ReturnType<typeof readTaskHistoryEntry>;

export const readRecommendedPlan = shape({ id: number, planName: text, planImg: text });
export type RecommendedPlan = ReturnType<typeof readRecommendedPlan>;
