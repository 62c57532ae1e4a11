// The sample student's weekly reviews: one for each review task that her sample plans show as finished.
import { finishedLessonsIn, ofSubject, weekOf } from '../../plan/supervisor/periods';
import { taskTagOf, type DayPlan, type Task } from '../../plan/supervisor/plans';
import type { Review } from '../../plan/supervisor/reviews';

/**
 * Picked by plan id plus task position, modulo the list's length: 7 + 3 gives 10 % 3 = 1, the
 * second text.
 */
const thoughts = [
  '听课时觉得都懂，做题才发现条件没看全。下周每道题先把已知条件圈出来。',
  '错题大多是概念没分清，已经把定义和反例整理进笔记，周三再重做一遍。',
  '正确率比上周稳定了，但速度还是慢。下周做配套练习时给自己限时。',
];

function reviewOf({ id, userOpenid, day }: DayPlan, { sort, subject }: Task, plans: DayPlan[]) {
  const { from, to } = weekOf(day);
  // Days are compared as text, which works because the year comes first and months and days have
  // two digits. Both ends of the week count.
  const tasks = plans.filter((plan) => from <= plan.day && plan.day <= to).flatMap((plan) => plan.tasks);
  const names = finishedLessonsIn(ofSubject(tasks, subject)).map(({ name }) => name);
  return {
    userOpenid,
    subject,
    taskTag: taskTagOf(id, sort),
    sessionId: '',
    weekDate: day,
    knowledgePoint: names[0] ?? '知识复盘',
    reviewContent: `这周学了${names.join('、')}。\n${thoughts[(id + sort) % thoughts.length] ?? ''}`,
  };
}

/**
 * `toReversed` copies, so the caller's list keeps its order.
 */
export function sampleReviews(newestFirst: DayPlan[]): Review[] {
  const plans = newestFirst.toReversed();
  const written = plans.flatMap((plan) =>
    plan.tasks
      .filter(({ taskType, result }) => taskType === 'weekly_review' && result)
      .map((task) => reviewOf(plan, task, plans)),
  );
  // Numbered from the oldest plan on, so the newest review has the highest id.
  return written.map((review, index) => ({ ...review, id: index + 1 }));
}
