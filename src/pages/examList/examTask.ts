// Handles a mock exam that the study supervisor's day task asked for. Its result stays on this phone until the day
// task has been told.
import { isRecord, list, record, type Json } from '@/api/read';
import { storage } from '@/platform/storage';
import {
  examResultKey,
  readExamQuestion,
  readPaper,
  type ExamPaper,
  type ExamQuestion,
} from '@/questions/papers/examPaper';
import { examRequest } from '@/questions/papers/examRequest';
import { readReceipt, type ExamReceipt } from './examReceipt';

export interface ExamTaskResult {
  owner: string;
  paper: ExamPaper;
  questions: ExamQuestion[];
  receipt: ExamReceipt;
  taskInfo: Json;
}

/**
 * Returns undefined unless the stored owner matches and there are both a receipt and at least one
 * question. A receipt that readReceipt refuses with an error counts as no result too.
 */
export function storedResult(owner: string, paperId: ExamPaper['id']): ExamTaskResult | undefined {
  const stored = storage.get(examResultKey(owner, paperId));
  if (stored?.owner !== owner || !isRecord(stored.receipt) || list(stored.questions).length === 0) {
    return undefined;
  }
  const questions = list(stored.questions).map(readExamQuestion);
  try {
    const receipt = readReceipt(stored.receipt, questions);
    return { owner, paper: readPaper(stored.paper), questions, receipt, taskInfo: record(stored.taskInfo) };
  } catch {
    return undefined;
  }
}

/**
 * Saves under the key that storedResult reads and reportToTask removes, so a new result for the
 * same owner and paper replaces the old one.
 */
export const keepResult = (result: ExamTaskResult): Promise<void> =>
  storage.save(examResultKey(result.owner, result.paper.id), { ...result });

/**
 * The time is sent in whole minutes: 5400 seconds become 90, and 100 seconds become 2. The rate is
 * a fraction, such as 18 / 24 = 0.75, and is 0 without answers, which avoids dividing by zero.
 */
const taskUpdate = ({ receipt: { record: stored, report }, taskInfo }: ExamTaskResult) => ({
  id: taskInfo.id,
  sort: taskInfo.sort,
  useTime: Math.round((report.elapsedSeconds ?? 0) / 60),
  taskType: taskInfo.taskType,
  queNum: report.answeredNum,
  rightRate: report.answeredNum ? report.rightNum / report.answeredNum : 0,
  examType: 3,
  doqueRecordId: stored.id,
});

/** Reports each record to the day task once. The report goes on after the page has closed. */
export async function reportToTask(result: ExamTaskResult): Promise<void> {
  const { owner, paper, receipt, taskInfo } = result;
  const key = `qrv:exam-task:${JSON.stringify([owner, paper.id, taskInfo.id, taskInfo.sort])}` as const;
  const recordId = receipt.record.id;
  const known = record(storage.get(key));
  // A finished report counts only for the same record. Another record of this paper and task is
  // reported anew.
  if (known.done !== true || known.recordId !== recordId) {
    const payload = taskUpdate(result);
    // If the request fails, done stays false and the lines below are not reached, so the result is
    // kept and a later call reports it again.
    await storage.save(key, { payload, recordId, done: false });
    await examRequest('post', '/api/aiSupervisor/dayTask/updateExamTaskData', payload, owner, 'plan');
    await storage.save(key, { recordId, done: true });
  }
  storage.remove(examResultKey(owner, paper.id));
}
