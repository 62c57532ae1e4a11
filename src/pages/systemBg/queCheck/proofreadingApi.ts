// The requests of the proofreading page, and how its inputs become their bodies.
import { readPage } from '@/api/pages';
import { flag, isRecord, number, shape, text, withRest } from '@/api/read';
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
  return readPage(data, withRest(readProofQuestion));
}

/** The form below a question. The remarks in it are only read, but belong to the version that a save is based on. */
export const readCheck = shape({ oneCheck: number, oneRemark: text, opinion: text });
export type Check = ReturnType<typeof readCheck>;

/** Builds the update for a question. Without an opinion it leaves the remarks out. */
function initPassedOrNot(id: number, { oneRemark, opinion: typed, ...check }: Check) {
  const opinion = typed.trim();
  return { id, ...check, ...(opinion && { oneRemark: withOpinions(oneRemark, opinionParagraph(opinion)) }) };
}

export const sendCheck = ({ id }: ProofQuestion, check: Check) =>
  exam.post('/api/exam/queSelectMath/updateById', initPassedOrNot(id, check), {
    accepts: flag,
    indicator: true,
  });
