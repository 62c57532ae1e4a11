// Loads the questions of a past paper page by page. The list has a slot for every question, and each page fills ten of
// them.
import { finite, isRecord, number, record, text } from '@/api/read';
import { isId } from '../bank/figures';
import { changeCollected } from '../bank/practiceApi';
import { readQuestion, type BankQuestion, type ExamAttachment } from '../bank/question';
import { isTrueSubjectCode, trueSubject, type TrueSubjectCode } from './trueSubjects';

export const TRUE_PAGE_SIZE = 10;
export const mostQuestions = 500;
export const longestName = 200;

export interface TrueQuestionOptions {
  /** The name of the paper. */
  timuType: string;
  subject: TrueSubjectCode;
}

export const invalidOptions = '真题参数无效，请返回列表重新进入';

/** Returns undefined if the arguments name no paper. */
export function trueQuestionOptions({
  timuType,
  subject,
}: Record<string, unknown>): TrueQuestionOptions | undefined {
  const name = text(timuType).trim();
  return name && name.length <= longestName && isTrueSubjectCode(subject)
    ? { timuType: name, subject }
    : undefined;
}

export interface TrueQuestionItem extends BankQuestion {
  /** The key stays the same when the slot is filled. The id is empty until then. */
  key: string;
  /** The points for a right answer. */
  score: number;
  attachments: ExamAttachment[];
}

const truePlaceholders = (total: number, code: TrueSubjectCode): TrueQuestionItem[] =>
  Array.from({ length: total }, (_, position) => ({
    ...readQuestion({ subject: trueSubject(code), queType: '加载中' }),
    key: `true:${code}:${position}`,
    score: 0,
    attachments: [],
    isLoaded: false,
  }));

function readPage(reply: unknown, page: number): { records: unknown[]; total: number } {
  const { records, total: told, pages, current } = record(reply);
  const total = finite(told) ?? NaN;
  const isCounted = Number.isInteger(total) && total >= 0 && total <= mostQuestions;
  const isAsked = finite(pages) === Math.ceil(total / TRUE_PAGE_SIZE) && (number(current) || page) === page;
  if (!Array.isArray(records) || !isCounted || !isAsked) throw new Error('真题列表加载异常，请重新加载');
  return { records, total };
}

function filled(slot: TrueQuestionItem, sent: unknown): TrueQuestionItem {
  const question = readQuestion(sent);
  const { key, userAnswer, ifanswer, elapsedMs, studied, attachments } = slot;
  return {
    ...question,
    key,
    userAnswer,
    ifanswer,
    elapsedMs,
    studied,
    attachments,
    id: String(question.id),
    subject: question.subject || slot.subject,
    queType: question.queType || '单选题',
    score: number(record(sent).score),
    isLoaded: true,
  };
}

/**
 * Returns a new list in which this page's questions fill their slots. The first page creates the slots. Throws if the
 * response does not match the list, because the answers would then be scored against the wrong questions.
 */
export function mergeTrueQuestionPage(
  held: readonly TrueQuestionItem[],
  reply: unknown,
  page: number,
  code: TrueSubjectCode,
): TrueQuestionItem[] {
  const { records, total } = readPage(reply, page);
  if (held.length > 0 && held.length !== total) throw new Error('试题内容已更新，请返回列表重新进入');
  const start = TRUE_PAGE_SIZE * (page - 1);
  const slots = held.length > 0 ? held : truePlaceholders(total, code);
  const [before, own, after] = [
    slots.slice(0, start),
    slots.slice(start, start + TRUE_PAGE_SIZE),
    slots.slice(start + TRUE_PAGE_SIZE),
  ];
  if (records.length !== own.length || (page > 1 && own.length === 0)) {
    throw new Error('试题内容正在更新，请稍后重新加载');
  }

  const taken = new Set([...before, ...after].map(({ id }) => id));
  const merged = own.map((slot, place) => {
    const sent = records[place];
    const id = isRecord(sent) ? text(sent.id) : '';
    if (!isId(id) || taken.has(id)) throw new Error('真题题目标识异常，请返回列表刷新');
    taken.add(id);
    if (!slot.isLoaded) return filled(slot, sent);
    if (slot.id !== id) throw new Error('试题顺序已更新，请返回列表重新进入');
    return slot;
  });
  return [...before, ...merged, ...after];
}

export const changeTrueCollected = (question: BankQuestion, userOpenid: string): Promise<void> =>
  changeCollected('new', question, userOpenid, '收藏操作未确认，请稍后检查');
