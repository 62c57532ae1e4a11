// The stage report, and the texts of the daily plan's pop-ups about the last week and a finished stage.
import { stages } from '@/features/supervisor/member';
import type { StageFigures, StageSubjectData, WeekReview } from '@/features/supervisor/reports';
import { toTenths } from '@/questions/bank/figures';
import { DateAddDay, formatTime2 } from '@/utils/dateUtils';
import { hoursAndMinutes } from '@/utils/durations';
import { sum } from '@/utils/lists';
import { calls, refuse, type Call } from '../../call';
import { logicBank, mathBank, type Bank } from '../../exam/banks/banks';
import { answerCounts } from '../../exam/study/answerCounts';
import { dayIn } from '../../sentDates';
import { aiCourseById, liveLessonFor, recordingsFor, supervisedBanks, type AiLesson } from './aiCourses';
import { activeMember, type Binding } from './members';
import { lessonsIn, ofSubject, openLessonsOf, tasksIn, weekOf, type Period } from './periods';
import { dayPlans, figuresOf, type Task } from './plans';
import { percentRight } from './progress';
import { addDays, daysApart, daysOfStage, stageOn } from './stages';
import { generatedText, listed } from './texts';
import { answersUpTo, targetRateOf, weekPlanOf, weekWithSummary } from './weekReports';

const goalsOfSubject = 3;

const currentStage = (call: Call) => stageOn(activeMember(call).firstMonday, formatTime2(call.now));

/** The period of the running stage ends today. A stage that has not begun is refused. */
function periodOf(call: Call, stage: string): Period {
  // An unknown text gets place -1 and is refused together with the stages that lie ahead.
  const [place, current] = [stages.indexOf(stage), stages.indexOf(currentStage(call))];
  if (place < 0 || place > current) refuse('该阶段尚未开始学习', 404);
  // With a first Monday of 2026-03-09, the second stage begins 28 days later, on 2026-04-06. A
  // member without plans is in the first stage, and her period is today alone.
  const from = addDays(activeMember(call).firstMonday ?? formatTime2(call.now), place * daysOfStage);
  // Both ends belong to the period, hence the -1: the first stage of that member ends on
  // 2026-04-05. The last stage runs on while it is current, so its period can grow longer than 28
  // days.
  return { from, to: place === current ? formatTime2(call.now) : addDays(from, daysOfStage - 1) };
}

function subjectData(call: Call, bank: Bank, period: Period, all: Task[]): StageSubjectData | undefined {
  // A subject that the member has no course in gives undefined instead of zeros, and `abilityText`
  // then leaves its sentence out.
  if (!activeMember(call).subjectDaos.some(({ subject }) => subject === bank.name)) return undefined;
  const tasks = ofSubject(all, bank.name);
  const { completedTaskCount, taskCount, actualDurationMin, correctRate, practiceCount } = figuresOf(tasks);
  // The ability is taken from the answers up to the last day of the period, including those from
  // before it began. So a past stage keeps the figure with which it ended, while the other counts
  // come from the tasks of the period.
  return {
    abilityRate: percentRight(bank.questions, answersUpTo(call, bank, period.to)),
    finishTaskCount: completedTaskCount,
    totalTaskCount: taskCount,
    studyTimeMin: actualDurationMin,
    targetRate: targetRateOf(bank),
    avgCorrectRate: correctRate,
    practiceCount,
  };
}

/** The counts of the answers in both subjects, whether the plan asked for them or not. All of them were judged. */
const answersIn = (call: Call, { from, to }: Period) =>
  call
    .records(answerCounts)
    .where({ userOpenid: call.owner() })
    .filter(({ day, bank }) => from <= day && day <= to && supervisedBanks.some(({ name }) => name === bank));

/** Returns an empty text for a period without any work. */
function workIn(call: Call, period: Period): string {
  const tasks = tasksIn(call, period);
  const { completedTaskCount, taskCount, actualDurationMin, practiceCount, correctRate } = figuresOf(tasks);
  const done = [];
  if (taskCount > 0)
    done.push(
      `安排了${taskCount}项任务，你完成了${completedTaskCount}项，学习${hoursAndMinutes(actualDurationMin)}`,
    );
  // Practice within the planned tasks takes precedence. What she practised by herself is told only
  // when the tasks hold none, so the same questions are not told twice.
  if (practiceCount > 0) done.push(`刷题${practiceCount}道，正确率${correctRate}%`);
  else {
    const counts = answersIn(call, period);
    const queNum = sum(counts.map((one) => one.queNum));
    // The 1 stands in for an empty count, which would otherwise give 0 / 0. With 2 right of 3 the
    // rate is 66.7.
    const rate = toTenths((100 * sum(counts.map(({ right }) => right))) / (queNum || 1));
    if (queNum > 0) done.push(`你自己练习了${queNum}道题，正确率${rate}%`);
  }
  return done.join('，');
}

const workText = (name: string, work: string) => `${name}${work || '还没有学习记录'}。`;

function abilityText(subject: string, data: StageSubjectData | undefined): string {
  if (!data) return '';
  const { abilityRate, targetRate } = data;
  // Tested against undefined because 0 is a real ability: a member who got everything wrong is
  // told 0% and the target, not that there is no data.
  if (abilityRate === undefined) return `${subject}学科能力还没有数据，先做一组练习吧。`;
  const verdict = abilityRate >= targetRate ? `已达到${targetRate}%的目标` : `目标是${targetRate}%，还要多练`;
  return `${subject}学科能力${abilityRate}%，${verdict}。`;
}

