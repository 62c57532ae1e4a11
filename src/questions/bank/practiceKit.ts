// What a chapter practice keeps on this phone and hands in. Stored drafts and submissions outlive versions of the app:
// their forms change only together with DRAFT_VERSION.
import { isRecord, list, record, type Json } from '@/api/read';
import { sum } from '@/utils/lists';
import { ownedKey } from '@/utils/ownedKey';
import type { BankQuestion } from './question';
import { bankSubjects, type QuestionBank } from './subjects';

const parameterNames = [
  'courseType',
  'subject',
  'brushType',
  'chapter',
  'section',
  'queTypeId',
  'pageSize',
  'classify',
] as const;

/** What the practice tab asks for. Values travel to the service as they came, so a number stays a number. */
export type PracticeParameters = Partial<Record<(typeof parameterNames)[number], string | number | null>>;

export function readParameters(queinfo: Json): PracticeParameters {
  const parameters: PracticeParameters = {};
  for (const name of parameterNames) {
    const value = queinfo[name];
    if (typeof value === 'string' || typeof value === 'number') parameters[name] = value;
  }
  return parameters;
}

export interface PracticeSubmission {
  sessionId: string;
  subject: string;
  queTypeId: string | number | null;
  answers: { queId: number | string; userAnswer: string; answerTime: number }[];
}

export const DRAFT_VERSION = 1;

/** An unfinished practice, or one whose hand-in was not confirmed. */
export interface PracticeDraft {
  version: typeof DRAFT_VERSION;
  userId: string;
  bank: QuestionBank;
  sessionId: string;
  index: number;
  questions: BankQuestion[];
  pendingSubmission: PracticeSubmission | null;
  savedAt: number;
}

/** What `validDraft` vouches for; everything else is read again before it is used. */
export type StoredDraft = Json &
  Pick<PracticeDraft, 'version' | 'userId' | 'bank' | 'sessionId'> & { questions: Json[] };

export const sessionId = (): string =>
  `practice-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 12)}`;

/** The storage key of a practice. Drafts are found by it, so it must stay the same byte for byte. */
export function draftKey(
  userId: string,
  bank: QuestionBank,
  queinfo: PracticeParameters,
): `qrv:practice:v1:${string}` {
  const { queTypeId, pageSize, courseType, subject, chapter, section, brushType } = queinfo;
  const asked = [queTypeId, pageSize, courseType, subject, chapter, section, brushType].map(
    (value) => value || '',
  );
  return ownedKey('practice:v1', userId, [bank, ...asked]);
}

export function validDraft(value: unknown, userId: string, bank: QuestionBank): value is StoredDraft {
  if (!isRecord(value)) return false;
  const questions = list(value.questions);
  return (
    value.version === DRAFT_VERSION &&
    value.userId === userId &&
    value.bank === bank &&
    typeof value.sessionId === 'string' &&
    questions.length > 0 &&
    questions.every(isTimedQuestion)
  );
}

const isTimedQuestion = (question: unknown): boolean => {
  const { id, elapsedMs } = record(question);
  return (
    (id ?? null) !== null && typeof elapsedMs === 'number' && Number.isFinite(elapsedMs) && elapsedMs >= 0
  );
};

/** Throws while a question is unanswered. */
export function makeSubmission(
  session: string,
  bank: QuestionBank,
  queinfo: PracticeParameters,
  questions: BankQuestion[],
): PracticeSubmission {
  const [first] = questions;
  if (!first || questions.some(({ userAnswer }) => !userAnswer)) throw new Error('请先完成所有题目');
  const seconds = wholeSeconds(questions.map(({ elapsedMs }) => elapsedMs));
  return {
    sessionId: session,
    subject: bank === 'legacy' ? bankSubjects.经综数学.recorded : first.subject,
    queTypeId: queinfo.queTypeId ?? null,
    answers: questions.map(({ id, userAnswer }, index) => ({
      queId: id,
      userAnswer,
      answerTime: seconds[index] ?? 0,
    })),
  };
}

/** Rounds so that the seconds add up to the whole: the largest remainders are rounded up. */
export function wholeSeconds(milliseconds: number[]): number[] {
  const times = milliseconds.map((time) => Math.max(0, time || 0));
  const seconds = times.map((time) => Math.floor(time / 1000));
  const missing = Math.floor(sum(times) / 1000) - sum(seconds);
  const roundedUp = new Set(
    times
      .map((time, index) => ({ index, remainder: time % 1000 }))
      .sort((a, b) => b.remainder - a.remainder)
      .slice(0, missing)
      .map(({ index }) => index),
  );
  return seconds.map((value, index) => value + (roundedUp.has(index) ? 1 : 0));
}

/** A hand-in as it was stored before its confirmation. It is sent again as it stands, so nothing of it is read anew. */
export const isSubmission = (value: unknown): value is PracticeSubmission =>
  isRecord(value) && typeof value.sessionId === 'string' && list(value.answers).length > 0;
