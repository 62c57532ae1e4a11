// The rules by which a member's day is planned. They read and write no records.
import { taskTypeMap, type QuestionType, type TaskType } from '@/features/supervisor/dayTask';
import { formatTime2, inChina } from '@/utils/dateUtils';
import { sum } from '@/utils/lists';
import type { Bank, Question } from '../../exam/banks/banks';
import { papersAround } from '../../samples/exams/papers';
import { aiCourseById, dueLesson, supervisedBank, type AiCourse, type AiLesson } from './aiCourses';
import type { Member } from './members';
import type { DayPlan, Task } from './plans';
import { pointsIn, questionSet, questionsOn, weakestFirst, type LatestAnswers } from './progress';
import { daysApart, stageOn } from './stages';
import { generatedText } from './texts';

/** What the member has done in a subject so far. */
interface SubjectWork {
  latest: LatestAnswers;
  /** The ids of the questions in the error book that have not been corrected. */
  uncorrected: number[];
}

type Planned = Omit<Task, 'sort'>;

const [wednesday, saturday, sunday] = [3, 6, 0];
const plannedMinutes = { lesson: 60, note: 25, other: 30 };
/** The subject of the tasks that belong to no single course. */
const general = '综合';

const extras: QuestionType[] = [
  'practice_personal',
  'practice_chapter',
  'practice_special',
  'practice_wrong',
  'review_point',
];

/** The intensities 1, 2 and 3 add one, three and five tasks. Each day continues where the day before stopped. */
function extrasOn({ studyIntensity, firstMonday }: Member, day: string): QuestionType[] {
  const count = 2 * studyIntensity - 1;
  const first = (count * daysApart(firstMonday ?? day, day)) % extras.length;
  return [...extras, ...extras].slice(first, first + count);
}

const namesOf = (points: { name: string }[], count: number) => points.slice(0, count).map(({ name }) => name);

/** For each kind of practice, the task's name and the questions from which its set is picked. */
function pools(member: Member, bank: Bank, course: AiCourse, lesson: AiLesson, work: SubjectWork) {
  const points = pointsIn(member, bank, work.latest);
  const weakest = namesOf(weakestFirst(points), 2);
  const practised = points.flatMap(({ name, lastDay }) => (lastDay ? { name, lastDay } : []));
  const oldest = namesOf(
    practised.sort((one, other) => one.lastDay.localeCompare(other.lastDay)),
    2,
  );
  const chapterPoints = course.lessons
    .filter(({ chapter }) => chapter === lesson.chapter)
    .flatMap(({ examPoints }) => examPoints);
  return {
    practice_match: [`${lesson.name}课后巩固`, questionsOn(bank, lesson.examPoints)],
    practice_personal: [weakest.join('、'), questionsOn(bank, weakest)],
    practice_chapter: [`${lesson.chapter}综合练习`, questionsOn(bank, chapterPoints)],
    // The member picks the point later. Until then, the set of the weakest point gives the task its size.
    practice_special: ['选一个薄弱考点强化', questionsOn(bank, weakest.slice(0, 1))],
    practice_wrong: ['重做还没订正的错题', bank.questions.filter(({ id }) => work.uncorrected.includes(id))],
    review_point: [oldest.join('、'), questionsOn(bank, oldest)],
  } satisfies Record<QuestionType, [string, Question[]]>;
}

function courseTasks(
  member: Member,
  course: AiCourse,
  lesson: AiLesson,
  date: Date,
  work: SubjectWork,
): Planned[] {
  const task = (taskType: TaskType, taskName: string, queIds: number[] = []): Planned => ({
    taskType,
    taskName,
    subject: course.subject,
    courseId: course.id,
    lesson: lesson.number,
    durationMin: taskType === 'live' ? plannedMinutes.lesson : plannedMinutes.other,
    queIds,
  });
  const poolOf = pools(member, supervisedBank(course.subject), course, lesson, work);
  const practiceTypes: QuestionType[] = ['practice_match', ...extrasOn(member, formatTime2(date))];
  const practices = practiceTypes.flatMap((taskType) => {
    const [name, pool] = poolOf[taskType];
    const queIds = questionSet(pool, work.latest).map(({ id }) => id);
    return queIds.length > 0 ? task(taskType, name, queIds) : [];
  });
  const reviews =
    inChina(date).weekday === sunday ? [task('weekly_review', `本周${course.subject}复盘`)] : [];
  const followsLive = member.subjectDaos.some(({ courseId, mode }) => courseId === course.id && mode === 1);
  return [{ ...task('live', lesson.name), followsLive }, ...practices, ...reviews];
}

function generalTasks(date: Date): Planned[] {
  const task = (taskType: TaskType, taskName: string, durationMin: number): Planned => ({
    taskType,
    taskName,
    durationMin,
    subject: general,
    queIds: [],
  });
  const note = task('note', '整理今天的学习笔记', plannedMinutes.note);
  if (inChina(date).weekday !== saturday) return [note];
  const paper = papersAround(date, 0).find(
    ({ starts }) => starts <= date && inChina(starts).weekday === wednesday,
  );
  return paper ? [note, { ...task('mock_exam', paper.name, paper.totalTime), paperId: paper.id }] : [note];
}

function remarkOn(tasks: Planned[], stage: string): string {
  const ofType = (type: TaskType) => tasks.filter(({ taskType }) => taskType === type);
  const lessons = ofType('live').map(({ subject, taskName }) => `${subject}「${taskName}」`);
  const weakPoints = ofType('practice_personal').map(({ taskName }) => taskName);
  const minutes = sum(tasks.map(({ durationMin }) => durationMin));
  return generatedText([
    `今天是${stage}阶段的学习，共${tasks.length}项任务，预计${minutes}分钟。`,
    lessons.length > 0 ? `先听${lessons.join('和')}，再做配套练习。` : '你还没有绑定课程，请联系老师绑定。',
    weakPoints.length > 0 ? `重点巩固：${weakPoints.join('、')}。` : '',
    ...ofType('mock_exam').map(
      ({ taskName }) => `记得留出整段时间完成${taskTypeMap.mock_exam}「${taskName}」。`,
    ),
  ]);
}

export function composePlan(
  member: Member,
  date: Date,
  workIn: (bank: Bank) => SubjectWork,
): Omit<DayPlan, 'id'> {
  const ofCourses = member.subjectDaos.flatMap((bound) => {
    const course = aiCourseById(bound.courseId);
    const lesson = course && dueLesson(course, bound, date);
    return lesson ? courseTasks(member, course, lesson, date, workIn(supervisedBank(course.subject))) : [];
  });
  const tasks = [...ofCourses, ...generalTasks(date)].map((task, index) => ({ ...task, sort: index + 1 }));
  const day = formatTime2(date);
  const stage = stageOn(member.firstMonday, day);
  return { userOpenid: member.userOpenid, day, stage, taskReview: remarkOn(tasks, stage), tasks };
}
