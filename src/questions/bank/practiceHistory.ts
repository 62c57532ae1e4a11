// Reads a stored practice. The record holds the answers, their times and the result, but not the questions. Each
// question is fetched from its bank when it is opened.
import { finite, flag, isRecord, list, number, record, text, type Json } from '@/api/read';
import { CannotOpen, LOGIN_EXPIRED, Refusal } from '@/api/refusal';
import { formatDuration } from '@/utils/durations';
import { parseJson } from '@/utils/json';
import { isId } from './figures';
import { changeCollected, practiceRequest } from './practiceApi';
import { isOwner } from '@/api/user';
import { isOptionLetter, readQuestion, type BankQuestion } from './question';
import { readReport, type PracticeReportData } from './report';
import { recordedSubject } from './subjects';
import { workedMs } from './timing';

export interface HistoryQuestion extends BankQuestion {
  historyKey: string;
  recordCorrect: boolean;
  /** The answer's entry in the record. */
  historyAnswer: Json;
  /** The subject that the bank uses, which may differ from the record's. */
  sourceSubject?: string;
}

export interface PracticeHistory {
  id: number | string;
  subject: string;
  questions: HistoryQuestion[];
  seconds: number;
  report: PracticeReportData;
}

const isGiven = (value: unknown): boolean => value !== undefined && value !== null && value !== '';

/** Returns the stored verdict or, without one, compares the letters. */
function historyCorrect({ ifRight, userAnswer, rightAnswer }: Json): boolean {
  if (isGiven(ifRight)) return flag(ifRight);
  return isOptionLetter(rightAnswer) && userAnswer === rightAnswer;
}

/** Reads a duration such as 185, "3:05" or "3分5秒". */
export function historySeconds(duration: unknown): number | undefined {
  const seconds = finite(duration);
  if (seconds !== undefined) return Math.max(0, seconds);
  const parts = /^(\d+)[:：](\d{1,2})$/.exec(text(duration)) ?? /^(\d+)分\s*(\d+)秒$/.exec(text(duration));
  return parts ? 60 * Number(parts[1]) + Number(parts[2]) : undefined;
}

/** The service sends lists and objects either directly or as JSON text. */
function unpacked(value: unknown): unknown {
  if (typeof value !== 'string') return value;
  const parsed = parseJson(value);
  if (parsed === undefined) throw new Error('练习记录格式异常，请稍后重试');
  return parsed;
}

function readEntry(entry: Json, subject: string, index: number): HistoryQuestion {
  const id = entry.queId ?? entry.id;
  if (!isId(id)) throw new Error('练习记录缺少题目编号');
  return {
    ...readQuestion({ id, subject, queType: '加载中' }),
    userAnswer: text(entry.userAnswer),
    rightAnswer: text(entry.rightAnswer),
    ifanswer: 1,
    elapsedMs: 1000 * Math.max(0, number(entry.answerTime)),
    historyKey: `${subject}:${text(id)}:${index}`,
    recordCorrect: historyCorrect(entry),
    historyAnswer: entry,
    isLoaded: false,
  };
}

/** Reads a fraction, a percentage or a text with "%", and returns a fraction. */
function readRate(rate: unknown): number | undefined {
  const value = Number.parseFloat(text(rate));
  if (Number.isNaN(value)) return undefined;
  const isPercentage = value > 1 || text(rate).includes('%');
  return Math.min(1, Math.max(0, isPercentage ? value / 100 : value));
}

function sectionRate({ allQueNum, rightNum, rightRate }: Json): string {
  const right = finite(rightNum);
  if (number(allQueNum) > 0 && right !== undefined) return ((100 * right) / number(allQueNum)).toFixed(1);
  return text(rightRate).replace('%', '') || '0';
}

