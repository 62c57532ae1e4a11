// The requests of the school papers' list and of their answering page.
import type { PageResult } from '@/api/pages';
import { isRecord, text, type Json } from '@/api/read';
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';
import { reexamineCategory, schoolExamTypes } from '@/questions/bank/reexamineSubjects';
import { createReexaminePractice, type ReexamineQuestion } from '@/questions/reexamine/question';
import { reexaminePageResult } from '@/questions/reexamine/records';
import { reexamineWrite } from '@/questions/reexamine/reexamineApi';
import { paperKey, type SchoolPaper } from './schoolPaper';

const exam = service(examUrl);
const papers = '/api/exam/paperExaminationSchoolQue';
const records = '/api/exam/userDoqueFuShiRecord';

export const papersOnPage = 15;

/**
 * Entries that are not objects, such as null, are dropped after reading. A page can therefore hold
 * fewer than 15 papers although more pages follow, so `pages` and not the number of records tells
 * where the list ends.
 */
export async function fetchSchoolPapers(
  page: number,
  examType: number,
  owner: string,
): Promise<PageResult<SchoolPaper>> {
  const path = `${papers}/pageByUserOpenid/${page}/${papersOnPage}`;
  const data = await exam.post(path, { userOpenid: owner, examType }, { owner });
  const read = reexaminePageResult(data, page, (paper) => paper);
  return { ...read, records: read.records.filter(isRecord) };
}

/** Finds the paper's current state in the list, because no request returns a single paper. */
export async function fetchListedPaper(asked: Json, owner: string): Promise<SchoolPaper | undefined> {
  const examType = schoolExamTypes[reexamineCategory(text(asked.selType))];
  // The pages are requested one after another until the paper turns up or the last page is
  // reached. With `pages` at 3 and no match, this makes three requests and returns undefined, and
  // `draw` then goes on with the paper from the address. If `pages` is 0, it stops after the first
  // request.
  for (let page = 1; ; page++) {
    const { records, pages } = await fetchSchoolPapers(page, examType, owner);
    // Comparing by `paperKey` also finds a paper without an id, by its school, year and name.
    const listed = records.find((paper) => paperKey(paper) === paperKey(asked));
    if (listed || page >= pages) return listed;
  }
}

export async function fetchPaperQuestions(
  { year, school, selType }: Json,
  owner: string,
): Promise<ReexamineQuestion[]> {
  // The questions are selected by year, school and category; the paper's id is not sent.
  const sent = { year, school, userOpenid: owner, classify: selType };
  return createReexaminePractice(await exam.get(`${papers}/queryAllQuesByItems`, sent, { owner }));
}

export const saveBrushSchoolExamData = (body: object, owner: string) =>
  reexamineWrite(`${records}/saveBrushSchoolExamData`, body, owner);

/** Resolves with the id of the stored record. */
export const addSchoolExamRecord = (draft: object, owner: string) =>
  reexamineWrite(`${records}/addSchoolExamRecord`, draft, owner);
