// The tasks that a bound course gives to a day plan: lessons, and practices on questions that the member has not had
// lately.
import type { QuestionType } from '@/features/supervisor/dayTask';
import type { Question } from '../../exam/banks/banks';
import type { LatestAnswers } from '../../exam/study/studyData';
import { supervisedBank, type AiCourse, type AiLesson } from './aiCourses';
import type { Member } from './members';
import type { Task } from './plans';
import {
  fewestQuestions,
  freshQuestions,
  pointsIn,
  questionSet,
  questionsOn,
  weakestFirst,
  type PointProgress,
} from './progress';

export type Planned = Omit<Task, 'sort'>;

/** What the member has done in a subject so far. */
export interface SubjectWork {
  latest: LatestAnswers;
  /** The ids of the questions in the error book that have not been corrected. */
  uncorrected: number[];
}

/** One of the member's courses, on the day for which tasks are planned. */
export interface CourseDay extends SubjectWork {
  member: Member;
  course: AiCourse;
  /** A text such as "2026-03-09". */
  today: string;
}

const pointsOfPractice = 2;

const ofCourse = ({ id, subject }: AiCourse, { number }: AiLesson) => ({
  subject,
  courseId: id,
  lesson: number,
});

export const lessonTask = (course: AiCourse, lesson: AiLesson, followsLive = false): Planned => ({
  taskType: 'live',
  taskName: lesson.name,
  ...ofCourse(course, lesson),
  durationMin: 60,
  queIds: [],
  followsLive,
  isOverdue: false,
});

/**
 * For each kind of practice, its names with the questions from which it can be picked. The first name with enough
 * questions is taken.
 */
function choices(
  { course, today, latest, uncorrected }: CourseDay,
  points: PointProgress[],
  lesson: AiLesson,
  planned: Planned[],
): Record<QuestionType, [name: string, pool: Question[]][]> {
  const bank = supervisedBank(course.subject);
  // The member chooses the questions of a special practice later.
  const asked = new Set(
    planned.flatMap(({ taskType, queIds }) => (taskType === 'practice_special' ? [] : queIds)),
  );
  const unasked = bank.questions.filter(({ id }) => !asked.has(id));
  const questions = freshQuestions(unasked, latest, today);
  const fresh = { ...bank, questions };
  const firstOf = (points: { name: string }[]) =>
    points
      .map(({ name }) => name)
      .filter((name) => questionsOn(fresh, [name]).length >= fewestQuestions)
      .slice(0, pointsOfPractice);

  const weakest = firstOf(weakestFirst(points));
  const practised = points.flatMap(({ name, lastDay }) => (lastDay ? { name, lastDay } : []));
  const oldest = firstOf(practised.sort((one, other) => one.lastDay.localeCompare(other.lastDay)));
  const ofChapter = questionsOn(
    fresh,
    course.lessons
      .filter(({ chapter }) => chapter === lesson.chapter)
      .flatMap(({ examPoints }) => examPoints),
  );
  const afterLesson = `${lesson.name}课后巩固`;
  return {
    practice_match: [
      [afterLesson, questionsOn(fresh, lesson.examPoints)],
      [`${lesson.chapter}巩固`, ofChapter],
      [`${course.subject}综合巩固`, questions],
      [afterLesson, questionsOn({ ...bank, questions: unasked }, lesson.examPoints)],
    ],
    practice_personal: [[weakest.join('、'), questionsOn(fresh, weakest)]],
    practice_chapter: [[`${lesson.chapter}综合练习`, ofChapter]],
    // Until the member picks the point, the set of the weakest point gives the task its size.
    practice_special: [['选一个薄弱考点强化', questionsOn(fresh, weakest.slice(0, 1))]],
    practice_wrong: [['重做还没订正的错题', questions.filter(({ id }) => uncorrected.includes(id))]],
    review_point: [[oldest.join('、'), questionsOn(fresh, oldest)]],
  };
}

/** Returns undefined when there is nothing to ask that the member has not had lately, or in the day's `planned` tasks. */
export function practiceTask(
  day: CourseDay,
  taskType: QuestionType,
  lesson: AiLesson,
  planned: Planned[],
): Planned | undefined {
  const points = pointsIn(day.member, supervisedBank(day.course.subject), day.latest);
  const found = choices(day, points, lesson, planned)[taskType].find(
    ([, pool]) => pool.length >= fewestQuestions,
  );
  if (!found) return undefined;
  const [taskName, pool] = found;
  const queIds = questionSet(pool, points, day.latest, day.today).map(({ id }) => id);
  return { taskType, taskName, ...ofCourse(day.course, lesson), durationMin: 30, queIds };
}
