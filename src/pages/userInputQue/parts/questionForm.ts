// An own question while the student works on it: on a card of the editing page, or in the details page's layer.
import type { UserPhotoQuestion } from '@/questions/books/ownQuestion';
import type { QuestionTexts } from './inputQueApi';

export interface QuestionForm extends QuestionTexts {
  rightAnswer: string;
  /** As it is shown: one of `subjectChoices`, a stored subject, or empty. */
  subject: string;
  /** Chapter, section and exam point; empty while none is bound. */
  examPoint: string[];
  analysis: string;
  annex: UserPhotoQuestion['annex'];
}

export const sufficiencyChoice = '数学（条充题）';

export const subjectChoices = [
  { text: '数学（单选题）', subject: '数学', queType: '单选题' },
  { text: sufficiencyChoice, subject: '数学', queType: '条充题' },
  { text: '逻辑', subject: '逻辑', queType: '单选题' },
];

export const choiceOf = ({ subject }: QuestionForm) => subjectChoices.find(({ text }) => text === subject);

export const unboundText = '请先将所有题目考点绑定';

export const isUnbound = ({ examPoint }: QuestionForm): boolean => examPoint.length === 0;

export function boundLevels({ examPoint: [chapter = '', section = '', examPoints = ''] }: QuestionForm) {
  return { chapter, section, examPoints };
}
