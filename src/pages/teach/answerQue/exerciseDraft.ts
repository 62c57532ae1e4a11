// The draft of a first-exam exercise, which stays on the phone until the service has its answers. Drafts are still there
// after an update of the app, so change their fields only together with `version`.
import { isRecord, listOf, maybe, number, record, shape, text, type Json } from '@/api/read';
import { readPhoto } from '@/components/photos/photos';
import { readAnswerTexts, type AnswerTexts } from '@/questions/answers/givenAnswers';
import { questionKey, readQuestion } from '@/questions/bank/question';
import type { ExerciseQuestion } from './exerciseAnswers';

const version = 1;

export const isExerciseDraft = (stored: unknown): stored is Json =>
  isRecord(stored) && stored.version === version;

/** The draft stores the key of each question, but not its text. */
const readAnswered = (value: unknown): ExerciseQuestion => {
  const { key, userAnswer, attachments, elapsedMs, studied } = record(value);
  const question = readQuestion({ historyKey: text(key), userAnswer, elapsedMs, studied });
  return { ...question, score: 0, attachments: listOf(readPhoto)(attachments) };
};

export const readExerciseDraft = shape({
  index: number,
  answers: listOf(readAnswered),
  /** The answers that the service held when this phone began; see `LeavingDraft`. */
  basis: readAnswerTexts,
  pendingSubmission: maybe(record),
  savedAt: number,
});
export type ExerciseDraft = ReturnType<typeof readExerciseDraft>;

export function exerciseDraft(
  questions: ExerciseQuestion[],
  index: number,
  basis: AnswerTexts,
  pendingSubmission: Json | null,
) {
  const answers = questions.map((question) => {
    const { userAnswer, attachments, elapsedMs, studied } = question;
    return { key: questionKey(question), userAnswer, attachments, elapsedMs, studied };
  });
  return { version, index, answers, basis, pendingSubmission };
}
