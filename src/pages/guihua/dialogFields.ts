// What the planner's dialog can show, and the fields of its forms.

export type DialogMode = 'edit' | 'checkin' | 'detail' | 'week' | 'delete' | 'timer-tip' | 'timer-end';

export const goalSubjects = [
  { key: 'math', label: '数学' },
  { key: 'logic', label: '逻辑' },
  { key: 'write', label: '写作' },
  { key: 'english', label: '英语' },
  { key: 'other', label: '其他' },
] as const;

type TaskField =
  'taskName' | 'startTime' | 'continueTime' | 'questionNum' | 'taskFinishTime' | 'allQuestion' | 'rightNum';

type DialogField = TaskField | (typeof goalSubjects)[number]['key'];

export type DialogForm = Partial<Record<DialogField, string | number>>;

export interface FieldUpdate {
  key: DialogField;
  value: string;
}
