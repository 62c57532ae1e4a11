// The requests for saved AI gradings.
import type { Attempt } from '@/api/attempt';
import { readPage, type PageResult } from '@/api/pages';
import { isRecord } from '@/api/read';
import { isNewId } from '@/api/service';
import { currentOwner } from '@/api/user';
import { essayPath, exam } from '@/features/essays/essayApi';
import { gradingTitle, readGradingRecord, type AiGradingRecord } from '@/features/essays/gradingRecord';
import { ToDateTime } from '@/utils/dateUtils';

export const pageSize = 20;

type Texts = Record<'apprContext' | 'gptContext' | 'tchContext', string>;

/**
 * A reply with code 200 still counts as a failure unless its data is a new id. `sessionId` and
 * `corrects` tie a retry to the earlier attempt.
 */
export async function saveGrading(sent: Texts & Attempt): Promise<void> {
  const { apprContext, gptContext, tchContext, sessionId, corrects } = sent;
  // Read once, so the body and the `owner` option name the same account.
  const userOpenid = currentOwner();
  // The title is built anew for each attempt, so a corrected retry also renames its record.
  const jobTitle = gradingTitle(ToDateTime(), apprContext);
  await exam.post(
    essayPath('gpt/add'),
    { userOpenid, jobTitle, apprContext, gptContext, tchContext, sessionId, corrects },
    { owner: userOpenid, accepts: isNewId },
  );
}

export const fetchGrading = async (id: string): Promise<AiGradingRecord> =>
  readGradingRecord(await exam.get(essayPath('gpt/getById', id), {}, { accepts: isRecord }));

/**
 * Lists the current account's own records: of 23, page 1 brings 20 and page 2 the other 3.
 */
export async function fetchGradings(page: number): Promise<PageResult<AiGradingRecord>> {
  const data = await exam.get(essayPath('gpt/pageByOpenid', page, pageSize), { userOpenid: currentOwner() });
  return readPage(data, readGradingRecord);
}
