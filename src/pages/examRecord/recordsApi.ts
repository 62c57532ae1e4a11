// The requests of the record pages: the list of taken papers, a paper's report, and the results of other students.
import { readPage } from '@/api/pages';
import { finite, listOf, maybe, number, shape, text } from '@/api/read';
import { readUser } from '@/api/user';
import { practiceRequest } from '@/questions/bank/practiceApi';
import { normalizeReexamineQuestions } from '@/questions/reexamine/question';

const get = (path: string, data?: object) => practiceRequest('get', `/api/exam/userTest/${path}`, data);

export const recordsAPage = 15;

const readListed = shape({ id: text, paperName: text, createTime: text, examType: number, examTag: number });

export async function getExamList(page: number) {
  const asked = { userOpenid: readUser().userOpenid };
  return readPage(await get(`pageByOpenid/${page}/${recordsAPage}`, asked), readListed);
}

/** These two responses are read and checked by the pages that show them. */
export const fetchRecord = (id: string) => get(`getById/${encodeURIComponent(id)}`);
export const fetchRecordDetail = (id: string) => get(`getUserTestDetailById/${encodeURIComponent(id)}`);

/** Fetches the questions of a certificate paper in the paper's order. */
export const fetchCertificatePaper = async (paperId: number, userOpenid: string) =>
  normalizeReexamineQuestions(
    await practiceRequest('get', '/api/exam/paper/getKzExamQueListById', { paperId, userOpenid }),
  );

const readPaperUserData = shape({
  /** Pairs of a score and the number of candidates who have it. */
  scatterList: listOf(listOf(number)),
  userScore: number,
  commonPeople: number,
  /** The score of the national line. */
  aline: number,
});
export type PaperUserData = ReturnType<typeof readPaperUserData>;

export async function fetchPaperUserData(testId: string): Promise<PaperUserData | undefined> {
  const { userOpenid, enterInfo } = readUser();
  const asked = { userOpenid, testId, major: enterInfo?.specialty ?? '' };
  return maybe(readPaperUserData)(await get('getPaperUserData', asked));
}

const readRanked = shape({
  avatar: text,
  userNickName: text,
  paperScore: text,
  /**
   * 0: the scores are those of the choice questions, because the student's written answers are not marked. 1: students
   * without such marks are left out. It is absent if the paper has no written questions.
   */
  overallIsUp: finite,
});

export const fetchRanking = async (paperId: string) =>
  listOf(readRanked)(await get('list50UpDataByPaperId', { paperId }));
