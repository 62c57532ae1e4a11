// What a first-exam exercise keeps on the phone until the service has it. Stored drafts outlive versions of the app: the
// form changes only together with its version.
import { isRecord, listOf, maybe, number, record, shape, text, type Json } from '@/api/read';
import { photographedAnswers } from '@/questions/answers/answerForms';
import { questionKey } from '@/questions/bank/question';
import { readPhoto } from '@/questions/reexamine/reexamineDraft';
import type { ExerciseQuestion } from './exerciseAnswers';

const version = 1;

export const isExerciseDraft = (stored: unknown): stored is Json =>
  isRecord(stored) && stored.version === version;

export const readExerciseDraft = shape({
  index: number,
  answers: listOf(shape({ key: text, userAnswer: text, attachments: listOf(readPhoto), elapsedMs: number })),
  pendingSubmission: maybe(record),
});
export type ExerciseDraft = ReturnType<typeof readExerciseDraft>;

export function exerciseDraft(questions: ExerciseQuestion[], index: number, pendingSubmission: Json | null) {
  const answers = questions.map((question) => {
    const { userAnswer, attachments, elapsedMs } = question;
    return { key: questionKey(question), userAnswer, attachments, elapsedMs };
  });
  return { version, index, answers, pendingSubmission };
}

/** Each question takes the time and the answer that the draft has for it, if any. */
export const withDraft = (questions: ExerciseQuestion[], { answers }: ExerciseDraft): ExerciseQuestion[] =>
  questions.map((question) => {
    const kept = answers.find(({ key }) => key === questionKey(question));
    if (!kept) return question;
    const { userAnswer, attachments, elapsedMs } = kept;
    const answered = { ...question, userAnswer, attachments };
    return { ...(photographedAnswers.isGiven(answered) ? answered : question), elapsedMs };
  });
