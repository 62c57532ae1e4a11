/*
 * Fetches the mock exam statistics of one paper and hands the reply, for which isRecord is the
 * accepted shape, to readPaperStatistics.
 */
import { isRecord } from '@/api/read';
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';
import { readPaperStatistics, type PaperStatistics } from '@/features/staff/staffViews';

const exam = service(examUrl);

export async function fetchPaperStatistics(paperId: number): Promise<PaperStatistics> {
  const path = `/api/exam/paper/wechat/getMockExamData/${paperId}`;
  return readPaperStatistics(await exam.get(path, {}, { accepts: isRecord }));
}
