// Checks the stored record of a past paper and turns it into questions. A record holds only answers and points, so
// each question is fetched when it is opened. Old records don't even name their questions; their answers are matched
// with the paper's list by position.
import { finite, flag, isRecord, list, number, record, text, type Json } from '@/api/read';
import { CannotOpen } from '@/api/refusal';
import { isId } from '@/questions/bank/figures';
import { isSubjective, readQuestion, type BankQuestion } from '@/questions/bank/question';
import { longestName, mostQuestions } from '@/questions/papers/truePaper';
import { isTrueSubjectCode, trueBanks, trueSubject, type TrueSubject } from '@/questions/papers/trueSubjects';
import { jsonArg, nested } from '@/utils/json';

const isGiven = (value: unknown): boolean => value !== undefined && value !== null;

function historySubject(named: unknown): TrueSubject | undefined {
  if (isTrueSubjectCode(named)) return trueSubject(named);
  return named === '数学' || named === '逻辑' ? named : undefined;
}

export interface StoredPaper {
  timuType: string;
  subject: TrueSubject;
  answers: unknown[];
  /** The value is 1 once a teacher has marked the written answers. */
  isCorrect: number;
}

interface NamedRecord {
  recordId: string;
  /** The paper's name and subject that the record must have. Each is checked only if it is known. */
  timuType: string;
  subject: TrueSubject | undefined;
}

/**
 * The page's argument has either the id of a record or the answers themselves. `queNo` is the index of the question to
 * open.
 */
export type TrueHistoryParam = { queNo: number } & (NamedRecord | StoredPaper);

export function trueHistoryOptions(param: string | undefined): TrueHistoryParam {
  const invalid = new CannotOpen('真题记录参数无效，请返回报告重新进入');
  const given = jsonArg(param);
  if (given === undefined) throw invalid;
  if (!isRecord(given)) throw new CannotOpen('真题记录参数无效');
  const recordId = text(given.recordId);
  if (isGiven(given.recordId) && !isId(recordId)) throw new CannotOpen('考试记录编号无效');

  const timuType = text(given.timuType).trim();
  const subject = historySubject(given.subject);
  const queNo = finite(given.queNo ?? 0) ?? NaN;
  const isPlace = Number.isInteger(queNo) && queNo >= 0 && queNo < mostQuestions;
  if (timuType.length > longestName || !isPlace) throw invalid;
  if (recordId) return { recordId, timuType, subject, queNo };
  const answers = list(given.queList);
  if (!timuType || !subject || answers.length === 0) throw invalid;
  return { timuType, subject, queNo, answers, isCorrect: 1 };
}

export function trueHistoryRecord(reply: unknown, asked: NamedRecord, ownerId: string): StoredPaper {
  const stored = record(reply);
  if (stored.userOpenid !== ownerId || finite(stored.paperId) !== 0 || finite(stored.examTag) !== 2) {
    throw new Error('无法查看该真题记录，请返回报告重新进入');
  }
  const subject = historySubject(stored.subject);
  const timuType = text(stored.paperName).trim();
  const isAsked = (asked.timuType || timuType) === timuType && (asked.subject ?? subject) === subject;
  if (!subject || !timuType || !isAsked) throw new Error('真题记录与试卷不一致，请返回重新选择');

  const parsed = nested(stored.userAns ?? []);
  if (parsed === undefined) throw new Error('真题答题记录格式异常');
  const answers = list(parsed);
  if (answers.length === 0 || answers.length > mostQuestions) throw new Error('真题记录暂无答题数据');
  return { timuType, subject, answers, isCorrect: finite(stored.isCorrect) ?? 1 };
}

/** Returns an empty text if the answer names no question. */
function historyAnswerId({ queId, id }: Json): string {
  const named = queId ?? id;
  if (isGiven(named) && !isId(named)) throw new Error('历史题目标识异常，请返回报告重新进入');
  return text(named);
}

