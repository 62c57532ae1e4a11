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
  subject: (value) => (value === '管综逻辑' ? value : '管综数学'),
  /** The time in ms that each subject of the test has taken. */
  spent: shape({ 管综数学: number, 管综逻辑: number }),
});
export type FirstSteps = ReturnType<typeof readFirstSteps>;

export type Preferences = Pick<AISupervisorUser, 'nickName' | 'studyIntensity'>;

/** The second item of the questionnaire asks for the study intensity. */
export const preferencesIn = ({ nickName, chosen }: FirstSteps): Preferences => ({
  nickName,
  studyIntensity: (chosen[1] ?? 0) + 1,
});
