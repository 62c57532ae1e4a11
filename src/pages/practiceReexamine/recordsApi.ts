// The requests about stored practices and their questions.
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';
import { currentOwner } from '@/api/user';
import { normalizeReexamineQuestions } from '@/questions/reexamine/question';
import { normalizeReexamineRecordPage, normalizeReexamineRecordStats } from '@/questions/reexamine/records';
import { buildReexamineRecordReport } from '@/questions/reexamine/report';
import { listRequest } from './listRequest';

/**
 * `recordsAPage` goes into the path of `getDoQueRecord` as the page size, so a request for page 2
 * ends in `/pageItems/2/15`.
 */
const exam = service(examUrl);
const records = '/api/exam/userDoqueFuShiRecord';

export const recordsAPage = 15;

interface RecordFilter {
  /** The exam category. */
  classify: string;
  /** One of the values of `REEXAMINE_RECORD_TYPES`. */
  type: number;
}

/**
 * The owner is read once, so the account in the query and the one in the request options are the
 * same even if the student switches accounts in the meantime.
 */
function askOwn(path: string, filter: RecordFilter) {
  const owner = currentOwner();
  return exam.get(path, { userOpenid: owner, ...filter }, { owner });
}

export const getDoQueRecord = (page: number, filter: RecordFilter) =>
  listRequest(
    async () =>
      normalizeReexamineRecordPage(
        await askOwn(`${records}/pageItems/${page}/${recordsAPage}`, filter),
        page,
      ),
    { guest: '请登录后查看做题记录', failed: '记录加载失败' },
  );

/**
 * This request is not wrapped in `listRequest`, so a failure reaches the caller without a text for
 * guests or for a failed load.
 */
export const getQueInfo = async (filter: RecordFilter) =>
  normalizeReexamineRecordStats(await askOwn(`${records}/jsUserQueRateAndNum`, filter));

/**
 * The owner comes from the caller instead of `currentOwner`. The school paper's `draw` uses this
 * to rebuild a completed paper from the record and its answers, and must get them for the account
 * that opened the paper.
 */
export const loadPracticeReport = (id: string, owner: string) =>
  listRequest(
    async () => buildReexamineRecordReport(await exam.get(`${records}/getById/${id}`, {}, { owner })),
    {
      guest: '请登录后查看报告',
      failed: '报告加载失败，请重试',
    },
  );

/** Each question includes the student's answer. */
export const fetchRecordQuestions = async (doQueId: string, owner: string) =>
  normalizeReexamineQuestions(
    await exam.get('/api/exam/queSelectReexamination/getQueListByDoQueId', { doQueId }, { owner }),
  );
