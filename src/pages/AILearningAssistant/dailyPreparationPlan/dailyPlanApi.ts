// The requests of the daily plan.
import { finite, flag, maybe, number, record, shape, text } from '@/api/read';
import { examUrl, planUrl } from '@/api/roots';
import { service } from '@/api/service';
import { currentOwner } from '@/api/user';
import { readDayPlanReply, type DayPlanReply, type DayTaskItem } from '@/features/supervisor/dayTask';
import { boundCourseIds } from '@/features/supervisor/member';
import { loadMember } from '@/features/supervisor/memberRecord';
import { readWeekReview, type WeekReview } from '@/features/supervisor/reports';
import { formatTime1 } from '@/utils/dateUtils';

const plan = service(planUrl);

/** Resolves with undefined for a date without a plan. Today's plan is made by the first request for it. */
export async function fetchDayPlan(planDate: string): Promise<DayPlanReply | undefined> {
  // The choice is a comparison of texts, so `planDate` has to be written the way `formatTime1`
  // writes a date. Today in any other notation counts as another day, and no plan is made for it.
  const call = planDate === formatTime1(new Date()) ? 'generateDayTask' : 'getUserDayTask';
  const reply = await plan.get(`/api/aiSupervisor/dayTask/${call}`, { userOpenid: currentOwner(), planDate });
  return maybe(readDayPlanReply)(reply);
}

export const fetchWeekReview = async (): Promise<WeekReview> =>
  readWeekReview(await plan.get('/api/aiSupervisor/dayTask/review/weekly', { userOpenid: currentOwner() }));

export async function fetchStageSummary(lastStage: string, newStage: string): Promise<string> {
  // `currentOwner()` is read before the wait for `loadMember()`, so the summary is asked for the
  // member who was signed in at the call.
  const asked = { userOpenid: currentOwner(), lastStage, newStage, ...boundCourseIds(await loadMember()) };
  return text(await plan.get('/api/aiSupervisor/dayTask/review/stage', asked));
}

/**
 * A reply without `videoInfo` does not fail here. It becomes a lesson with an unknown section
 * type, which `lackOf` turns into a message for the member.
 */
const readLesson = shape({
  videoInfo: shape({ sectionType: text, videoId: text, roomId: text, sessionId: text, stuCode: text }),
  endTime: text,
});
export type TaskLesson = ReturnType<typeof readLesson>;

export async function fetchLesson({ courseId, taskTag }: DayTaskItem): Promise<TaskLesson> {
  const path = '/api/aiSupervisor/dayTask/getVideoInfoById';
  return readLesson(await plan.get(path, { courseId, taskTag }, { indicator: true }));
}

/**
 * `elapsedSeconds` and `answeredNum` may be undefined, as in older records. `examFigures` then
 * falls back on the text in `useTime` and on `allQueNum`.
 */
const readExamResult = shape({
  elapsedSeconds: finite,
  useTime: text,
  answeredNum: finite,
  allQueNum: number,
  rightNum: number,
});
export type ExamResult = ReturnType<typeof readExamResult>;

/**
 * `isAnswerExam` decides which fields matter: `paperInfo` goes to the exam page for a paper that
 * has not been sat, while `testId` and `examType` lead to the report of one that has.
 */
const readExamInfo = shape({
  isAnswerExam: flag,
  examType: number,
  testId: number,
  answerResult: maybe(readExamResult),
  paperInfo: record,
});

export async function fetchExamInfo(paperId: number) {
  const path = '/api/exam/userTest/getUserPaperExamInfo';
  const asked = { paperId, userOpenid: currentOwner() };
  return readExamInfo(await service(examUrl).get(path, asked, { indicator: true }));
}
