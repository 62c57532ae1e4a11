// The requests of the daily plan. A plan is made once, on its own day, and is stored with its questions.
import type { DayPlanReply, DayTaskItem } from '@/features/supervisor/dayTask';
import { toTenths } from '@/questions/bank/figures';
import { FirstDayInThisWeek, formatTime2 } from '@/utils/dateUtils';
import { calls, refuse, type Call } from '../../call';
import type { Bank } from '../../exam/banks/banks';
import { errorEntries } from '../../exam/books/errorBook';
import { lessonsOf, type Lesson } from '../../catalogue/courses/catalogues';
import { courseById, type Course } from '../../catalogue/courses/courses';
import { paperRecords } from '../../exam/papers/paperRecords';
import { studyRecords } from '../../exam/study/studyData';
import { studyOn } from '../../exam/study/studyRecord';
import { dayIn } from '../../sentDates';
import { mustStudy } from '../enrolment';
import { composePlan, remarkOn } from './composePlan';
import type { SubjectWork } from './courseTasks';
import { openLessonsFinder, openLessonsOf } from './periods';
import { activeMember, members, type Member } from './members';
import { dayPlans, markOpened, readTaskTag, taskOf, taskTagOf, type DayPlan, type Task } from './plans';
import { latestAnswers } from './progress';
import { renewTasks } from './renewTasks';
import { addDays } from './stages';

/**
 * Returns a function, so that the planning rules can ask for the work in a course's bank without
 * access to the records. The answers and the error book are read only for the subjects that are
 * asked for.
 */
const workOf =
  (call: Call, member: Member) =>
  (bank: Bank): SubjectWork => ({
    latest: latestAnswers(call, member, bank),
    uncorrected: call
      .records(errorEntries)
      .where({ userOpenid: member.userOpenid, bank: bank.name, isCorrect: 0 })
      .map(({ queId }) => queId),
  });

/**
 * Adds a plan without looking for one of the same day, so it may be called only when today has
 * none. `planOfDate` checks that first.
 */
function makeTodaysPlan(call: Call, member: Member): DayPlan {
  // The member's first plan fixes `firstMonday`, and later plans reuse the stored day. The stages
  // and the rotation of the practices are counted from it, so it must not move.
  const { id, userOpenid, firstMonday = formatTime2(FirstDayInThisWeek(call.now)) } = member;
  call.records(members).change(id, { firstMonday });
  // Must be read before the new plan is added, since the new plan belongs to the same member and
  // could be found instead.
  const lastPlan = call.records(dayPlans).find({ userOpenid });
  const plan = composePlan({ ...member, firstMonday }, call.now, {
    workIn: workOf(call, member),
    hasSat: (paperId) => call.records(paperRecords).find({ userOpenid, paperId }) !== undefined,
    openLessons: openLessonsFinder(call),
  });
  // While the stage stays the same, the finished stage is carried on from plan to plan. When it
  // changes, the last plan's stage becomes the finished one. A member's first plan has none.
  const finishedStage = lastPlan?.stage === plan.stage ? lastPlan.finishedStage : lastPlan?.stage;
  return call.records(dayPlans).add({ ...plan, finishedStage });
}

/** Only the plans of today and yesterday are renewed, because the older ones have become a record of what was planned. */
function renewPlan(call: Call, member: Member, plan: DayPlan): DayPlan {
  const { id, userOpenid, day, stage } = plan;
  const today = formatTime2(call.now);
  // Days are compared as texts, which works because the year comes first. On 2026-03-09 the plan
  // of 03-08 is still renewed, and that of 03-07 is returned as stored.
  if (day < addDays(today, -1)) return plan;
  // Yesterday's plan takes account of the answers of both days. For today's plan the two days are
  // equal, and the set keeps them from being read twice.
  const given = [...new Set([day, today])].flatMap((day) =>
    studyRecords(call).answers.pick({ userOpenid, day }, ['queId']),
  );
  const tasks = renewTasks(member, plan.tasks, call.now, {
    answered: new Set(given.map(({ queId }) => queId)),
    workIn: workOf(call, member),
    missed: openLessonsOf(call),
  });
  // Compared by identity: only the very same array counts as unchanged and saves the write.
  // `renewTasks` must therefore not return a mere copy.
  if (tasks === plan.tasks) return plan;
  // The remark quotes the names, number and minutes of the tasks, so it is rewritten together with
  // them. The stage stays that of the plan's own day.
  return call.records(dayPlans).change(id, { tasks, taskReview: remarkOn(member, tasks, stage) }) ?? plan;
}

/**
 * Task 3 of plan 12 gets the id 1203, which is unique as long as a plan has fewer than 100 tasks.
 * A finished task reports the question count of its result, an open one the number of its planned
 * questions.
 */
