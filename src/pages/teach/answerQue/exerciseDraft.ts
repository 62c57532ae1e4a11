// What a first-exam exercise keeps on the phone until the service has it. Stored drafts outlive versions of the app: the
// form changes only together with its version.
import { isRecord, listOf, maybe, number, record, shape, text, type Json } from '@/api/read';
import { photographedAnswers } from '@/questions/answers/answerForms';
import { questionKey } from '@/questions/bank/question';
import { readChanged, readPhoto } from '@/questions/reexamine/reexamineDraft';
import { comparableAnswer, type ComparableAnswers } from '@/questions/session/leavingDraft';
import type { ExerciseQuestion } from './exerciseAnswers';

const version = 1;

export const isExerciseDraft = (stored: unknown): stored is Json =>
  isRecord(stored) && stored.version === version;

export const readExerciseDraft = shape({
  index: number,
  answers: listOf(shape({ key: text, userAnswer: text, attachments: listOf(readPhoto), elapsedMs: number })),
  /** The keys of the answers that differ from the service's. An older draft has none: all that it has answered counts. */
  changed: readChanged,
  pendingSubmission: maybe(record),
});
export type ExerciseDraft = ReturnType<typeof readExerciseDraft>;

export const comparableAnswers = (questions: ExerciseQuestion[]): ComparableAnswers =>
  new Map(questions.map((one) => [questionKey(one), comparableAnswer(one.userAnswer, one.attachments)]));

export function exerciseDraft(
  questions: ExerciseQuestion[],
  index: number,
  changed: string[],
  pendingSubmission: Json | null,
) {
  const answers = questions.map((question) => {
    const { userAnswer, attachments, elapsedMs } = question;
    return { key: questionKey(question), userAnswer, attachments, elapsedMs };
  });
  return { version, index, answers, changed, pendingSubmission };
}

/** Each question takes its time from the draft, and its answer if that was changed on this phone or handed in from it. */
export const withDraft = (
  questions: ExerciseQuestion[],
  { answers, changed, pendingSubmission }: ExerciseDraft,
): ExerciseQuestion[] =>
  questions.map((question) => {
    const kept = answers.find(({ key }) => key === questionKey(question));
    if (!kept) return question;
    const { userAnswer, attachments, elapsedMs } = kept;
    const answered = { ...question, userAnswer, attachments };
    const isChanged = changed?.includes(kept.key) ?? photographedAnswers.isGiven(answered);
    return { ...(isChanged || pendingSubmission ? answered : question), elapsedMs };
  });
