// The banks that can be searched, and what a search finds in them.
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
  /** HTML. */
  question: text,
  /** The share of right answers, 0 to 1. */
  accuracy: number,
});
export type FoundQuestion = ReturnType<typeof readFound>;

/** What was typed, without blanks around it; an id in the wide digits of a Chinese keyboard is an id too. */
export function keywordOf(typed: string): string {
  const keyword = typed.trim();
  return /^[0-9０-９]+$/.test(keyword) ? keyword.normalize('NFKC') : keyword;
}

/** A question's id where the keyword begins with a digit, else words of its text. */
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
