// Scores the placement test, and builds the two requests to the supervisor's agent from it.
import type { LearningTestReport } from '@/features/supervisor/member';
import type { BankQuestion } from '@/questions/bank/question';
import { formatTime2 } from '@/utils/dateUtils';
import { addPrecision } from '@/utils/decimalUtils';

/**
 * `examPoints` can be shorter than `wrongQues`, because wrong questions without an exam point are
 * dropped from it. The two lists can't be paired by index.
 */
interface SubjectScore {
  total: number;
  /** The positions of the wrong answers, counted from 1. */
  wrongQues: number[];
  examPoints: string[];
  minutes: number;
}

export interface TestScore {
  math: SubjectScore;
  logic: SubjectScore;
}

export function scoreSubject(questions: BankQuestion[], minutes: number): SubjectScore {
  // A question that was left unanswered counts as wrong too, as soon as its `userAnswer` differs
  // from the right one.
  const wrong = questions.filter(({ userAnswer, rightAnswer }) => userAnswer !== rightAnswer);
  // `filter` keeps the same objects, so `indexOf` finds each one's place in the full list. If only
  // the third of six is wrong, `wrongQues` is [3].
  return {
    total: questions.length,
    wrongQues: wrong.map((question) => questions.indexOf(question) + 1),
    examPoints: wrong.map(({ examPoints }) => examPoints).filter(Boolean),
    minutes,
  };
}

export const assessmentTemplate = ({ math, logic }: TestScore) => ({
  type: 'proficiency_assessment',
  student_time_spent_minutes: math.minutes + logic.minutes,
  total_questions: math.total + logic.total,
  math_wrong_count: math.wrongQues.length,
  math_wrong_questions: math.wrongQues,
  math_examPointList: math.examPoints,
  logic_wrong_count: logic.wrongQues.length,
  logic_wrong_questions: logic.wrongQues,
  logic_examPointList: logic.examPoints,
});

const rightNum = ({ total, wrongQues }: SubjectScore) => total - wrongQues.length;
/**
 * Rounds to two decimals: 5 right out of 6 gives 83.33, then 83, then 0.83. A subject without
 * questions rates 0 instead of dividing by zero.
 */
const rateOf = (score: SubjectScore) =>
  score.total ? Math.round((100 * rightNum(score)) / score.total) / 100 : 0;

export const testReport = ({ math, logic }: TestScore, aiAnalysis: string): LearningTestReport => ({
  mathRate: rateOf(math),
  logicRate: rateOf(logic),
  mathRightNum: rightNum(math),
  logicRightNum: rightNum(logic),
  mathUseTime: math.minutes,
  logicUseTime: logic.minutes,
  mathWrongQues: math.wrongQues,
  logicWrongQues: logic.wrongQues,
  aiAnalysis,
});

/**
 * Both limits belong to the better side: 0.85 is already high and 0.6 is middle, while 0.59 is
 * low.
 */
function byLevel(rate: number, [high, middle, low]: [string, string, string]): string {
  if (rate >= 0.85) return high;
  return rate < 0.6 ? low : middle;
}

/** A subject's level as the report shows it. */
export const subjectLevel = (rate: number): string => byLevel(rate, ['优秀', '良好', '不达标']);

/** The overall level has other thresholds than the level of a subject. */
function overallLevel(meanRate: number): string {
  // Here both limits fall in the middle: a mean of exactly 0.75 or 0.5 gives '中等潜力型'.
  if (meanRate > 0.75) return '优秀冲刺型';
  return meanRate < 0.5 ? '基础薄弱型' : '中等潜力型';
}

export function annualPlanTemplate({
  mathRate,
  logicRate,
}: Pick<LearningTestReport, 'mathRate' | 'logicRate'>) {
  // Uses the thresholds of `subjectLevel` under the plan's own names, so 0.83 is '良好' in the
  // report and '中等潜力' in the plan.
  const level = (rate: number) => byLevel(rate, ['优秀冲刺', '中等潜力', '基础薄弱']);
  return {
    type: 'proficiency_assessment',
    test_date: formatTime2(new Date()),
    overall_level: overallLevel(addPrecision(mathRate, logicRate) / 2),
    math_subject_level: `数学${level(mathRate)}`,
    logic_subject_level: `逻辑${level(logicRate)}`,
  };
}
