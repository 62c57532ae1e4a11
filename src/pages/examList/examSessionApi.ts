// The requests that a mock exam makes while the student takes it.
import { isRecord, list, record, text } from '@/api/read';
import { readPaper, type ExamPaper } from '@/questions/papers/examPaper';
import { examRequest } from '@/questions/papers/examRequest';
import type { ExamSubmission } from './examSubmission';

/** The paper with its questions, or the id of the record if the student has taken this paper already. */
export type OpenedPaper = { recordId: string } | { paper: ExamPaper; questions: unknown[] };

export async function openPaper(paperId: ExamPaper['id'], ownerId: string): Promise<OpenedPaper> {
  const opened = record(await examRequest('get', '/api/exam/paperAnswer/questions', { paperId }, ownerId));
  const recordId = text(opened.recordId);
  if (recordId) return { recordId };
  const questions = list(opened.questions);
  if (!isRecord(opened.paper) || questions.length === 0) throw new Error('试卷暂无题目');
  return { paper: readPaper(opened.paper), questions };
}

export async function getUploadNote(paperId: ExamPaper['id'], ownerId: string): Promise<string> {
  const path = `/api/exam/paperAnswerSettings/${encodeURIComponent(paperId)}`;
  const { uploadNote } = record(await examRequest('get', path, {}, ownerId));
  if (typeof uploadNote !== 'string') throw new Error('上传说明无效');
  return uploadNote;
}

export const submitExam = (submission: ExamSubmission, ownerId: string): Promise<unknown> =>
  examRequest('post', '/api/exam/paperAnswer/submit', submission, ownerId);