/** The lessons that are still open come first in the text about a stage that has ended. */
function outcomeText(call: Call, stage: string): string {
  // Lessons of the running stage are not held against her, since there is still time for them.
  const open = stage === currentStage(call) ? [] : openLessonsOf(call, (planned) => planned === stage);
  return open.length > 0
    ? `${stage}阶段未完成，还有${open.length}节课要补上：${listed(open.map(({ name }) => name))}。`
    : '';
}

function stageFigures(call: Call, stage: string): StageFigures {
  const period = periodOf(call, stage);
  const tasks = tasksIn(call, period);
  const mathData = subjectData(call, mathBank, period, tasks);
  const logicData = subjectData(call, logicBank, period, tasks);
  // Counted to today and not to the end of the period. In a stage that began on 2026-04-06,
  // 2026-04-13 gives 7 of 28 days, so 25. For the stage before it 35 days have passed, which makes
  // 125 and is cut to 100.
  const passed = daysApart(period.from, formatTime2(call.now));
  return {
    stageProgress: Math.min(100, Math.round((100 * passed) / daysOfStage)),
    aiSummary: generatedText([
      outcomeText(call, stage),
      workText(`${stage}阶段`, workIn(call, period)),
      abilityText(mathBank.name, mathData),
      abilityText(logicBank.name, logicData),
    ]),
    mathData,
    logicData,
  };
}

/** Once the summary has been fetched, the plans no longer announce the change of stage. */
function stageSummary(call: Call): string {
  const stage = call.text('lastStage');
  // This comes before the change below, so a stage that is refused leaves the announcement in
  // place.
  const { aiSummary } = stageFigures(call, stage);
  const newest = call.records(dayPlans).find({ userOpenid: call.owner() });
  // A request for the summary of some other stage must not silence the announcement of this one.
  if (newest?.finishedStage === stage) call.records(dayPlans).change(newest.id, { finishedStage: undefined });
  return aiSummary;
}

/** The lessons of today's plan, and those that the next plans will have. */
function lessonsAhead(call: Call, bound: Binding): AiLesson[] {
  const course = aiCourseById(bound.courseId);
  if (!course) return [];
  const today = formatTime2(call.now);
  const planned = lessonsIn(ofSubject(tasksIn(call, { from: today, to: today }), course.subject));
  // Today is covered by the plan, so these six days complete a span of seven. Days without a live
  // lesson add nothing.
  const live = [1, 2, 3, 4, 5, 6].flatMap(
    (days) => liveLessonFor(course, bound, DateAddDay(call.now, days)) ?? [],
  );
  const { lessons } = recordingsFor(course, bound, call.now, openLessonsOf(call));
  // A lesson can be in today's plan and among the open ones too, and the set keeps its first
  // place. The order matters, as `weekReview` shows only the first three per subject: today's
  // lessons, then the live ones, then the recordings.
  return [...new Set([...planned, ...live, ...lessons])];
}

function weekReview(call: Call): WeekReview {
  const { createTime, subjectDaos } = activeMember(call);
  const taskItems = subjectDaos.flatMap((bound) =>
    lessonsAhead(call, bound)
      .slice(0, goalsOfSubject)
      .map(({ name }) => ({ subject: bound.subject, taskName: name })),
  );
  const work = workIn(call, weekOf(DateAddDay(call.now, -7)));
  // A new member has missed nothing in the week before she joined.
  const isNew = createTime >= weekOf(call.now).from;
  // Someone who joined this week but practised in the week before still reads about it; only the
  // sentence that nothing was done is kept from her.
  const lastWeek = isNew && !work ? '' : workText('上周', work);
  const start =
    taskItems.length > 0 ? '新的一周，从下面这些课开始吧。' : '新的一周，按每天的计划继续学习吧。';
  return { reviewContent: generatedText([lastWeek, start]), taskItems };
}

const askedWeek = (call: Call) => weekOf(dayIn(call, 'weekStart'));

/**
 * The figures for the current and for a past stage come with the week of today. The last two paths
 * take the week from `weekStart` instead.
 */
export default calls({
  'GET /api/aiSupervisor/dayTask/review/weekly': weekReview,
  'GET /api/aiSupervisor/dayTask/review/stage': stageSummary,

  'GET /api/aiSupervisor/dayTask/stage/getUserCurrentStageData': (call) => ({
    ...stageFigures(call, currentStage(call)),
    weekPlan: weekPlanOf(call, weekOf(call.now)),
  }),

  // The page labels a report's week as the running week, also in a past stage.
  'GET /api/aiSupervisor/dayTask/stage/getUserHistoryStageData': (call) => ({
    ...stageFigures(call, call.text('stage')),
    ...weekWithSummary(call, weekOf(call.now)),
  }),

  'GET /api/aiSupervisor/dayTask/stage/getUserWeekPlan': (call) => weekPlanOf(call, askedWeek(call)),
  'GET /api/aiSupervisor/dayTask/stage/getUserWeekPlanAndSummary': (call) =>
    weekWithSummary(call, askedWeek(call)),
});
