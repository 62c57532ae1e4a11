// Turns the form for a new task into the task, and adds it to the tasks of its day.
import { number, shape, text } from '@/api/read';
import { isPracticeTask, PRACTICE_TYPE } from '@/features/planner/planTaskRules';
import { scheduled } from '@/features/planner/scheduled';
import type { TaskTemplate } from '@/features/planner/taskTemplate';
import type { PlanTask } from '@/features/planner/userPlan';

export const readNewTaskForm = shape({
  taskName: text,
  kind: text,
  startTime: text,
  continueTime: text,
  questionNum: text,
});
type NewTaskForm = ReturnType<typeof readNewTaskForm>;

export const practiceKind = '做题';

/** The kind can be chosen only for a custom task, which keeps its type unless it is practice. */
export function plannedTask(form: NewTaskForm, { taskType, taskIcon }: TaskTemplate) {
  const { taskName, kind, startTime, continueTime, questionNum } = form;
  const task = {
    taskName,
    taskIcon,
    startTime,
    continueTime: Number(continueTime),
    taskType: kind === practiceKind ? PRACTICE_TYPE : taskType,
  };
  return { ...task, questionNum: isPracticeTask(task) ? number(questionNum) : 0 };
}

/** Adds the task to the day's list. If an earlier try has added it, the service decides what a retry changes in it. */
export function withTask(tasks: PlanTask[], id: string, date: string, planned: PlanTask): PlanTask[] {
  const added = tasks.find((task) => task.id === id);
  const task = { id, finish: false, timecost: 0, ...added, ...scheduled(planned, date) };
  return added ? tasks.map((other) => (other === added ? task : other)) : [...tasks, task];
}
