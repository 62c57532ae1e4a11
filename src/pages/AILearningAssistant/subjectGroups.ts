// The tasks of a day plan, grouped by subject as the daily plan shows them.
import type { DayTaskItem } from '@/features/supervisor/dayTask';
import { grouped } from '@/utils/lists';

export interface SubjectGroup {
  subjectKey: string;
  subjectName: string;
  tag: string;
  finished: number;
  total: number;
  taskList: DayTaskItem[];
}

const subjectKeys = new Map([
  ['数学', 'math'],
  ['逻辑', 'logic'],
]);

/** All subjects other than mathematics and logic share one group, which is named after its first task. */
export const buildSubjectList = (tasks: DayTaskItem[]): SubjectGroup[] =>
  grouped(tasks, ({ subject }) => subjectKeys.get(subject) ?? 'other').map(([subjectKey, taskList]) => ({
    subjectKey,
    subjectName: taskList[0].subject || '其他',
    tag: subjectKey === 'other' ? '其他' : '学科专练',
    finished: taskList.filter(({ status }) => status === 1).length,
    total: taskList.length,
    taskList: taskList.toSorted((one, other) => one.sort - other.sort),
  }));
