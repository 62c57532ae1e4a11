// Opens a task of the daily plan that is an exam, or has the page of an activity. Lessons are in useLessonStudy.ts.
import { isRecord } from '@/api/read';
import { currentOwner } from '@/api/user';
import { beginNavigation } from '@/components/actions/beginNavigation';
import type { DayTaskItem, DayTaskRef } from '@/features/supervisor/dayTask';
import { reportDayTask } from '@/features/supervisor/reportDayTask';
import { practiceUrl, supervisorRoute } from '@/features/supervisor/supervisorPages';
import { storage } from '@/platform/storage';
import { examResultKey } from '@/questions/papers/examPaper';
import { push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';
import { fetchExamInfo, type ExamResult } from './dailyPlanApi';

const examRoute = '/pages/examList/answerPaper/answerPaper';
const mockReportRoute = '/pages/examRecord/paperDetail/paperDetail';
const reportRoute = '/pages/examRecord/paperReportKz/paperReportKz';
const mockExamType = 3;

/** `weekDate` is the date of the plan that holds the task. A finished task does not open again. */
export async function toStudyTask(task: DayTaskItem, planId: number, weekDate: string): Promise<void> {
  const { sort, taskType, subject } = task;
  const ref = { id: planId, sort, taskType, subject };
  if (task.status === 1) return;
  if (taskType === 'mock_exam') return goAnswerExam(ref, task.paperId);
  await push(activityUrl(task, ref, weekDate));
}

function activityUrl(task: DayTaskItem, ref: DayTaskRef, weekDate: string): PageUrl {
  const { courseId, taskTag, examPointIds, matchingQueIds } = task;
  const withParam = (page: PageRoute, param: DayTaskRef) => pageUrl(page, { param });
  switch (task.taskType) {
    case 'note':
      return withParam(supervisorRoute('pomodoroTimer'), ref);
    case 'weekly_review':
      return withParam(supervisorRoute('knowReview'), { ...ref, type: 'add', weekDate });
    case 'practice_special':
      return withParam(supervisorRoute('specialPracticeList'), { ...ref, courseId, taskTag });
    default: {
      const matching = task.taskType === 'practice_match' ? matchingQueIds : undefined;
      const queIds = matching?.map(({ queId }) => queId).filter(Boolean);
      return practiceUrl({ ...ref, examPointIds, courseId, taskTag, weekDate, queIds });
    }
  }
}

/** An exam that was handed in, but not reported to its task, lies on the phone. The exam page then reports it. */
function hasKeptResult(paperId: number): boolean {
  const kept = storage.get(examResultKey(currentOwner(), paperId));
  return kept?.owner === currentOwner() && isRecord(kept.receipt);
}

async function goAnswerExam(ref: DayTaskRef, paperId: number): Promise<void> {
  if (hasKeptResult(paperId)) {
    await push(pageUrl(examRoute, { exam: { id: paperId } }));
    return;
  }
  const isWanted = beginNavigation();
  const { isAnswerExam, examType, testId, answerResult, paperInfo } = await fetchExamInfo(paperId);
  if (!isWanted()) return;
  if (!isAnswerExam) {
    await push(pageUrl(examRoute, { exam: paperInfo, taskInfo: { ...ref, paperId } }));
    return;
  }
  await push(pageUrl(examType === mockExamType ? mockReportRoute : reportRoute, { id: testId }));
  if (answerResult) void reportSatExam(ref, answerResult);
}

/** After a failure the task stays open, and the next tap on it sends the report again. */
async function reportSatExam(ref: DayTaskRef, result: ExamResult): Promise<void> {
  try {
    await reportDayTask(ref, examFigures(result));
  } catch {
    console.info('The exam could not be reported to its day task.');
  }
}

/** Reads a text such as "12分30秒" as whole minutes. */
function getMinutes(timeText: string): number {
  const [, minutes = 0, seconds = 0] = /(\d+)分(\d+)秒/.exec(timeText) ?? [];
  return Math.round(Number(minutes) + Number(seconds) / 60);
}

export function examFigures({ elapsedSeconds, useTime, answeredNum, allQueNum, rightNum }: ExamResult) {
  const queNum = answeredNum ?? allQueNum;
  return {
    useTime: elapsedSeconds === undefined ? getMinutes(useTime) : Math.round(elapsedSeconds / 60),
    queNum,
    rightRate: queNum > 0 ? rightNum / queNum : 0,
    examType: mockExamType,
  };
}
