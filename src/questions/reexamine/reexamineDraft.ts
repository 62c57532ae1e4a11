// An unfinished practice as it lies on the phone. Stored drafts outlive versions of the app: the form changes only
// together with its version.
import { isRecord, list, number, record, text, type Json } from '@/api/read';
import type { Photo } from '@/components/photos/photos';
import { readReexamineQuestion, reexamineQuestionKey, type ReexamineQuestion } from './question';
import { reexamineAnswers } from './reexamineAnswers';

export const reexamineDraftVersion = 1;

export interface ReexamineSubmission {
  body: object;
  seconds: number;
}

export interface ReexamineDraft {
  sessionId: string;
  index: number;
  /** Spent on it so far. */
  seconds: number;
  questions: ReexamineQuestion[];
  pendingSubmission: ReexamineSubmission | null;
}

export const isReexamineDraft = (stored: unknown): stored is Json =>
  isRecord(stored) && stored.version === reexamineDraftVersion && list(stored.questions).length > 0;

/** An upload that was under way has ended with its page. */
export function readPhoto(value: unknown): Photo {
  const { id, path, url } = record(value);
  return { id: text(id), path: text(path), url: text(url), status: url ? 'done' : 'error' };
}

function readDraftQuestion(value: unknown): ReexamineQuestion {
  const { tab, isLoaded, photos } = record(value);
  const question = readReexamineQuestion(value);
  return {
    ...question,
    tab: number(tab),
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
    pendingSubmission: typeof body === 'object' && body ? { body, seconds: number(seconds) } : null,
  };
}

/** The draft with the questions as they are now: each takes the answer that the draft has for it, if any. */
export function laidOver(questions: ReexamineQuestion[], draft: ReexamineDraft): ReexamineDraft {
  const given = draft.questions.filter((question) => reexamineAnswers.isGiven(question));
  const withAnswer = (question: ReexamineQuestion): ReexamineQuestion => {
    const kept = given.find((one) => reexamineQuestionKey(one) === reexamineQuestionKey(question));
    if (kept?.subproblem.length !== question.subproblem.length) return question;
    return { ...question, userAnswer: kept.userAnswer, photos: kept.photos, tab: kept.tab };
  };
  return { ...draft, questions: questions.map(withAnswer) };
}
