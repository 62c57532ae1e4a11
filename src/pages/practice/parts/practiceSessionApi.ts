// The requests that only a chapter practice makes.
import { isRecord, list } from '@/api/read';
import { practiceRequest } from '@/questions/bank/practiceApi';
import type { PracticeParameters } from '@/questions/bank/practiceKit';
import { bankSubjects, type QuestionBank } from '@/questions/bank/subjects';

/** Requests the next batch. The service sends questions that the student has not answered yet first. */
export async function drawBatch(
  bank: QuestionBank,
  { queTypeId, pageSize, courseType, subject, chapter, section, brushType }: PracticeParameters,
  userOpenid: string,
): Promise<unknown[]> {
  const batch = await practiceRequest('post', '/api/exam/queSelect/brushQueApp', {
    queTypeId,
    size: pageSize,
    courseType,
    subject: bank === 'legacy' ? bankSubjects.经综数学.subject : subject,
    chapter,
    section,
    userOpenid,
    highExamPoint: brushType === '高频考点' ? 1 : null,
  });
  return list(isRecord(batch) ? batch.records : batch);
}