const sentTask = (planId: number, { queIds, result, ...task }: Task): DayTaskItem => ({
  id: planId * 100 + task.sort,
  sort: task.sort,
  taskType: task.taskType,
  subject: task.subject,
  taskName: task.taskName,
  status: result ? 1 : 0,
  durationMin: task.durationMin,
  questionCount: result?.queNum ?? queIds.length,
  courseId: task.courseId ?? 0,
  taskTag: taskTagOf(planId, task.sort),
  examPointIds: undefined,
  matchingQueIds: task.taskType === 'practice_match' ? queIds.map((queId) => ({ queId })) : undefined,
  paperId: task.paperId ?? 0,
  taskFinishData: result && { useTime: result.useTime },
});

function sentPlan(call: Call, plan: DayPlan): DayPlanReply {
  const { id, userOpenid, day, tasks, taskReview, stage, finishedStage = '' } = plan;
  const dayBefore = addDays(day, -1);
  // Only the day directly before counts for the backlog. Without a plan on that day the list is
  // empty, and nothing is reported.
  const tasksBefore = call.records(dayPlans).find({ userOpenid, day: dayBefore })?.tasks ?? [];
  const taskList = tasks.map((task) => sentTask(id, task));
  const { learnTime, queNum, queRate = 0 } = studyOn(call, userOpenid, day);
  // The finished stage is carried on in later plans, so this holds throughout the new stage and
  // not just on its first day. Plans of other days never report a change.
  const stageChanged = finishedStage !== '' && day === formatTime2(call.now);
  return {
    dayTask: {
      id,
      taskReview,
      taskList,
      learningData: {
        actualDurationMin: learnTime,
        correctRate: toTenths(100 * queRate),
        practiceCount: queNum,
        completedTaskCount: taskList.filter(({ status }) => status === 1).length,
      },
    },
    hasBacklog: tasksBefore.some(({ result }) => !result),
    stageChanged,
    isOldStageOpen: stageChanged && openLessonsOf(call, (planned) => planned === finishedStage).length > 0,
    oldStage: finishedStage,
    newStage: stage,
  };
}

/**
 * A stored plan is returned whether or not `generates` is set. Without one, a plan is made only
 * for today, and a request for another day gets undefined.
 */
function planOfDate(call: Call, { generates }: { generates: boolean }): DayPlanReply | undefined {
  const member = activeMember(call);
  const day = dayIn(call, 'planDate');
  const stored = call.records(dayPlans).find({ userOpenid: member.userOpenid, day });
  if (stored) return sentPlan(call, renewPlan(call, member, stored));
  return generates && day === formatTime2(call.now)
    ? sentPlan(call, makeTodaysPlan(call, member))
    : undefined;
}

/** A live class is held in the course's room until the end of its plan's day. Afterwards it is a recording. */
function liveClassOf(call: Call, course: Course, planId: number): Lesson | undefined {
  mustStudy(call, course.id);
  // An unknown plan leaves an empty day, which never equals today, so the search below then goes
  // for a recording.
  const day = call.records(dayPlans).get(planId)?.day ?? '';
  const isToday = day === formatTime2(call.now);
  // Takes the last catalogue entry with a room code on the plan's own day, and the last one with a
  // session id afterwards.
  const found = lessonsOf(course, call.now).findLast(({ lesson }) =>
    isToday ? lesson.stuCode : lesson.sessionId,
  );
  return found && { ...found.lesson, endTime: `${day} 23:59:59` };
}

function lessonOfTask(call: Call) {
  const [planId, sort] = readTaskTag(call.text('taskTag'));
  const { courseId = 0, lesson = 0, followsLive } = taskOf(call, planId, sort, ['live']);
  const course = courseById(courseId) ?? refuse('课程不存在', 404);
  markOpened(call, planId, sort, { openedAt: call.now.getTime() });
  // Lessons are counted from 1, hence the index `lesson - 1`. A task without a lesson number gives
  // the index -1, finds nothing and is refused below.
  const videoInfo = followsLive
    ? liveClassOf(call, course, planId)
    : lessonsOf(course, call.now)[lesson - 1]?.lesson;
  return videoInfo ? { videoInfo, endTime: videoInfo.endTime } : refuse('课程不存在', 404);
}

export default calls({
  'GET /api/aiSupervisor/dayTask/generateDayTask': (call) => planOfDate(call, { generates: true }),
  'GET /api/aiSupervisor/dayTask/getUserDayTask': (call) => planOfDate(call, { generates: false }),
  'GET /api/aiSupervisor/dayTask/getVideoInfoById': lessonOfTask,
});
