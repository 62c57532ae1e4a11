// Prepares the report of a practice that was just handed in or of a stored one.
import { finite, isRecord, list, listOf, record, shape, text, type Json } from '@/api/read';
import { nested } from '@/utils/json';
import type { AnswerState } from '../answers/answerStates';
import { percentText } from '../bank/figures';
import {
  correctReexamineAnswer,
  isObjectiveQuestion,
  reexamineTypes,
  type ReexamineQuestion,
} from './question';
import { numberedCell, type CellGroup } from './reexamineAnswers';

/** The result of a practice. Unknown figures stay undefined or null. */
export interface ReportSummary {
  useTime: string;
  allQueNum: number | undefined;
  /** The accuracy in percent. */
  rightRate: number | null;
  sectionList: { section: string; allQueNum: number | undefined; rightRate: string }[];
}

/** Reads a percentage from 0 to 100, with or without its sign. */
export function reportRate(rate: unknown): number | null {
  const read = finite(text(rate).replace(/%$/, ''));
  return read === undefined ? null : Math.min(100, Math.max(0, read));
}

export const reportRateLabel = (rate: unknown): string => percentText(reportRate(rate));

const readSummary = shape({
  useTime: text,
  allQueNum: finite,
  rightRate: reportRate,
  sectionList: listOf(shape({ section: text, allQueNum: finite, rightRate: text })),
});

export const readReportSummary = (answerResult: unknown): ReportSummary => readSummary(nested(answerResult));

/** Returns a picture of the accuracy as a half ring, in the form of a data address. */
export function accuracyGauge(rate: unknown): string {
  const filled = reportRate(rate) ?? 0;
  const arc = 'd="M12 94A82 82 0 0 1 176 94" fill="none" stroke-width="13" stroke-linecap="round"';
  const svg = [
    '<svg xmlns="http://www.w3.org/2000/svg" width="188" height="106" viewBox="0 0 188 106">',
    '<linearGradient id="fill" gradientUnits="userSpaceOnUse" x1="12" x2="176">',
    '<stop stop-color="#FF8D54"/><stop offset="1" stop-color="#FEC206"/></linearGradient>',
    `<path ${arc} stroke="#FFF2CA"/>`,
    filled > 0 ? `<path ${arc} stroke="url(#fill)" pathLength="100" stroke-dasharray="${filled} 100"/>` : '',
    '</svg>',
  ];
  return `data:image/svg+xml;charset=utf-8,${encodeURIComponent(svg.join(''))}`;
}

interface CardRow {
  /** The index of the question in its practice. */
  queNo: number;
  queId: unknown;
  userAnswer: unknown;
  rightAnswer: unknown;
  /** The stored score. */
  ifRight: unknown;
}

/** The answers of a practice, grouped by question type. */
export type DtkJson = Partial<Record<(typeof reexamineTypes)[number]['key'], CardRow[]>>;

/** Groups the entries of a stored `userAns`. Entries of an unknown type are left out. */
function cardOfEntries(entries: Json[]): DtkJson {
  const card: DtkJson = {};
  for (const [queNo, { queType, queId, userAnswer, rightAnswer, ifRight, isRight }] of entries.entries()) {
    const key = reexamineTypes.find(({ title }) => title === queType)?.key;
    if (key) (card[key] ??= []).push({ queNo, queId, userAnswer, rightAnswer, ifRight: ifRight ?? isRight });
  }
  return card;
}

export const cardOfQuestions = (questions: ReexamineQuestion[]): DtkJson =>
  cardOfEntries(
    questions.map(({ queType, id, userAnswer, rightAnswer }) => ({
      queType,
      queId: id,
      userAnswer,
      rightAnswer,
    })),
  );

/** Compares the letters or, if the right ones are unknown, checks for the full stored score. */
function isRight(given: unknown, right: unknown, ifRight: unknown): boolean {
  if (text(right).trim()) return correctReexamineAnswer(given, right);
  return text(given).trim() !== '' && Number(ifRight) === 1;
}

function verdictsOf({ userAnswer, rightAnswer, ifRight }: CardRow) {
  const entries = list(nested(userAnswer));
  if (entries.length === 0 || !entries.every(isRecord))
    return [{ child: undefined, given: userAnswer, isRight: isRight(userAnswer, rightAnswer, ifRight) }];
  return entries.map((entry, child) => ({
    child,
    given: entry.answerText,
    isRight: isRight(entry.answerText, entry.rightAnswer, entry.ifRight ?? entry.isRight ?? ifRight),
  }));
}

/** Groups the cells by question type in a fixed order. The answer card uses the order of the practice instead. */
export function reexamineReportGroups(card: DtkJson = {}): CellGroup[] {
  const groups = reexamineTypes.map(({ title, key }) => ({
    title,
    cells: (card[key] ?? []).flatMap((row, place) =>
      verdictsOf(row).map(({ child, given, isRight }) => {
        const verdict: AnswerState = isRight ? 'correct' : 'wrong';
        const state = isObjectiveQuestion({ queType: title }) ? verdict : 'subjective';
        const cell = numberedCell(title, place, { index: row.queNo, child, state }, text(given) !== '');
        return { ...cell, name: `${cell.name}解析` };
      }),
    ),
  }));
  return groups.filter(({ cells }) => cells.length > 0);
}

interface RecordReport {
  record: Json & { userAns: Json[]; answerResult: ReportSummary };
  card: DtkJson;
  /** The indexes of the objective questions that were answered wrongly. */
  errorIndexes: number[];
  objectiveCount: number;
}

export function buildReexamineRecordReport(stored: unknown): RecordReport {
  if (!isRecord(stored)) throw new Error('报告数据异常');
  const userAns = nested(stored.userAns);
  if (!Array.isArray(userAns) || !userAns.every(isRecord)) throw new Error('报告作答记录缺失');
  const card = cardOfEntries(userAns);
  const cells = reexamineReportGroups(card).flatMap((group) => group.cells);
  const wrong = new Set(cells.filter(({ state }) => state === 'wrong').map(({ index }) => index));
  return {
    record: { ...stored, userAns, answerResult: readReportSummary(stored.answerResult) },
    card,
    errorIndexes: [...wrong].sort((one, other) => one - other),
    objectiveCount: userAns.filter((entry) => isObjectiveQuestion({ queType: text(record(entry).queType) }))
      .length,
  };
}
