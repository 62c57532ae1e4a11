// The calls about stored practices, and about the questions that are looked at again.
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';
import { currentOwner } from '@/api/user';
import { normalizeReexamineQuestions } from '@/questions/reexamine/question';
import { normalizeReexamineRecordPage, normalizeReexamineRecordStats } from '@/questions/reexamine/records';
import { buildReexamineRecordReport } from '@/questions/reexamine/report';

const exam = service(examUrl);
const records = '/api/exam/userDoqueFuShiRecord';

export const recordsAPage = 15;

export interface RecordFilter {
  /** The exam category. */
  classify: string;
  /** One of `REEXAMINE_RECORD_TYPES`. */
  type: number;
}

function askOwn(path: string, filter: RecordFilter) {
  const owner = currentOwner();
  return exam.get(path, { userOpenid: owner, ...filter }, { owner });
}

export const getDoQueRecord = async (page: number, filter: RecordFilter) =>
  normalizeReexamineRecordPage(await askOwn(`${records}/pageItems/${page}/${recordsAPage}`, filter), page);

export const getQueInfo = async (filter: RecordFilter) =>
  normalizeReexamineRecordStats(await askOwn(`${records}/jsUserQueRateAndNum`, filter));

export const loadPracticeReport = async (id: string, owner: string) =>
  buildReexamineRecordReport(await exam.get(`${records}/getById/${id}`, {}, { owner }));

/** Each with the answer that it got. */
export const fetchRecordQuestions = async (doQueId: string, owner: string) =>
  normalizeReexamineQuestions(
    await exam.get('/api/exam/queSelectReexamination/getQueListByDoQueId', { doQueId }, { owner }),
  );
