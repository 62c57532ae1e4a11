// The rules by which a member's day is planned. They read and write no records.
import { taskTypeMap, type QuestionType, type TaskType } from '@/features/supervisor/dayTask';
import { formatTime2, inChina } from '@/utils/dateUtils';
import { hoursAndMinutes } from '@/utils/durations';
import { grouped, sum } from '@/utils/lists';
import type { Bank } from '../../exam/banks/banks';
import { papersAround } from '../../catalogue/exams/papers';
import {
  aiCourseById,
  lessonOf,
  liveLessonFor,
  liveLessonOn,
  openLessons,
  recordingsFor,
  supervisedBank,
  type AiLesson,
} from './aiCourses';
import { lessonTask, practiceTask, type CourseDay, type Planned, type SubjectWork } from './courseTasks';
import type { Binding, Member } from './members';
import type { DayPlan, Task } from './plans';
import { daysApart, stageOn } from './stages';
import { generatedText, listed, noCourseText } from './texts';

/** What the member has done before the day that is planned. */
export interface EarlierWork {
  workIn: (bank: Bank) => SubjectWork;
  hasSat: (paperId: number) => boolean;
  /** The lessons that were planned in the wanted stages, by default in all, and that she has not finished since. */
  openLessons: (isWanted?: (stage: string) => boolean) => AiLesson[];
}

/** A course of the member, and the lessons that she can take on the day, with the most important one first. */
interface PlannedCourse {
  day: CourseDay;
  lessons: { lesson: AiLesson; followsLive: boolean }[];
  /** She follows the live class and has missed lessons, so a second lesson comes before the practices. */
  isBehind: boolean;
  /** The lessons that the day's practices belong to. */
  practised: AiLesson[];
}

const [wednesday, saturday, sunday] = [3, 6, 0];
/** The subject of the tasks that belong to no single course. */
const general = '综合';

const extras: QuestionType[] = [
  'practice_personal',
  'practice_chapter',
  'practice_special',
  'practice_wrong',
  'review_point',
];

/** The settings promise 3 to 5 hours for the intensity 1, 5 to 7 for 2, and 7 to 9 for 3. */
const leastHours = ({ studyIntensity }: Member) => 1 + 2 * studyIntensity;

/** Each day begins with another kind of practice. */
function extrasOn({ studyIntensity, firstMonday }: Member, day: string): QuestionType[] {
  const first = ((2 * studyIntensity - 1) * daysApart(firstMonday ?? day, day)) % extras.length;
  return [...extras.slice(first), ...extras.slice(0, first)];
}

const minutesOf = (tasks: Planned[]) => sum(tasks.map(({ durationMin }) => durationMin));

const generalTask = (taskType: TaskType, taskName: string, durationMin: number): Planned => ({
  taskType,
  taskName,
  subject: general,
  durationMin,
  queIds: [],
});

/** Saturday's exam is Wednesday's paper, unless the member has sat it already. */
function examOn(date: Date, hasSat: EarlierWork['hasSat']): Planned[] {
  if (inChina(date).weekday !== saturday) return [];
  const paper = papersAround(date, 0).find(
    ({ starts }) => starts <= date && inChina(starts).weekday === wednesday,
  );
  if (!paper || hasSat(paper.id)) return [];
  return [{ ...generalTask('mock_exam', paper.name, paper.totalTime), paperId: paper.id }];
}

function reviewsOn(date: Date, courses: PlannedCourse[]): Planned[] {
  if (inChina(date).weekday !== sunday) return [];
  return courses.map(({ day: { course } }) => ({
    ...generalTask('weekly_review', `本周${course.subject}复盘`, 30),
    subject: course.subject,
    courseId: course.id,
  }));
}

function plannedCourse(
  member: Member,
  bound: Binding,
  date: Date,
  { workIn, openLessons }: EarlierWork,
): PlannedCourse[] {
  const course = aiCourseById(bound.courseId);
  if (!course) return [];
  const live = liveLessonFor(course, bound, date);
  const { lessons, toCatchUp } = recordingsFor(course, bound, date, openLessons());
  const taken = live ? [live, ...lessons] : lessons;
  return [
    {
      day: { ...workIn(supervisedBank(course.subject)), member, course, today: formatTime2(date) },
      lessons: taken.map((lesson) => ({ lesson, followsLive: lesson === live })),
      practised: taken.length > 0 ? taken : [liveLessonOn(course, date)].flatMap((lesson) => lesson ?? []),
      isBehind: toCatchUp.length > (live ? 0 : 1),
    },
  ];
}

const lessonAt = ({ day, lessons }: PlannedCourse, place: number): Planned[] =>
  lessons
    .slice(place, place + 1)
    .map(({ lesson, followsLive }) => lessonTask(day.course, lesson, followsLive));

/** A practice for the lesson at that place. It asks none of the questions of the tasks that are `planned` already. */
function practiceAt(
  { day, practised }: PlannedCourse,
  place: number,
  taskType: QuestionType,
  planned: Planned[],
): Planned[] {
  const lesson = practised[place % practised.length];
  const task = lesson && practiceTask(day, taskType, lesson, planned);
  return task ? [task] : [];
}

const mostLessons = 6;

