// The requests of the books' lists: the questions, and the chapters for the filter.
import { readPage, type PageResult } from '@/api/pages';
import { flag, list, listOf, number, record, shape, text } from '@/api/read';
import { practiceRequest } from '../bank/practiceApi';
import { allBankSubjects, type BankSubject } from '../bank/subjects';

const readRow = shape({
  id: text,
  question: text,
  subject: text,
  chapter: text,
  section: text,
  examPoints: text,
  /** The share of all students who answered the question correctly, from 0 to 1. */
  accuracy: number,
  // Only the error book has the fields from here on.
  isUserInput: (value): 0 | 1 => (flag(value) ? 1 : 0),
  errorId: text,
  errorNum: number,
  isCorrect: (value) => number(value) !== 0,
  userErrorSelect: (value) => text(value) || undefined,
});
export type BookRow = ReturnType<typeof readRow>;

export type BookPage = PageResult<BookRow> & { queIdList: unknown };

export async function fetchBookPage(path: string, filter: object): Promise<BookPage> {
  const reply = record(await practiceRequest('post', path, filter));
  if (!Array.isArray(reply.records)) throw new Error();
  return { ...readPage(reply, readRow), queIdList: reply.queIdList };
}

async function fetchOutline(id: number): Promise<unknown[]> {
  const { queType } = record(await practiceRequest('get', `/api/exam/queType/getById/${id}`));
  if (!Array.isArray(queType)) throw new Error();
  return list(queType);
}

const chapterLists = { 管综逻辑: 12, 管综数学: 13, 经综数学: 14 };

/** Returns the chapters of a subject. The first entry is "全部", which stands for all of them. */
export async function fetchChapterNames({ name }: BankSubject): Promise<string[]> {
  const names = (await fetchOutline(chapterLists[name])).map((chapter) => text(chapter).trim());
  return [...new Set(['全部', ...names.filter(Boolean)])];
}

const readChapter = shape({ chapter: text, children: listOf((child) => text(record(child).section)) });
export type Chapter = ReturnType<typeof readChapter>;

/** Returns the chapters of each subject with the sections or exam points below them. */
export async function fetchChapterTrees(): Promise<Map<BankSubject['name'], Chapter[]>> {
  const trees = await fetchOutline(19);
  return new Map(
    allBankSubjects.map(({ name }, place) => [name, listOf(readChapter)(record(trees[place]).children)]),
  );
}