export function normalizePracticeHistory(stored: unknown, ownerId: string): PracticeHistory {
  const { id, userOpenid, subject, userAns, answerResult, useTime } = record(stored);
  if (!isRecord(stored) || (isGiven(userOpenid) && userOpenid !== ownerId)) {
    throw new Error('无法查看该练习记录，请返回重新选择');
  }
  const entries = list(unpacked(userAns));
  const summary = unpacked(answerResult ?? {});
  if (entries.length === 0 || !isRecord(summary)) throw new Error('该练习记录暂无答题数据');
  if (typeof subject !== 'string' || !recordedSubject(subject)) {
    throw new Error('该练习记录的题库类型暂不支持');
  }

  const questions = entries.map((entry, index) => readEntry(record(entry), subject, index));
  const answerTimes = workedMs(questions) / 1000;
  const seconds = historySeconds(useTime) ?? historySeconds(summary.useTime) ?? answerTimes;
  const rightNum = finite(summary.rightNum) ?? questions.filter(({ recordCorrect }) => recordCorrect).length;
  const report = readReport({
    ...summary,
    allQueNum: number(summary.allQueNum) || questions.length,
    rightNum,
    rightRate: readRate(summary.rightRate) ?? Math.min(1, Math.max(0, rightNum / questions.length)),
    useTime: typeof summary.useTime === 'string' ? summary.useTime : '',
    sectionList: list(summary.sectionList)
      .map(record)
      .map((section) => ({ ...section, rightRate: sectionRate(section) })),
  });
  if (!report.useTime) report.useTime = formatDuration(seconds);
  return { id: typeof id === 'number' ? id : text(id), subject, questions, seconds, report };
}

/** Fetches a stored practice. If it can't be shown, the error says why. */
export async function fetchPracticeHistory(recordId: unknown, ownerId: string): Promise<PracticeHistory> {
  const id = text(recordId);
  if (!isId(id)) throw new CannotOpen('练习记录编号无效');
  if (!isOwner(ownerId)) throw new Refusal('请登录后查看练习记录', { code: LOGIN_EXPIRED });
  const stored = await practiceRequest('get', `/api/exam/userDoqueRecord/getById/${encodeURIComponent(id)}`);
  if (!isOwner(ownerId)) throw new Error('登录账号已变化，请返回重新进入');
  return normalizePracticeHistory(stored, ownerId);
}

/** Fetches the question from its bank and joins it with the stored answer. */
export async function fetchHistoryQuestion(
  question: HistoryQuestion,
  userOpenid: string,
): Promise<HistoryQuestion> {
  const { id, subject } = question;
  const of = recordedSubject(subject);
  const body =
    of && (await practiceRequest('get', `${of.path}/getQueById`, { queId: id, subject, userOpenid }));
  return mergeHistoryQuestion(question, body);
}

export function mergeHistoryQuestion(question: HistoryQuestion, body: unknown): HistoryQuestion {
  const { id, subject, historyKey, historyAnswer, userAnswer, elapsedMs } = question;
  if (!isRecord(body) || text(body.id) !== String(id)) throw new Error('题目已删除或暂不可用');
  const fromBank = readQuestion(body);
  // The right answer of the time of the practice decides, if it was stored.
  const rightAnswer = isOptionLetter(historyAnswer.rightAnswer)
    ? historyAnswer.rightAnswer
    : fromBank.rightAnswer;
  const isJudged = (historyAnswer.ifRight ?? null) !== null;
  return {
    ...fromBank,
    id,
    subject,
    sourceSubject: fromBank.subject,
    userAnswer,
    rightAnswer,
    ifanswer: 1,
    elapsedMs,
    historyKey,
    recordCorrect: historyCorrect(isJudged ? historyAnswer : { ...historyAnswer, rightAnswer }),
    historyAnswer,
    isLoaded: true,
  };
}

/** The legacy bank uses other names for its subjects, and its collection is sorted by them. */
export const changeHistoryCollected = (question: HistoryQuestion, userOpenid: string): Promise<unknown> =>
  recordedSubject(question.subject)?.bank === 'legacy'
    ? changeCollected(
        'legacy',
        { ...question, subject: question.sourceSubject || question.subject },
        userOpenid,
      )
    : changeCollected('new', question, userOpenid);