/** What can follow the first lessons: a practice of every kind, the next lessons, and then practices again. */
function* furtherTasks(
  date: Date,
  courses: PlannedCourse[],
  practices: QuestionType[],
  planned: Planned[],
): Generator<Planned[]> {
  // A short day has time for only one further lesson, so the courses take turns.
  const inTurn = inChina(date).weekday % 2 === 1 ? courses : courses.toReversed();
  for (let round = 0; round < mostLessons; round += 1) {
    for (const course of inTurn) {
      const place = round + Number(course.isBehind);
      if (place > 0)
        yield [...lessonAt(course, place), ...practiceAt(course, place, 'practice_match', planned)];
    }
    for (const taskType of practices)
      for (const course of courses) yield practiceAt(course, round, taskType, planned);
  }
}

/** Fills the day with as many minutes as the intensity promises. A task that would take too long is left out. */
function tasksOn(
  date: Date,
  member: Member,
  courses: PlannedCourse[],
  hasSat: EarlierWork['hasSat'],
): Task[] {
  const least = 60 * leastHours(member);
  const closing = [
    ...reviewsOn(date, courses),
    generalTask('note', '整理今天的学习笔记', 25),
    ...examOn(date, hasSat),
  ];
  const planned: Planned[] = [];
  const minutes = () => minutesOf([...planned, ...closing]);
  const add = (tasks: Planned[]) => {
    if (minutes() + minutesOf(tasks) <= least + 120) planned.push(...tasks);
  };
  for (const course of courses) add(lessonAt(course, 0));
  for (const course of courses) add(practiceAt(course, 0, 'practice_match', planned));
  for (const tasks of furtherTasks(date, courses, extrasOn(member, formatTime2(date)), planned)) {
    if (minutes() >= least + 60) break;
    add(tasks);
  }
  const subjects = [...courses.map(({ day }) => day.course.subject), general];
  return [...planned, ...closing]
    .toSorted((one, other) => subjects.indexOf(one.subject) - subjects.indexOf(other.subject))
    .map((task, index) => ({ ...task, sort: index + 1 }));
}

/** Marks the lessons that were planned in an earlier stage and have been open since. */
function withOverdue(tasks: Task[], stage: string, { openLessons }: EarlierWork): Task[] {
  const overdue = openLessons((planned) => planned !== stage);
  return tasks.map((task) => {
    const lesson = task.taskType === 'live' && lessonOf(task);
    return lesson && overdue.includes(lesson) ? { ...task, isOverdue: true } : task;
  });
}

/** Names the courses whose last lesson comes before some of these tasks, so that the course begins again with them. */
const repeatsIn = ({ subjectDaos }: Member, tasks: Task[]): string[] =>
  subjectDaos.flatMap((bound) => {
    const course = aiCourseById(bound.courseId);
    if (!course) return [];
    const left = bound.lastTaskTag === course.lessons.length ? [] : openLessons(course, bound);
    const first = tasks.find(
      ({ taskType, courseId, lesson, result }) =>
        taskType === 'live' &&
        courseId === course.id &&
        !result &&
        !left.some(({ number }) => number === lesson),
    );
    return first ? `《${course.name}》听完一遍后，从「${first.taskName}」开始再听一遍。` : [];
  });

/** The supervisor's remark on a member's day. The lessons that are overdue come first. */
export function remarkOn(member: Member, tasks: Task[], stage: string): string {
  const ofType = (type: TaskType) => tasks.filter(({ taskType }) => taskType === type);
  const lessons = grouped(ofType('live'), ({ subject }) => subject).map(
    ([subject, those]) => `${subject}${those.map(({ taskName }) => `「${taskName}」`).join('')}`,
  );
  const overdue = tasks.filter(({ isOverdue }) => isOverdue).map(({ taskName }) => taskName);
  // A long day can have two practices on the same exam point.
  const weakPoints = new Set(ofType('practice_personal').flatMap(({ taskName }) => taskName.split('、')));
  return generatedText([
    overdue.length > 0 ? `前面阶段的课还未完成，先补上${listed(overdue)}。` : '',
    `今天处于${stage}阶段，共${tasks.length}项任务，预计${hoursAndMinutes(minutesOf(tasks))}。`,
    ...repeatsIn(member, tasks),
    lessons.length > 0
      ? `先听${lessons.join('和')}，再做配套练习。`
      : member.subjectDaos.length > 0
        ? '今天没有新课，完成其他任务就好。'
        : noCourseText,
    weakPoints.size > 0 ? `重点巩固：${[...weakPoints].join('、')}。` : '',
    ...ofType('mock_exam').map(
      ({ taskName }) => `记得留出整段时间完成${taskTypeMap.mock_exam}「${taskName}」。`,
    ),
  ]);
}

export function composePlan(member: Member, date: Date, work: EarlierWork): Omit<DayPlan, 'id'> {
  const courses = member.subjectDaos.flatMap((bound) => plannedCourse(member, bound, date, work));
  const day = formatTime2(date);
  const stage = stageOn(member.firstMonday, day);
  const tasks = withOverdue(tasksOn(date, member, courses, work.hasSat), stage, work);
  return { userOpenid: member.userOpenid, day, stage, taskReview: remarkOn(member, tasks, stage), tasks };
}
