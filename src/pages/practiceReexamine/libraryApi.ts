// The requests of the error book and the collection.
import type { PageResult } from '@/api/pages';
import { flag, list, listOf, number, record, shape, text, type Json } from '@/api/read';
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';
import { isId } from '@/questions/bank/figures';
import { chapterCatalogues, type ReexamineCategory } from '@/questions/bank/reexamineSubjects';
import { reexaminePageResult } from '@/questions/reexamine/records';
import { libraries, type LibraryKind } from './libraries';

const exam = service(examUrl);

export const libraryPageSize = 8;

/**
 * The object is posted as it is, so its field names are those that the service receives.
 */
export interface LibraryQuery {
  userOpenid: string;
  courseType: ReexamineCategory;
  subject: string;
  /** An empty text stands for all chapters. */
  chapter: string;
  /**
   * Null stands for all types.
   */
  queType: string | null;
  /**
   * The index in the `rankList` of the library asked. The lists differ: 2 is 做错次数多 in the error
   * book, but 知识点顺序 in the collection.
   */
  rank: number;
}

const readRow = shape({
  id: (id) => (typeof id === 'number' ? id : text(id)),
  queType: text,
  subject: text,
  question: text,
  examPoints: text,
  errorNum: number,
  /** The answer is passed on unchanged. */
  userAnswer: (answer) => answer,
});
export type LibraryRow = ReturnType<typeof readRow>;

/**
 * Rows without a usable id are dropped after reading, so a page can hold fewer than eight records
 * without being the last.
 */
export async function fetchLibraryPage(
  kind: LibraryKind,
  page: number,
  query: LibraryQuery,
): Promise<PageResult<LibraryRow>> {
  const path = `${libraries[kind].base}/quePage/${page}/${libraryPageSize}`;
  const read = reexaminePageResult(await exam.post(path, query, { owner: query.userOpenid }), page, readRow);
  return { ...read, records: read.records.filter(({ id }) => isId(id)) };
}

/** The response names all questions that match the query in `records`. */
export async function fetchAllQueIds(kind: LibraryKind, query: LibraryQuery): Promise<Json> {
  const options = { owner: query.userOpenid, accepts: (data: unknown) => data !== false };
  return record(await exam.post(`${libraries[kind].base}/getAllQueIdsByItems`, query, options));
}

export async function removeFromLibrary(kind: LibraryKind, row: LibraryRow, owner: string): Promise<void> {
  const entry = { userOpenid: owner, queType: row.queType, subject: row.subject, queId: row.id };
  // A removal counts as done for a true flag or a positive number, so a reply of 0 is a failure.
  const accepts = (data: unknown) => flag(data) || number(data) > 0;
  await exam.get(`${libraries[kind].base}/removeByQueId`, entry, { owner, accepts });
}

/** Returns the chapters of a category by subject. */
export async function getChapterList(category: ReexamineCategory): Promise<Map<string, string[]>> {
  // The three certificate categories share one catalogue, 28.
  const id = category === '考研复试' ? 25 : 28;
  const { queType } = record(await exam.get(`/api/exam/queType/getById/${id}`));
  if (!Array.isArray(queType)) throw new Error('章节数据异常');
  // Subjects and chapters are matched by position alone: the second subject of the catalogue gets
  // the `lists` of the second entry. Both orders must therefore agree.
  const chaptersAt = (place: number) => listOf(text)(record(list(queType)[place]).lists);
  return new Map(chapterCatalogues[id].map((subject, place) => [subject, chaptersAt(place)]));
}
