// The supervisor's day plan and its tasks, and the records with which its pages hand work to each other.
import { asSent, flag, listOf, maybe, number, record, shape, text } from '@/api/read';

export const taskTypeMap = {
  live: '名师课堂',
  practice_personal: '个性刷题',
  practice_match: '配套练习',
  practice_chapter: '章节练习',
  practice_special: '专项提升',
  practice_wrong: '错题速刷',
  note: '笔记整理',
  review_point: '考点复习',
  weekly_review: '每周复盘',
  mock_exam: '模拟考试',
};
export type TaskType = keyof typeof taskTypeMap;

export const questionTypes = [
  'practice_personal',
  'practice_match',
  'practice_chapter',
  'practice_special',
  'practice_wrong',
  'review_point',
] as const satisfies TaskType[];
export type QuestionType = (typeof questionTypes)[number];

const isTaskType = (taskType: string): taskType is TaskType => Object.hasOwn(taskTypeMap, taskType);

export const isQuestionType = (taskType: string): taskType is QuestionType =>
  questionTypes.some((known) => known === taskType);

export const taskLabel = (taskType: string): string =>
  isTaskType(taskType) ? taskTypeMap[taskType] : '学习任务';

/** The name under which a practice appears in the practice records. */
export const practiceRecordName = (taskType: string): string =>
  `AI督学（${isQuestionType(taskType) ? taskTypeMap[taskType] : taskType}）`;

const readMatchingIds = (value: unknown): { queId: number }[] | undefined =>
  Array.isArray(value) ? value.map((entry) => ({ queId: number(record(entry).queId) })) : undefined;

export const readDayTaskItem = shape({
  /** This id is only a list key. Requests name a task by the plan's id and the task's `sort`. */
  id: number,
  sort: number,
  taskType: text,
  subject: text,
  taskName: text,
  /** 0 is pending and 1 is done. */
  status: number,
  durationMin: number,
  questionCount: number,
  courseId: number,
  taskTag: text,
  examPointIds: asSent,
  matchingQueIds: readMatchingIds,
  paperId: number,
  /** `useTime` is the number of minutes that were spent on the task. */
  taskFinishData: maybe(shape({ useTime: number })),
});
export type DayTaskItem = ReturnType<typeof readDayTaskItem>;

const readLearningData = shape({
  actualDurationMin: number,
  /** A percentage. */
  correctRate: number,
  practiceCount: number,
  completedTaskCount: number,
});
export type LearningData = ReturnType<typeof readLearningData>;

const readDayTask = shape({
  id: number,
  taskList: listOf(readDayTaskItem),
  /** The supervisor's remark on the day. */
  taskReview: text,
  learningData: readLearningData,
});
/** The plan of one date. */
export type DayTask = ReturnType<typeof readDayTask>;

export const readDayPlanReply = shape({
  dayTask: readDayTask,
  /** The day before still has open tasks. */
  hasBacklog: flag,
  stageChanged: flag,
  oldStage: text,
  /** Lessons of the old stage are still open. */
  isOldStageOpen: flag,
  newStage: text,
});
export type DayPlanReply = ReturnType<typeof readDayPlanReply>;

/** What the daily plan hands to the page that runs a task. The optional fields depend on the task's type. */
export interface DayTaskRef {
  /** The id of the day plan, not of the task. */
  id: number;
  sort: number;
  taskType: string;
  subject: string;
  type?: 'add';
  /** The date of the plan, such as "2026/03/09". */
  weekDate?: string;
  courseId?: number;
  taskTag?: string;
  paperId?: number;
  examPointIds?: unknown;
  queIds?: number[];
  selectedExamPoints?: string[];
}

/** A free practice on one exam point. It belongs to no day task, so nothing is reported for it. */
export interface ExamPointPick {
  taskType: 'practice_special';
  subject: string;
  courseId: number;
  userOpenid: string;
  selectedExamPoints: string[];
  type: 'AiAnswer';
}

/** The argument `param` of the supervisor's chat. */
export type SupervisorChatParam =
  | { mode: 'basic' }
  | {
      mode: 'taskReview';
      /** A percentage with one decimal. */
      accuracy: number;
      total_questions: number;
      correct_questions: number;
      wrong_questions: number;
      /** A text such as "01分35秒". */
      task_duration: string;
      /** In minutes. */
      avg_time_per_question: number;
      subtopic: string;
      task_type: string;
    };

/** A task's progress report. The optional fields depend on the task's type. */
export interface DayTaskReport extends Pick<DayTaskRef, 'id' | 'sort' | 'taskType'> {
  /** In minutes. */
  useTime: number;
  /** When these minutes ended, in ms. Reports can be late. */
  endedAt?: number;
  subject?: string;
  queNum?: number;
  /** A percentage for a practice, but a fraction from 0 to 1 for an exam. */
  rightRate?: number;
  doqueRecordId?: number | null;
  examType?: number;
  /** A date such as "2026-03-09". */
  weekDate?: string;
  knowledgePoint?: string;
  reviewContent?: string;
}
