// The past day plans of the sample student. Her question tasks take their results from her sample practices, so that
// the plans add no answers. Yesterday's tasks, the exams and the latest review of logic are left open.
import { isQuestionType } from '@/features/supervisor/dayTask';
import { toTenths } from '@/questions/bank/figures';
import { DateAddDay, formatTime2 } from '@/utils/dateUtils';
import type { Bank } from '../../exam/banks/banks';
import type { Practice } from '../../exam/practice/marking';
import { latestOf, studyRecords } from '../../exam/study/studyData';
import { composePlan, remarkOn } from '../../plan/supervisor/composePlan';
import type { Member } from '../../plan/supervisor/members';
import type { DayPlan, Task } from '../../plan/supervisor/plans';
import type { RecordStore } from '../../records';
import { chance } from '../../chance';
import { coursesAfter, sampleDays, studyingMember } from './supervisorMembers';

function finishWithPractices(tasks: Task[], practices: Practice[], day: string): void {
  for (const { id, bank, seconds, reply } of practices) {
    const task = tasks.find((one) => one.subject === bank && isQuestionType(one.taskType) && !one.result);
    if (!task) continue;
    const { allQueNum: queNum, rightNum } = reply.report;
    task.queIds = reply.answers.map(({ queId }) => queId);
    task.result = { useTime: toTenths(seconds / 60), queNum, rightNum, doqueRecordId: id, day };
  }
}

/** The sample student takes one lesson a day in each course, which keeps her plans in step with her progress. */
const withOneLesson = (tasks: Task[]) =>
  tasks.filter(
    ({ courseId, lesson }) =>
      !lesson || lesson === tasks.find((first) => first.courseId === courseId)?.lesson,
  );

/** Finishes a task after a little less time than was planned. */
function finishInTime(task: Task, day: string, seed: number): void {
  task.result = { useTime: Math.round(task.durationMin * (0.7 + 0.3 * chance(seed, task.sort))), day };
}

export function samplePlans(now: Date, store: RecordStore, members: Member[]): DayPlan[] {
  const member = members.find(({ userOpenid }) => userOpenid === studyingMember);
  if (!member) return [];
  const records = studyRecords({ store });
  const answers = records.answers.where({ userOpenid: studyingMember });
  const practices = records.practices.where({ userOpenid: studyingMember }).reverse();
  const days = sampleDays(now);
  const [weekAgo, yesterday] = [formatTime2(DateAddDay(now, -7)), formatTime2(DateAddDay(now, -1))];

  return days.map(({ date, hasStudied }, index) => {
    const day = formatTime2(date);
    const workIn = ({ name }: Bank) => {
      const latest = latestOf(answers.filter((answer) => answer.bank === name && answer.day < day));
      return {
        latest,
        uncorrected: [...latest.values()].filter(({ right }) => !right).map(({ queId }) => queId),
      };
    };
    const subjectDaos = coursesAfter(days.slice(0, index).filter((before) => before.hasStudied).length);
    const work = { workIn, hasSat: () => false, openLessons: () => [] };
    const memberThen = { ...member, subjectDaos };
    const composed = composePlan(memberThen, date, work);
    const tasks = withOneLesson(composed.tasks);
    const taskReview = remarkOn(memberThen, tasks, composed.stage);
    const plan = { ...composed, id: index + 1, tasks, taskReview };
    // She has not seen the summary of her first stage yet.
    if (day === yesterday) return { ...plan, finishedStage: 'A' };

    const isDone = ({ taskType, subject }: Task) =>
      taskType === 'weekly_review'
        ? subject !== '逻辑' || day < weekAgo
        : hasStudied && (taskType === 'live' || taskType === 'note');
    for (const task of plan.tasks.filter(isDone)) finishInTime(task, day, plan.id);
    const ofDay = practices.filter(({ createTime }) => createTime.startsWith(day));
    finishWithPractices(plan.tasks, ofDay, day);
    return plan;
  });
}
