// Defines a question in the review of a book. At first, only its id is known, and the rest is added when the question
// is fetched.
import { flag, isRecord, list, listOf, number, record, shape, text } from '@/api/read';
import { randomId } from '@/utils/randomId';
import type { SyncState } from '../answers/answerRecords';
import { isId } from '../bank/figures';
import { isOptionLetter, readQuestion, type BankQuestion } from '../bank/question';
import { recordedSubject } from '../bank/subjects';
import { ownPictures, type OwnPictures } from './ownQuestion';

/** The answers of all students before this one. */
export interface BankStatistics {
  answerNum: number;
  rightNum: number;
  /** The mean time in seconds. */
  averageTime: number;
}

export interface BookQuestion extends BankQuestion, OwnPictures, BankStatistics {
  id: string;
  /**
   * The key of the question. The id alone is ambiguous, because own questions and the bank's questions are numbered
   * separately.
   */
  bookKey: string;
  /** The value is 1 for an own question. */
  isUserInput: 0 | 1;
  /** The id of the question's entry in the error book. It is empty if the review does not correct entries. */
  errorId: string;
  errorNum: number;
  /** The id under which the answer is reported, so that the service counts a repeated report only once. */
  attempt: string;
  syncState: SyncState;
  /** Whether the question was removed from the book. It stays in the report. */
  removed: boolean;
}

/** The service calls "经综数学" "数学". */
export const sentSubject = (subject: string): string => recordedSubject(subject)?.subject ?? subject;

export const unloadedQuestion = (id: string, subject: string, bookKey: string): BookQuestion => ({
  ...readQuestion({ subject: sentSubject(subject), queType: '加载中' }),
  ...ownPictures(),
  id,
  bookKey,
  isUserInput: 0,
  errorId: '',
  errorNum: 0,
  attempt: randomId(),
  answerNum: 0,
  rightNum: 0,
  averageTime: 0,
  syncState: 'idle',
  removed: false,
  isLoaded: false,
});

export const normalizeBookIds = (ids: unknown): string[] => [...new Set(list(ids).map(text).filter(isId))];

export function shuffledBookIds(ids: unknown): string[] {
  const left = normalizeBookIds(ids);
  const drawn: string[] = [];
  while (left.length > 0) drawn.push(...left.splice(Math.floor(Math.random() * left.length), 1));
  return drawn;
}

export const bookQuestions = (ids: unknown, subject: string): BookQuestion[] =>
  normalizeBookIds(ids).map((id) => unloadedQuestion(id, subject, `${subject}:${id}`));

/**
 * Joins a question with its body from the service. Throws if the body belongs to another question or has no right
 * answer.
 */
export function mergeBookQuestion(
  entry: BookQuestion,
  body: unknown,
  withoutKey = '题目答案暂未完善，请返回列表或移除此题',
): BookQuestion {
  if (!isRecord(body) || text(body.id) !== entry.id) throw new Error('题目已删除或暂不可用');
  if (!isOptionLetter(body.rightAnswer)) throw new Error(withoutKey);
  const { id, bookKey, isUserInput, errorId, errorNum, attempt, syncState, removed } = entry;
  const { userAnswer, ifanswer, elapsedMs, studied } = entry;
  return {
    ...readQuestion(body),
    ...ownPictures(isUserInput ? body.annex : undefined),
    ...{ id, bookKey, isUserInput, errorId, errorNum, attempt, syncState, removed },
    ...{ userAnswer, ifanswer, elapsedMs, studied },
    subject: text(body.subject) || entry.subject,
    queType: text(body.queType) || '单选题',
    answerNum: number(body.answerNum),
    rightNum: number(body.rightNum),
    averageTime: number(body.averageTime),
    isLoaded: true,
  };
}

const readBookPart = shape({
  id: text,
  bookKey: text,
  isUserInput: (value) => (flag(value) ? 1 : 0),
  errorId: text,
  errorNum: number,
  attempt: text,
  answerNum: number,
  rightNum: number,
  averageTime: number,
  questionImages: listOf(text),
  analysisImages: listOf(text),
  removed: flag,
});

/**
 * Reads a question from a draft. A report that was interrupted counts as not sent, because it can safely be repeated.
 */
export function readBookQuestion(stored: unknown): BookQuestion {
  const { isLoaded, syncState } = record(stored);
  const isSettled = syncState === 'done' || syncState === 'uncertain';
  return {
    ...readQuestion(stored),
    ...readBookPart(stored),
    isLoaded: isLoaded !== false,
    syncState: isSettled ? syncState : 'idle',
  };
}