export function historyHasIds(answers: unknown[]): boolean {
  if (answers.length > mostQuestions || !answers.every(isRecord)) throw new Error('真题记录暂无有效答题数据');
  const named = answers.filter(historyAnswerId).length;
  if (named > 0 && named < answers.length) throw new Error('历史题目标识不完整，请返回报告重新进入');
  return named > 0;
}

export interface TrueHistoryRow extends BankQuestion {
  key: string;
  /** The photos of a written answer and the teacher's remark, both as HTML. */
  recordAnswerHtml: string;
  teacherEvaluation: string;
  recordScore: number | undefined;
  historyHasTime: boolean;
  recordAnswer: Json;
}

/**
 * Returns the verdict of the time of the exam. An answer that earned points was right, even if the right letter has
 * changed since.
 */
function verdictOf({ score, isRight }: Json): boolean | undefined {
  const points = finite(score);
  if (points !== undefined) return points > 0;
  return typeof isRight === 'boolean' ? isRight : undefined;
}

function rowOf(answer: Json, listed: Json, subject: TrueSubject): TrueHistoryRow {
  const id = historyAnswerId(answer) || historyAnswerId(listed);
  if (!id) throw new Error('历史题目标识缺失');
  const told = text(answer.queType) || text(listed.queType) || '单选题';
  // The screens recognise a written question by its type, so an old record's type is corrected here.
  const queType = answer.subject === '写作' && !isSubjective({ queType: told }) ? '写作题' : told;
  const isWritten = isSubjective({ queType });
  const row: TrueHistoryRow = {
    ...readQuestion({ id, queType, subject: isWritten ? '写作' : subject }),
    key: `${isWritten ? 'exam_que_write_logic' : trueBanks[subject].table}:${id}`,
    userAnswer: isWritten ? '' : text(answer.userAnswer),
    recordAnswerHtml: isWritten ? text(answer.userAnswer) : '',
    teacherEvaluation: text(answer.tchEvaluate) || text(answer.remark),
    recordScore: finite(answer.score),
    recordCorrect: isWritten ? undefined : verdictOf(answer),
    elapsedMs: 1000 * Math.max(0, number(answer.answerTime)),
    historyHasTime: isGiven(answer.answerTime),
    recordAnswer: answer,
    isLoaded: false,
  };
  return flag(listed.isLoad) ? mergeTrueHistoryQuestion(row, { id, ...listed }) : row;
}

/**
 * Turns the answers into questions. Answers that name no question are matched with the paper's questions in `listed`,
 * which is possible only if both lists have the same length.
 */
export function trueHistoryRows(
  answers: unknown[],
  subject: TrueSubject,
  listed?: unknown[],
): TrueHistoryRow[] {
  if (listed && listed.length !== answers.length)
    throw new Error('试题数量已变化，旧记录无法安全匹配，请返回报告');
  const rows = answers.map(record).map((answer, position) => {
    if (finite(answer.queNo ?? position) !== position)
      throw new Error('历史题目顺序异常，请返回报告重新进入');
    return rowOf(answer, record(listed?.[position]), subject);
  });
  if (new Set(rows.map(({ key }) => key)).size < rows.length) throw new Error('历史题目标识重复，请返回报告');
  return rows;
}

/** Joins the question from its bank with the answer from the record. */
export function mergeTrueHistoryQuestion(row: TrueHistoryRow, body: unknown): TrueHistoryRow {
  if (!isRecord(body)) throw new Error('该题已删除或暂不可用，可切换其他题目');
  const { id, subject, queType, userAnswer, elapsedMs, recordCorrect, recordAnswer } = row;
  const question = readQuestion(body);
  if (text(question.id) !== id || (question.subject || subject) !== subject) {
    throw new Error('题目数据不匹配，请返回报告重新进入');
  }
  return {
    ...row,
    ...question,
    key: row.key,
    id,
    subject,
    queType,
    userAnswer,
    elapsedMs,
    recordCorrect,
    rightAnswer: text(recordAnswer.rightAnswer) || question.rightAnswer,
    analysis: text(recordAnswer.analysis) || question.analysis,
    isLoaded: true,
  };
}
