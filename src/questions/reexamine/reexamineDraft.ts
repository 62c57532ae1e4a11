// The stored draft of a practice. Drafts outlive versions of the app, so a change to their format needs a new version
// number.
import { isRecord, list, number, record, text, type Json } from '@/api/read';
import { readPhoto } from '@/components/photos/photos';
import { readAnswerTexts, type AnswerTexts } from '../answers/givenAnswers';
import { readPeriods } from '../bank/timing';
import { readReexamineQuestion, type ReexamineQuestion } from './question';

export const reexamineDraftVersion = 1;

export interface ReexamineSubmission {
  body: object;
  seconds: number;
}

export interface ReexamineDraft {
  sessionId: string;
  index: number;
  /** The time spent on the practice so far. */
  seconds: number;
  questions: ReexamineQuestion[];
  /** The answers that the service held when this phone began; see `LeavingDraft`. */
  basis: AnswerTexts;
  pendingSubmission: ReexamineSubmission | null;
  savedAt: number;
}

export const isReexamineDraft = (stored: unknown): stored is Json =>
  isRecord(stored) && stored.version === reexamineDraftVersion && list(stored.questions).length > 0;

function readDraftQuestion(value: unknown): ReexamineQuestion {
  const { tab, elapsedMs, studied, isLoaded, photos } = record(value);
  const question = readReexamineQuestion(value);
  return {
    ...question,
    tab: number(tab),
    elapsedMs: number(elapsedMs),
    studied: readPeriods(studied),
    isLoaded: isLoaded !== false,
    photos: question.photos.map((_, child) => ({
      attachments: list(record(list(photos)[child]).attachments).map(readPhoto),
    })),
  };
}

export function readReexamineDraft(stored: Json): ReexamineDraft {
  const { body, seconds } = record(stored.pendingSubmission);
  return {
    sessionId: text(stored.sessionId),
    index: number(stored.index),
    seconds: number(stored.seconds),
    questions: list(stored.questions).map(readDraftQuestion),
    basis: readAnswerTexts(stored.basis),
    pendingSubmission: typeof body === 'object' && body ? { body, seconds: number(seconds) } : null,
    savedAt: number(stored.savedAt),
  };
}
