// One week of the stage report: its figures, the goals of its lessons, and how the rates changed during it.
import type { ExamPointGoal, StageWeek, StageWeekPlan, WeekSummaryItem } from '@/features/supervisor/reports';
import { toTenths } from '@/questions/bank/figures';
import { sum } from '@/utils/lists';
import type { Call } from '../../call';
import { logicBank, mathBank, type Bank, type Question } from '../../exam/banks/banks';
import { withStatistics } from '../../exam/banks/questionStatistics';
import { latestAnswersTo, type LatestAnswers } from '../../exam/study/studyData';
import { masteryRateOf } from '../../exam/study/studyOverview';
import { lessonOf } from './aiCourses';
import { finishedLessonsIn, lessonsIn, ofSubject, tasksIn, type Period } from './periods';
import { figuresOf, type Task } from './plans';
import { percentRight, questionsOn } from './progress';
import { addDays } from './stages';

/**
 * One target holds for the whole bank, so the exam points of a subject are all measured against
 * the same number. It is a percentage, like the rates it is compared with, and the goal sentence
 * prints it with a percent sign.
 */
export const targetRateOf = (bank: Bank): number => masteryRateOf(bank.name);

/** The caller's latest answer to each question, as it stood at the end of that day. */
export const answersUpTo = (call: Call, bank: Bank, lastDay: string): LatestAnswers =>
  latestAnswersTo(call, call.owner(), bank.all, { lastDay });

/** The difficulty follows from the share of all students who answer these questions right. */
function difficultyOf(call: Call, questions: Question[]): string {
  // This is a plain mean in which each question weighs the same, however often it was answered:
  // accuracies of 0.8 and 0.5 give 0.65, which is 中等.
  const accuracy = sum(withStatistics(call, questions).map((one) => one.accuracy)) / questions.length;
  // Both bounds belong to the easier level, so exactly 0.7 is 简单 and exactly 0.5 is 中等.
  return accuracy >= 0.7 ? '简单' : accuracy >= 0.5 ? '中等' : '较难';
}

function goalOf(call: Call, bank: Bank, latest: LatestAnswers, examPointName: string): ExamPointGoal {
  const questions = questionsOn(bank, [examPointName]);
  // The actual rate may be undefined, and that case is tested first below: it becomes no_record,
  // while a rate of 0 is a real result and is compared with the target.
  const [actualRate, targetRate] = [percentRight(questions, latest), targetRateOf(bank)];
  const masteryStatus =
    actualRate === undefined ? 'no_record' : actualRate >= targetRate ? 'achieved' : 'not_achieved';
  return { examPointName, masteryStatus, actualRate, targetRate, difficulty: difficultyOf(call, questions) };
}

/**
 * Takes the week's tasks of both subjects, already loaded, and narrows them to one bank. The
 * spread figures keep their general names here; weekPlanOf puts them under the math and logic
 * names.
 */
function subjectWeek(call: Call, bank: Bank, week: Period, allTasks: Task[]) {
  const tasks = ofSubject(allTasks, bank.name);
  const lessons = lessonsIn(tasks);
  // Answers after the week's last day are left out, so the report of a past week does not move
  // when she practises later.
  const latest = answersUpTo(call, bank, week.to);
  // Without lessons this is an empty string, and the goal below is then empty too instead of a
  // sentence that names nothing.
  const names = lessons.map(({ name }) => `「${name}」`).join('');
  return {
    ...figuresOf(tasks),
    finishedLessonCount: finishedLessonsIn(tasks).length,
    goal: names && `学完${names}，练习正确率达到${targetRateOf(bank)}%。`,
    points: lessons.map(({ name, examPoints }) => ({
      taskName: name,
      examPoints: examPoints.map((point) => goalOf(call, bank, latest, point)),
    })),
  };
}

/** Returns undefined for a week without plans. */
export function weekPlanOf(call: Call, week: Period): StageWeekPlan | undefined {
  const tasks = tasksIn(call, week);
  if (tasks.length === 0) return undefined;
  // The totals are taken from the whole list and not added up from the two subjects, whose rates
  // could not simply be added.
  const all = figuresOf(tasks);
  const math = subjectWeek(call, mathBank, week, tasks);
  const logic = subjectWeek(call, logicBank, week, tasks);
  // In totalQueCount a task with a result counts the questions of that result, and one without
  // counts those planned for it: a result of 10 and a plan of 15 make 25.
  return {
    practiceCount: all.practiceCount,
    totalQueCount: sum(tasks.map(({ result, queIds }) => result?.queNum ?? queIds.length)),
    finishTaskCount: all.completedTaskCount,
    totalTaskCount: all.taskCount,
    avgCorrectRate: all.correctRate,
    mathWeekGoal: math.goal,
    mathQueCount: math.practiceCount,
    mathCorrectRate: math.correctRate,
    mathFinishTaskCount: math.completedTaskCount,
    mathTotalTaskCount: math.taskCount,
    mathFinishedLessonCount: math.finishedLessonCount,
    mathPoints: math.points,
    logicWeekGoal: logic.goal,
    logicQueCount: logic.practiceCount,
    logicCorrectRate: logic.correctRate,
    logicFinishTaskCount: logic.completedTaskCount,
    logicTotalTaskCount: logic.taskCount,
    logicFinishedLessonCount: logic.finishedLessonCount,
    logicPoints: logic.points,
  };
}

/** Compares the rate on each lesson's exam points before and after the week. */
function summaryOf(call: Call, bank: Bank, week: Period): WeekSummaryItem[] {
  const tasks = ofSubject(tasksIn(call, week), bank.name);
  // The base is the end of the day before the week, so answers given on its first day already
  // count as change.
  const before = answersUpTo(call, bank, addDays(week.from, -1));
  const after = answersUpTo(call, bank, week.to);
  return lessonsIn(tasks).map((lesson) => {
    // Both rates use the same questions, so a difference can come only from her answers.
    const questions = questionsOn(bank, lesson.examPoints);
    const baseRate = percentRight(questions, before);
    const currentRate = percentRight(questions, after);
    // A lesson whose questions she first answered during the week has a current rate but no base,
    // and therefore shows no change rather than a rise from 0.
    const areKnown = baseRate !== undefined && currentRate !== undefined;
    // Study time adds up the tasks that belong to this lesson. They are matched by object
    // identity, so lessonOf and lessonsIn must hand out the same lesson objects, not copies.
    return {
      taskName: lesson.name,
      baseRate,
      currentRate,
      rateChange: areKnown ? toTenths(currentRate - baseRate) : undefined,
      studyTimeMin: figuresOf(tasks.filter((task) => lessonOf(task) === lesson)).actualDurationMin,
    };
  });
}

export const weekWithSummary = (call: Call, week: Period): StageWeek => ({
  weekPlan: weekPlanOf(call, week),
  mathWeekSummary: summaryOf(call, mathBank, week),
  logicWeekSummary: summaryOf(call, logicBank, week),
});
