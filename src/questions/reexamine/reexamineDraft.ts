// An unfinished practice as it lies on the phone. Stored drafts outlive versions of the app: the form changes only
// together with its version.
import { isRecord, list, number, record, text, type Json } from '@/api/read';
import type { Photo } from '@/components/photos/photos';
import { comparableAnswer, type ComparableAnswers } from '../session/leavingDraft';
import { partsOf, readReexamineQuestion, reexamineQuestionKey, type ReexamineQuestion } from './question';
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
  /** The keys of the answers that differ from the service's. An older draft has none: all that it has answered counts. */
  changed: string[] | undefined;
  pendingSubmission: ReexamineSubmission | null;
}

export const isReexamineDraft = (stored: unknown): stored is Json =>
  isRecord(stored) && stored.version === reexamineDraftVersion && list(stored.questions).length > 0;

/** An upload that was under way has ended with its page. */
export function readPhoto(value: unknown): Photo {
  const { id, path, url } = record(value);
  return { id: text(id), path: text(path), url: text(url), status: url ? 'done' : 'error' };
}

export const readChanged = (keys: unknown): string[] | undefined =>
  Array.isArray(keys) ? list(keys).map(text) : undefined;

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
    changed: readChanged(stored.changed),
    pendingSubmission: typeof body === 'object' && body ? { body, seconds: number(seconds) } : null,
  };
}

const partKey = (question: ReexamineQuestion, child: number) => `${reexamineQuestionKey(question)}:${child}`;

/** Each sub-question counts as an answer of its own. */
export const comparableParts = (questions: ReexamineQuestion[]): ComparableAnswers =>
  new Map(
    questions.flatMap((question) =>
      partsOf(question).map(({ given }, child) => [
        partKey(question, child),
        comparableAnswer(given, question.photos[child]?.attachments ?? []),
      ]),
    ),
  );

/** The draft with the questions as they are now. Only the answers that were changed on this phone replace theirs. */
export function laidOver(questions: ReexamineQuestion[], draft: ReexamineDraft): ReexamineDraft {
  const withAnswer = (question: ReexamineQuestion): ReexamineQuestion => {
    const kept = draft.questions.find((one) => reexamineQuestionKey(one) === reexamineQuestionKey(question));
    if (kept?.subproblem.length !== question.subproblem.length) return question;
    const isChanged = (child: number) =>
      draft.changed?.includes(partKey(kept, child)) ?? reexamineAnswers.isGiven(kept);
    if (question.subproblem.length === 0)
      return isChanged(0) ? { ...question, userAnswer: kept.userAnswer } : question;
    const merged = <Part>(drawn: Part[], own: Part[]) =>
      drawn.map((part, child) => (isChanged(child) ? (own[child] ?? part) : part));
    const userAnswer = merged(subAnswers(question), subAnswers(kept));
    return { ...question, userAnswer, photos: merged(question.photos, kept.photos), tab: kept.tab };
  };
  return { ...draft, questions: questions.map(withAnswer) };
}

const subAnswers = ({ userAnswer }: ReexamineQuestion) => (typeof userAnswer === 'string' ? [] : userAnswer);
