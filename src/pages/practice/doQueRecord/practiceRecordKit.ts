// Reads the lists of finished practices and papers, and prepares the texts that their rows show.
import { usePagedList, type PagedList } from '@/api/pages';
import { finite, isRecord, list, number, record, text } from '@/api/read';
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';
import { isId, toTenths, wholeCount } from '@/questions/bank/figures';
import { mulPrecision } from '@/utils/decimalUtils';
import { formatDuration } from '@/utils/durations';
import { parseJson } from '@/utils/json';

const exam = service(examUrl);

export type RecordKind = 'practice' | 'exam';

export interface RecordRow {
  id: string;
  /** The type and the tag of a paper decide which report it has. */
  examType: number;
  examTag: number;
  title: string;
  date: string;
  icon: string;
  countText: string;
  rateText: string;
  rateClass: 'good' | 'low' | '';
  timeText: string;
}

const sources = {
  practice: { path: '/api/exam/userDoqueRecord/page', title: 'recordName', untitled: '章节练习' },
  exam: { path: '/api/exam/userTest/pageByOpenid', title: 'paperName', untitled: '试卷记录' },
};

const pageSize = 15;
const unknown = '—';

/** Creates the list of a student's records of one kind. */
export const createRecordList = (kind: RecordKind, userOpenid: string): PagedList<RecordRow> =>
  usePagedList(
    async (page) => {
      const path = `${sources[kind].path}/${page}/${pageSize}`;
      return normalizeRecordPage(await exam.get(path, { userOpenid }, { owner: userOpenid }), kind, page);
    },
    { keyOf: ({ id }) => id, size: pageSize },
  );

export function normalizeRecordPage(
  data: unknown,
  kind: RecordKind,
  page: number,
): { records: RecordRow[]; pages: number } {
  const { records, current, pages } = record(data);
  const count = finite(pages) ?? -1;
  // If the service sends a wrong page, the load fails, because a gap in the list would go unnoticed.
  if (!Array.isArray(records) || number(current) !== page || !Number.isInteger(count) || count < 0) {
    throw new Error('记录加载失败，请重试');
  }
  return { records: list(records).flatMap((stored) => normalizeRecord(stored, kind) ?? []), pages: count };
}

export function normalizeRecord(stored: unknown, kind: RecordKind): RecordRow | undefined {
  const { id, examType, examTag, subject, answerResult, useTime, createTime, ...names } = record(stored);
  if (!isId(id)) return undefined;
  const { title, untitled } = sources[kind];
  const report = record(isRecord(answerResult) ? answerResult : parseJson(text(answerResult)));
  const percent = report.objectiveNum === 0 ? undefined : recordPercent(report.rightRate);
  return {
    id: text(id),
    examType: number(examType),
    examTag: number(examTag),
    title: text(names[title]) || untitled,
    date: /^\d{4}[-/]\d\d[-/]\d\d/.exec(text(createTime))?.[0].replaceAll('/', '-') ?? '日期暂无',
    icon: iconOf(kind, subject),
    countText: String(wholeCount(report.allQueNum) ?? unknown),
    rateText: percent === undefined ? unknown : `${toTenths(percent).toFixed(1)}%`,
    rateClass: percent === undefined ? '' : percent >= 60 ? 'good' : 'low',
    timeText: timeText(report.useTime) || timeText(useTime) || timeText(report.elapsedSeconds) || unknown,
  };
}

function iconOf(kind: RecordKind, subject: unknown): string {
  if (kind === 'exam') return '/static/images/trueexam.png';
  return subject === '逻辑' ? '/static/images/logic_icon.png' : '/static/images/math_icon.png';
}

/** Formats a time, which is stored as a text or in seconds. */
function timeText(time: unknown): string {
  const seconds = finite(time);
  if (seconds === undefined) return text(time).trim();
  return seconds >= 0 ? formatDuration(seconds) : '';
}

/** Returns a percentage. Rates are stored as fractions, as percentages, or as texts with "%". */
function recordPercent(rate: unknown): number | undefined {
  const [figure = '', sign] = text(rate).trim().split(/(%)$/);
  const value = finite(figure);
  if (value === undefined || value < 0) return undefined;
  const percent = sign || value > 1 ? value : mulPrecision(value, 100);
  return percent <= 100 ? percent : undefined;
}
