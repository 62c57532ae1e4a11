// The two question banks of the interview round and the certificates, as staff page through them.
import { readPage, type PageResult } from '@/api/pages';
import { isRecord, number } from '@/api/read';
import { examUrl } from '@/api/roots';
import { dataOf, service } from '@/api/service';
import { readReexamineQuestion } from '@/questions/reexamine/question';

const exam = service(examUrl);

export const typeList = ['客观题', '主观题'];
export const subjectList = [
  '财务会计',
  '财务管理',
  '审计',
  '成本与管理会计',
  '中级实务',
  '中级财务管理',
  '中级经济法',
  '初级实务',
  '初级经济法',
];

export interface QuestionFilter {
  /** An entry of `typeList`. */
  type: string;
  subject: string;
  chapter: string;
  /** The typed text, or null as long as the field has not been edited. */
  queId: string | null;
}

function readQuestion(value: unknown) {
  const question = readReexamineQuestion(value);
  return { ...question, id: number(question.id) };
}
export type BrowsedQuestion = ReturnType<typeof readQuestion>;

/** A response that carries a page counts as a success, whatever its code. */
export async function fetchQuestions(
  page: number,
  { type, ...filter }: QuestionFilter,
): Promise<PageResult<BrowsedQuestion>> {
  const bank = type === '客观题' ? 'queSelectReexamination' : 'queSubjectivityReexamination';
  const reply = await exam.reply('post', `/api/exam/${bank}/pageByItems/${page}/8`, filter);
  return readPage(isRecord(reply.data) ? reply.data : dataOf(reply, isRecord), readQuestion);
}
