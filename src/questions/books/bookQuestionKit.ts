// A question in the review of a book: at first only its id, then filled with its body.
import { flag, isRecord, list, listOf, number, record, shape, text } from '@/api/read';
import { randomId } from '@/utils/randomId';
import type { SyncState } from '../answers/answerRecords';
import { isId } from '../bank/figures';
import { isOptionLetter, readQuestion, type BankQuestion } from '../bank/question';
import { recordedSubject } from '../bank/subjects';
import { ownPictures, type OwnPictures } from './ownQuestion';

/** How everybody did on a question before this answer. */
export interface BankStatistics {
  answerNum: number;
  rightNum: number;
  /** In seconds. */
  averageTime: number;
}

export interface BookQuestion extends BankQuestion, OwnPictures, BankStatistics {
  id: string;
  /** Own questions and those of a bank are numbered separately: the id alone does not tell them apart. */
  bookKey: string;
  /** 1 for a question that the student has photographed. */
  isUserInput: 0 | 1;
  /** Its entry in the error book, where the review corrects entries; else empty. */
  errorId: string;
  errorNum: number;
  /** The id under which its answer is reported, so that the service counts a repeated report once. */
  attempt: string;
  syncState: SyncState;
  /** It has left the book, but belongs to a report. */
  removed: boolean;
}

/** The service knows "经综数学" as "数学". */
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

/** The entry with its body. Throws for the body of another question, and for one that can't be judged. */
export function mergeBookQuestion(
  entry: BookQuestion,
  body: unknown,
  withoutKey = '题目答案暂未完善，请返回列表或移除此题',
): BookQuestion {
  if (!isRecord(body) || text(body.id) !== entry.id) throw new Error('题目已删除或暂不可用');
  if (!isOptionLetter(body.rightAnswer)) throw new Error(withoutKey);
  const { id, bookKey, isUserInput, errorId, errorNum, attempt, syncState, removed } = entry;
  const { userAnswer, ifanswer, elapsedMs } = entry;
  return {
    ...readQuestion(body),
    ...ownPictures(isUserInput ? body.annex : undefined),
    ...{ id, bookKey, isUserInput, errorId, errorNum, attempt, syncState, removed },
    ...{ userAnswer, ifanswer, elapsedMs },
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

/** Reads a question from a draft. A report of its answer that was under way can safely be sent again. */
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
