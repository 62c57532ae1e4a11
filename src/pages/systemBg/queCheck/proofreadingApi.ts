// The requests of the proofreading page, and how its inputs become their bodies.
import { readPage } from '@/api/pages';
import { flag, isRecord } from '@/api/read';
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';
import {
  opinionParagraph,
  readProofQuestion,
  withOpinions,
  type ProofQuestion,
} from '@/features/staff/proofreading';

const exam = service(examUrl);

export const emptyInputs = {
  searchKey: '',
  pointCode: '',
  bookQueNo: '',
  bookPage: '',
  chapter: '',
  section: '',
  examPoints: '',
};
export type Inputs = typeof emptyInputs;

const isDigits = (typed: string) => /^\d+$/.test(typed);

/** An empty input is valid too, because it sets no filter. */
export function isValidBookPage(input: string): boolean {
  const typed = input.trim();
  return typed === '' || (isDigits(typed) && Number(typed) >= 1 && Number(typed) <= 2_147_483_647);
}

export function filterBody({ searchKey, bookPage, ...texts }: Inputs, oneCheck: number) {
  const key = searchKey.trim();
  return {
    oneCheck,
    ...Object.fromEntries(Object.entries(texts).map(([name, typed]) => [name, typed.trim()])),
    ...(bookPage.trim() && { bookPage: Number(bookPage) }),
    ...(key && (isDigits(key) ? { queId: Number(key) } : { question: key })),
  };
}

export async function getMathQue(page: number, filter: ReturnType<typeof filterBody>) {
  const data = await exam.post(`/api/exam/queSelectMath/pageByQueCheck/${page}/8`, filter, {
    accepts: isRecord,
  });
  return readPage(data, readProofQuestion);
}

/** Builds the update for a question. Without an opinion it leaves the remarks out. */
export function initPassedOrNot({ id, oneRemark }: ProofQuestion, oneCheck: number, typed: string) {
  const opinion = typed.trim();
  return { id, oneCheck, ...(opinion && { oneRemark: withOpinions(oneRemark, opinionParagraph(opinion)) }) };
}
export type CheckUpdate = ReturnType<typeof initPassedOrNot>;

export const sendCheck = (update: CheckUpdate) =>
  exam.post('/api/exam/queSelectMath/updateById', update, { accepts: flag, indicator: true });
