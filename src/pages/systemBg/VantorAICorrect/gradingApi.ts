// The requests for saved AI gradings.
import { readPage, type PageResult } from '@/api/pages';
import { isRecord } from '@/api/read';
import { isNewId } from '@/api/service';
import { currentOwner } from '@/api/user';
import { essayPath, exam } from '@/features/essays/essayApi';
import { gradingTitle, readGradingRecord, type AiGradingRecord } from '@/features/essays/gradingRecord';
import { ToDateTime } from '@/utils/dateUtils';

export const pageSize = 20;

/** `sessionId` is the id of the attempt, by which a retry changes the record that the first try has added. */
type Sent = Record<'apprContext' | 'gptContext' | 'tchContext' | 'sessionId', string>;

export async function saveGrading({ apprContext, gptContext, tchContext, sessionId }: Sent): Promise<void> {
  const userOpenid = currentOwner();
  const jobTitle = gradingTitle(ToDateTime(), apprContext);
  await exam.post(
    essayPath('gpt/add'),
    { userOpenid, jobTitle, apprContext, gptContext, tchContext, sessionId },
    { owner: userOpenid, accepts: isNewId },
  );
}

export const fetchGrading = async (id: string): Promise<AiGradingRecord> =>
  readGradingRecord(await exam.get(essayPath('gpt/getById', id), {}, { accepts: isRecord }));

export async function fetchGradings(page: number): Promise<PageResult<AiGradingRecord>> {
  const data = await exam.get(essayPath('gpt/pageByOpenid', page, pageSize), { userOpenid: currentOwner() });
  return readPage(data, readGradingRecord);
}
