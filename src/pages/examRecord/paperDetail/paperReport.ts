// Reads and checks the report of a mock exam or a past paper, and groups its questions by the examination's sections.
import { finite, flag, isRecord, list, number, record, shape, text } from '@/api/read';
import { nestedRecord } from '@/questions/papers/paperResult';

/** One answer in the report. Unknown fields are kept for the review. */
interface PaperReportRow {
  /** The question's index in the paper. */
  queNo: number;
  isRight: boolean;
  /** A letter or, for a written question, its photos as HTML. */
  userAnswer: string;
}

const readRows = (rows: unknown): PaperReportRow[] =>
  list(rows)
    .filter(Boolean)
    .map(record)
    .map((row) => ({
      ...row,
      queNo: finite(row.queNo) ?? NaN,
      isRight: flag(row.isRight),
      userAnswer: text(row.userAnswer),
    }));

const readResult = shape({ rightRate: finite, useTime: text });

const readReport = shape({
  /** The id is 0 for a past paper. */
  paperId: number,
  paperName: text,
  examTag: finite,
  isCorrect: finite,
  userGetScore: finite,
  totalScore: finite,
  selectScore: finite,
  /** The score is undefined until the written answers are marked. */
  overallScore: finite,
  zgtScore: finite,
  /** A rank of 0 means that the exam has not been ranked yet. */
  selectRank: number,
  examRank: number,
  examUserNums: number,
  /** 0: score and rank leave the written answers out, because they are not marked. */
  overallIsUp: finite,
  answerResult: (result) => readResult(nestedRecord(result)),
  ansPdf: text,
  mathList: readRows,
  logicList: readRows,
  writeList: readRows,
});

export type PaperReport = Readonly<
  ReturnType<typeof readReport> & { testId: string; queList: PaperReportRow[] }
>;

export const countsChoicesOnly = ({ writeList, overallIsUp }: PaperReport): boolean =>
  writeList.length > 0 && overallIsUp === 0;

export function normalizePaperReport(reply: unknown, testId: string): PaperReport {
  if (!isRecord(reply)) throw new Error('该试卷报告不存在');
  const report = readReport(reply);
  const rows = [...report.mathList, ...report.logicList, ...report.writeList];
  const places = new Set(
    rows.map(({ queNo }) => queNo).filter((queNo) => Number.isInteger(queNo) && queNo >= 0),
  );
  if (places.size < rows.length) throw new Error('报告题号异常，请重新加载');
  return { ...report, testId, queList: rows.sort((one, other) => one.queNo - other.queNo) };
}

export interface PaperReportGroup {
  key: string;
  title: string;
  subject: '数学' | '逻辑' | '写作';
  rows: PaperReportRow[];
  subjective?: true;
}

/** A complete mathematics section has 15 problems, followed by the questions about sufficient conditions. */
const mathGroups = (rows: PaperReportRow[]): PaperReportGroup[] =>
  rows.length < 25
    ? [{ key: 'math', title: '数学', subject: '数学', rows }]
    : [
        { key: 'math-solve', title: '问题求解', subject: '数学', rows: rows.slice(0, 15) },
        { key: 'math-condition', title: '条件充分性判断', subject: '数学', rows: rows.slice(15) },
      ];

export function paperReportGroups(report: PaperReport | undefined): PaperReportGroup[] {
  if (!report) return [];
  const groups: PaperReportGroup[] = [
    ...mathGroups(report.mathList),
    { key: 'logic', title: '逻辑推理', subject: '逻辑', rows: report.logicList },
    { key: 'writing', title: '论证有效性分析', subject: '写作', rows: report.writeList, subjective: true },
  ];
  return groups.filter(({ rows }) => rows.length > 0);
}
