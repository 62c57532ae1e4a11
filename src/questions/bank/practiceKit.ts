// Defines the draft and the request body of a chapter practice. Both outlive versions of the app, so a change to their
// formats needs a new DRAFT_VERSION.
import { isRecord, list, record, type Json } from '@/api/read';
import { sum } from '@/utils/lists';
import { ownedKey } from '@/utils/ownedKey';
import type { BankQuestion } from './question';
import { bankSubjects, type QuestionBank } from './subjects';
import { studiedPeriods, type Period } from './timing';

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

/** The settings of a practice. The values are sent to the service as they came, so a number stays a number. */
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
  studied: Record<string, Period[]>;
}

export const DRAFT_VERSION = 1;

/** The draft of an unfinished practice or of an unconfirmed hand-in. */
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

/** The fields that `validDraft` has checked. All other fields must be read with a reader before use. */
export type StoredDraft = Json &
  Pick<PracticeDraft, 'version' | 'userId' | 'bank' | 'sessionId'> & { questions: Json[] };

export const sessionId = (): string =>
  `practice-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 12)}`;

/** Returns the storage key of a practice. Existing drafts are found by it, so its format must never change. */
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

/** Throws if a question is unanswered. */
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
    studied: studiedPeriods(questions),
  };
}

/**
 * Rounds times to whole seconds whose sum is the total, rounded down. The times with the largest remainders are rounded
 * up.
 */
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

/** A stored hand-in is sent unchanged, so its fields are not read one by one. */
export const isSubmission = (value: unknown): value is PracticeSubmission =>
  isRecord(value) && typeof value.sessionId === 'string' && list(value.answers).length > 0;
