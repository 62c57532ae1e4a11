// The requests of the supervisor's practice page.
import { from, list, listOf, number, shape, text } from '@/api/read';
import { examUrl, planUrl } from '@/api/roots';
import { service } from '@/api/service';
import { normalizeQuestions } from '@/questions/bank/question';
import { readDate } from '@/utils/dateUtils';
import { weekRangeOf } from '@/utils/planCalendar';

/** Reads the page's argument `req`, which is a `DayTaskRef` or an `ExamPointPick`. */
export const readPracticeTask = shape({
  id: number,
  sort: number,
  taskType: text,
  subject: text,
  courseId: number,
  taskTag: text,
  weekDate: text,
  selectedExamPoints: listOf(text),
  /** A free practice belongs to no day task. */
  isFree: from('type', (type) => type === 'AiAnswer'),
  /** The whole argument, which the service receives unchanged. */
  whole: (_, whole) => whole,
});
export type PracticeTask = ReturnType<typeof readPracticeTask>;

const exam = service(examUrl);
const root = '/api/AiSupervisorQue';

const readSet = shape({ taskType: text, questions: (value) => normalizeQuestions(list(value)) });

export async function fetchQuestions(task: PracticeTask, userOpenid: string) {
  const { taskType, subject, selectedExamPoints, whole } = task;
  const request =
    taskType === 'practice_special'
      ? exam.post(`${root}/special/questions`, { userOpenid, subject, selectedExamPoints })
      : exam.post(`${root}/getAiSupervisorPracticeQuestions`, { ...whole, userOpenid });
  return readSet(await request);
}

/** A retry has the same `sessionId`, so the service stores the practice once. */
export function submitAnswers(task: PracticeTask, submission: object, sessionId: string, userOpenid: string) {
  const call = task.isFree ? 'submitAiQueAnswers' : 'submitAiSupervisorQueAnswers';
  const path = `${root}/${call}?sessionId=${encodeURIComponent(sessionId)}`;
  return exam.post(path, { userOpenid, ...submission }, { owner: userOpenid });
}

export const readReceipt = shape({
  total: number,
  correctCount: number,
  doqueRecordId: number,
  /** The answers that were stored. */
  answers: listOf(shape({ queId: text, userAnswer: text })),
});

const readPreview = shape({ chapterName: listOf(text), knowImgsList: listOf(shape({ url: text })) });
export type ChapterPictures = ReturnType<typeof readPreview>;

/** Fetches the chapters of the week in which the task's plan lies, with their pictures. */
export async function fetchChapterPictures({ courseId, weekDate }: PracticeTask): Promise<ChapterPictures> {
  const week = weekRangeOf(readDate(weekDate));
  const path = '/api/aiSupervisor/dayTask/aiCourse/getKnowledgeImgList';
  return readPreview(await service(planUrl).get(path, { courseId, ...week }));
}
