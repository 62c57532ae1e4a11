// The supervisor's texts. No language model is connected, so they are templates that are filled with real figures.
import { listOf, number, shape, text } from '@/api/read';
import type { SubjectCourse } from '@/features/supervisor/member';
import { daysBetween } from '@/utils/dateUtils';
import { hoursAndMinutes } from '@/utils/durations';
import { annualPlan } from '../../catalogue/configurations';
import { nextExamination } from '../../time';
import { aiCourseById } from './aiCourses';

export const noCourseText = '你还没有绑定课程，请联系客服绑定。';

/** Joins the paragraphs, and ends the text with a mark that says how it was made. */
export const generatedText = (paragraphs: string[]): string =>
  `${paragraphs.filter(Boolean).join('\n')}（本地服务按规则生成）`;

/** Lists up to three names. */
export const listed = (names: string[]): string =>
  names
    .slice(0, 3)
    .map((name) => `「${name}」`)
    .join('') + (names.length > 3 ? '等' : '');

export const readAssessment = shape({
  student_time_spent_minutes: number,
  total_questions: number,
  math_wrong_count: number,
  math_examPointList: listOf(text),
  logic_wrong_count: number,
  logic_examPointList: listOf(text),
});

export const readLevels = shape({ overall_level: text, math_subject_level: text, logic_subject_level: text });

const subjectAnalysis = (subject: string, wrong: number, points: string[]) =>
  wrong === 0
    ? `${subject}全部答对，基础很扎实。`
    : `${subject}答错${wrong}题，需要巩固的考点：${[...new Set(points)].join('、') || '暂未标注'}。`;

export function analysisText(test: ReturnType<typeof readAssessment>): string {
  const wrong = test.math_wrong_count + test.logic_wrong_count;
  const right = test.total_questions - wrong;
  return generatedText([
    `本次测试共${test.total_questions}题，你答对${right}题，用时${hoursAndMinutes(test.student_time_spent_minutes)}。`,
    subjectAnalysis('数学', test.math_wrong_count, test.math_examPointList),
    subjectAnalysis('逻辑', test.logic_wrong_count, test.logic_examPointList),
    wrong > 0 ? '这些考点会优先出现在你的个性刷题里。' : '接下来按课程进度学习，保持每天练习。',
  ]);
}

export function annualPlanText(
  levels: ReturnType<typeof readLevels>,
  bound: SubjectCourse[],
  now: Date,
): string {
  // Only whole days count, as in the countdown of the stage report.
  const days = Math.floor(daysBetween(now, nextExamination(now)));
  const names = bound.flatMap(({ courseId }) => aiCourseById(courseId)?.name ?? []);
  const courses = names.map((name) => `《${name}》`).join('和');
  return generatedText([
    `你目前属于${levels.overall_level}：${levels.math_subject_level}，${levels.logic_subject_level}。`,
    `距离初试还有${days}天。`,
    courses ? `每天跟着${courses}学习，学完就做配套练习。` : noCourseText,
    ...annualPlan.goalList.map(
      ({ stage, timeRange, goal }) => `${stage}阶段（${timeRange}）：${goal.split('：')[0] ?? ''}。`,
    ),
  ]);
}
