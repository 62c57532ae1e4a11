// The stored draft of a past paper. Drafts outlive versions of the app, so their key and their format must not change.
import { list, number, record, text } from '@/api/read';
import { readQuestion } from '@/questions/bank/question';
import { readAttachment } from '@/questions/papers/examPaper';
import type { TrueQuestionItem, TrueQuestionOptions } from '@/questions/papers/truePaper';
import { ownedKey } from '@/utils/ownedKey';

const version = 1;

export interface TrueDraft {
  questions: TrueQuestionItem[];
  index: number;
  /** The paper was handed in, but the response may not have arrived. */
  isHandedIn: boolean;
  /**
   * When the hand-in was sent, in ms, if the app was still waiting for its response; otherwise 0. Drafts of earlier versions
   * don't say so.
   */
  awaitedSince: number;
}

export const trueDraftKey = (
  userOpenid: string,
  { subject, timuType }: TrueQuestionOptions,
): `qrv:practice:paper:${string}` => ownedKey('practice:paper', userOpenid, [subject, timuType]);

export const storedTrueDraft = (draft: TrueDraft) => ({ version, ...draft });

export const isTrueDraft = (stored: unknown): stored is object =>
  record(stored).version === version && list(record(stored).questions).length > 0;

function readSlot(stored: unknown): TrueQuestionItem {
  const { key, score, attachments } = record(stored);
  return {
    ...readQuestion(stored),
    key: text(key),
    score: number(score),
    attachments: list(attachments).map(readAttachment),
  };
}

export function readTrueDraft(stored: object): TrueDraft {
  const { questions, index, isHandedIn, awaitedSince } = record(stored);
  return {
    questions: list(questions).map(readSlot),
    index: number(index),
    isHandedIn: isHandedIn === true,
    awaitedSince: number(awaitedSince),
  };
}
