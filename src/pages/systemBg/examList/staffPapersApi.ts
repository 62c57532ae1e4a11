// The past mock exams as staff list them, and the requests that recompute their figures.
import { flag, listOf, number, shape, text } from '@/api/read';
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';

const exam = service(examUrl);

const readStaffPaper = shape({ id: number, name: text, totalScore: text });
export type StaffPaper = ReturnType<typeof readStaffPaper>;

export const fetchStaffPapers = async (): Promise<StaffPaper[]> =>
  listOf(readStaffPaper)(
    await exam.get('/api/exam/paper/wechat/getBefPaperByMajor', { major: '' }, { accepts: Array.isArray }),
  );

/** `overallIsUp` is 1 for the ranking by total score, and 0 for the ranking by the choice questions. */
export async function recomputeRanking(paperId: number, overallIsUp: 0 | 1): Promise<void> {
  await exam.get('/api/exam/userTest/calPaperRankByOverallIsUp', { paperId, overallIsUp }, { accepts: flag });
}

export async function recomputeStatistics(paperId: number): Promise<void> {
  await exam.get(`/api/exam/paper/calMockExamData/${paperId}`, {}, { accepts: flag });
}
