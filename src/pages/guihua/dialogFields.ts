// What the planner's dialogs can show, and the fields of their forms.
import { finite, flag, list, listOf, number, shape, text } from '@/api/read';
import type { KeptForm } from '@/components/form/useKeptForm';
import { readPhoto, storedPhoto } from '@/components/photos/photos';
import { planInstant, typed, type PlanTask } from '@/features/planner/userPlan';

export type DialogMode = 'edit' | 'checkin' | 'detail' | 'week' | 'delete' | 'timer-tip' | 'timer-end';

export const goalSubjects = [
  { key: 'math', label: '数学' },
  { key: 'logic', label: '逻辑' },
  { key: 'write', label: '写作' },
  { key: 'english', label: '英语' },
  { key: 'other', label: '其他' },
] as const;

/** What the dialogs about a task call their fields. */
export const taskLabels = {
  taskName: '计划名称',
  startTime: '开始时间',
  continueTime: '持续时间',
  questionNum: '做题数量',
  taskFinishTime: '完成时长',
  allQuestion: '做题总数',
  rightNum: '正确数量',
  photos: '打卡图片',
};

/** A typed number becomes a number, so that "035" is not stored as it was typed. Any other text is left to the rules. */
const amount = (value: unknown) => finite(value) ?? typed(value);
const count = (value: unknown) => amount(value) ?? 0;

/** Reads the form from a task. An uploaded photo is known by its address alone, as in a stored check-in. */
export const readTaskForm = shape({
  taskName: text,
  startTime: text,
  continueTime: amount,
  questionNum: count,
  finish: flag,
  /** A check-in begins with the minutes of the focus timer. */
  taskFinishTime: (value, { timecost }) => amount(value) ?? number(timecost),
  allQuestion: count,
  rightNum: count,
  photos: (value, { taskImgList }) =>
    [...listOf(readPhoto)(value), ...list(taskImgList).map((url) => readPhoto({ url }))].map(
      (photo, place) => (photo.url ? storedPhoto(photo.url, place) : photo),
    ),
});
export type TaskForm = ReturnType<typeof readTaskForm>;

type DialogField = Exclude<keyof typeof taskLabels, 'photos'> | (typeof goalSubjects)[number]['key'];

export type DialogForm = Partial<Record<DialogField, string | number>>;

/** What a dialog needs of its kept form to ask about changes, and to offer those that no longer fit in. */
export type KeptEdits = Pick<KeptForm, 'hasEdits' | 'discard' | 'setAside' | 'exchange' | 'dropSetAside'>;

export interface FieldUpdate {
  key: DialogField;
  value: string;
}

/** The change that the form makes to its task of this date. */
export function taskEdits(mode: 'edit' | 'checkin', form: TaskForm, date: string): Partial<PlanTask> {
  const { taskName, startTime, continueTime, questionNum } = form;
  if (mode === 'edit')
    return { taskName, startTime, continueTime, questionNum, pushTime: planInstant(date, startTime) };
  const { taskFinishTime, allQuestion, rightNum, photos } = form;
  const taskImgList = [...new Set(photos.map(({ url }) => url))];
  return { finish: true, taskFinishTime, allQuestion, questionNum: allQuestion, rightNum, taskImgList };
}
