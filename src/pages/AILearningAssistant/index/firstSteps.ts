// What a new member enters before there is a report about her. The phone keeps it until the service has that report.
import { finite, listOf, number, shape, text } from '@/api/read';
import type { AISupervisorUser } from '@/features/supervisor/member';
import { readAnswerTexts } from '@/questions/answers/givenAnswers';

const steps = ['welcome', 'questionnaire', 'invitation', 'test'] as const;

export const readFirstSteps = shape({
  step: (value) => steps.find((step) => step === value) ?? 'welcome',
  /** The position of the questionnaire's current item. */
  place: number,
  nickName: text,
  /** The index of the chosen option, by the position of its item. */
  chosen: listOf(finite),
  /** The chosen letters of the placement test, by question. */
  answers: readAnswerTexts,
  mathMinutes: number,
  /** The time in ms that the current subject had taken at the latest answer. */
  spent: number,
});
export type FirstSteps = ReturnType<typeof readFirstSteps>;

export type Preferences = Pick<AISupervisorUser, 'nickName' | 'studyIntensity'>;

/** The second item of the questionnaire asks for the study intensity. */
export const preferencesIn = ({ nickName, chosen }: FirstSteps): Preferences => ({
  nickName,
  studyIntensity: (chosen[1] ?? 0) + 1,
});
