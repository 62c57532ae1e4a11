// The banks that can be searched, and the requests that search them.
import { readPage } from '@/api/pages';
import { number, record, shape, text } from '@/api/read';
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';
import { allBankSubjects, bankSubjects, type BankSubject } from '@/questions/bank/subjects';

const exam = service(examUrl);

export type Subject = BankSubject['name'];

export const subjects: readonly Subject[] = allBankSubjects.map(({ name }) => name);

const readFound = shape({
  id: number,
  subject: text,
  /** The text of the question as HTML. */
  question: text,
  /** The share of right answers, from 0 to 1. */
  accuracy: number,
});
export type FoundQuestion = ReturnType<typeof readFound>;

/** Returns the typed text without surrounding spaces. An id in full-width digits is converted to normal ones. */
export function keywordOf(typed: string): string {
  const keyword = typed.trim();
  return /^[0-9０-９]+$/.test(keyword) ? keyword.normalize('NFKC') : keyword;
}

/** A keyword that starts with a digit is a question's id. Any other one is searched in the questions' texts. */
export const searchValue = (keyword: string): { queId: number } | { question: string } =>
  /^[0-9]/.test(keyword) ? { queId: Number.parseInt(keyword, 10) } : { question: keyword };

export async function findQuestions(subject: Subject, keyword: string): Promise<FoundQuestion[]> {
  const { path, bank, courseType } = bankSubjects[subject];
  const size = subject === '管综数学' ? 8 : 10;
  const sent = { ...searchValue(keyword), ...(bank === 'legacy' && { courseType }) };
  const accepts = (data: unknown) => Array.isArray(record(data).records);
  const data = await exam.post(`${path}/pageByItems/1/${size}`, sent, { accepts });
  return readPage(data, readFound).records;
}
