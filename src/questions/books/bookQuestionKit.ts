// A question in the review of a book: at first only its id, then filled with its body.
import { isRecord, list, number, text } from '@/api/read';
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
  const { id, bookKey, isUserInput, errorId, errorNum, syncState, removed } = entry;
  const { userAnswer, ifanswer, elapsedMs } = entry;
  return {
    ...readQuestion(body),
    ...ownPictures(isUserInput ? body.annex : undefined),
    ...{ id, bookKey, isUserInput, errorId, errorNum, syncState, removed, userAnswer, ifanswer, elapsedMs },
    subject: text(body.subject) || entry.subject,
    queType: text(body.queType) || '单选题',
    answerNum: number(body.answerNum),
    rightNum: number(body.rightNum),
    averageTime: number(body.averageTime),
    isLoaded: true,
  };
}
