// The supervisor's reports on a stage, a week and a month, as the app and the service share them. Rates are percentages.
// A rate is undefined as long as nothing has been answered.
import { finite, listOf, maybe, number, shape, text } from '@/api/read';

export const rateText = (rate: number | undefined): string => (rate === undefined ? '--' : `${rate}%`);

const readSubjectData = shape({
  abilityRate: finite,
  finishTaskCount: number,
  totalTaskCount: number,
  studyTimeMin: number,
  targetRate: number,
  avgCorrectRate: finite,
  practiceCount: number,
});
export type StageSubjectData = ReturnType<typeof readSubjectData>;

const readPointGoal = shape({
  examPointName: text,
  /** "achieved" means that the target is reached, and "no_record" that the point was never practised. */
  masteryStatus: text,
  actualRate: finite,
  targetRate: number,
  difficulty: text,
});
export type ExamPointGoal = ReturnType<typeof readPointGoal>;

const readLessonPoints = listOf(shape({ taskName: text, examPoints: listOf(readPointGoal) }));

export const readWeekPlan = shape({
  practiceCount: number,
  totalQueCount: number,
  finishTaskCount: number,
  totalTaskCount: number,
  avgCorrectRate: finite,
  mathWeekGoal: text,
  mathQueCount: number,
  mathCorrectRate: finite,
  mathFinishTaskCount: number,
  mathTotalTaskCount: number,
  mathFinishedLessonCount: number,
  mathPoints: readLessonPoints,
  logicWeekGoal: text,
  logicQueCount: number,
  logicCorrectRate: finite,
  logicFinishTaskCount: number,
  logicTotalTaskCount: number,
  logicFinishedLessonCount: number,
  logicPoints: readLessonPoints,
});
export type StageWeekPlan = ReturnType<typeof readWeekPlan>;

const readSummaryItem = shape({
  taskName: text,
  baseRate: finite,
  currentRate: finite,
  rateChange: finite,
  studyTimeMin: number,
});
export type WeekSummaryItem = ReturnType<typeof readSummaryItem>;

/** The summaries are sent only for a past stage. */
export const readStageWeek = shape({
  weekPlan: maybe(readWeekPlan),
  mathWeekSummary: listOf(readSummaryItem),
  logicWeekSummary: listOf(readSummaryItem),
});
export type StageWeek = ReturnType<typeof readStageWeek>;

export const readStageFigures = shape({
  stageProgress: number,
  aiSummary: text,
  mathData: maybe(readSubjectData),
  logicData: maybe(readSubjectData),
});
export type StageFigures = ReturnType<typeof readStageFigures>;

/** A stage's figures, together with the running week. */
export type StageReport = StageFigures & StageWeek;

export const readLessonNames = listOf(shape({ subject: text, taskName: text }));

/** The text of the week's pop-up, and the lessons that are this week's goals. */
export const readWeekReview = shape({ reviewContent: text, taskItems: readLessonNames });
export type WeekReview = ReturnType<typeof readWeekReview>;

export const readMonthCheckIn = shape({
  continueDays: number,
  taskNum: number,
  /** Dates such as "2026/03/09". */
  punchDates: listOf(text),
});
export type MonthCheckIn = ReturnType<typeof readMonthCheckIn>;
