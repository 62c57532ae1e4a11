// Reads the list of stored practices. An invalid count or rate is shown as unknown.
import { readPage, type PageResult } from '@/api/pages';
import { finite, isRecord, list, record, shape, text } from '@/api/read';
import { nested } from '@/utils/json';
import { isId, wholeCount } from '../bank/figures';

/** The `type` of a record for each tab. */
export const REEXAMINE_RECORD_TYPES = { 章节练习: 0, 扫码答题: 1, 真题套卷: 2 } as const;

const shownCount = (value: unknown): number | '—' => wholeCount(value) ?? '—';

const rateUpTo = (most: number) => (value: unknown) => {
  const read = finite(value);
  return read !== undefined && read >= 0 && read <= most ? read : null;
};

const readResult = shape({
  allQueNum: shownCount,
  rightRate: rateUpTo(100),
  /** Only the first section is kept, because the list only needs to know whether there are any. */
  sectionList: (sections) => list(sections).slice(0, 1),
  useTime: text,
});

const readRecord = shape({
  id: text,
  subject: text,
  recordName: text,
  createTime: (time) => text(time) || '—',
  isFinish: finite,
  queNum: shownCount,
  queRate: rateUpTo(1),
  answerResult: (result) => readResult(nested(result)),
});

export type ReexamineRecord = ReturnType<typeof readRecord>;

const normalizeReexamineRecord = (item: unknown): ReexamineRecord | null =>
  isId(record(item).id) ? readRecord(item) : null;

/**
 * Reads a page of a list. Throws an error with the text `failure` if the response is not the requested page. An empty
 * page may come without a list.
 */
export function reexaminePageResult<Item>(
  data: unknown,
  page: number,
  readItem: (item: unknown) => Item,
  failure = '列表数据异常，请重试',
): PageResult<Item> {
  const { records, total, current, pages } = record(data);
  const isListed = Array.isArray(records) || (records === null && finite(total) === 0);
  if (!isListed || finite(current) !== page || wholeCount(pages) === undefined) throw new Error(failure);
  return readPage(data, readItem);
}

/** Records without a valid id are left out. */
export function normalizeReexamineRecordPage(data: unknown, page: number): PageResult<ReexamineRecord> {
  const read = reexaminePageResult(data, page, normalizeReexamineRecord, '记录加载失败，请重试');
  return { ...read, records: read.records.filter((item) => item !== null) };
}

export function normalizeReexamineRecordStats(data: unknown): {
  allQueNum: number;
  avgQueRate: number | null;
} {
  if (!isRecord(data)) throw new Error('统计加载失败，请重试');
  return { allQueNum: wholeCount(data.allQueNum) ?? 0, avgQueRate: rateUpTo(1)(data.avgQueRate) };
}
