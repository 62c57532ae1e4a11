// Determines how an answer is shown on the answer card and in the report.
import { isOptionLetter, isSubjective, type BankQuestion } from '../bank/question';

export type AnswerState = 'answered' | 'blank' | 'correct' | 'wrong' | 'subjective' | 'unknown';

export type OptionMark = 'selected' | 'correct' | 'wrong' | 'neutral';

/** The fields from which a verdict is derived. Fields that the caller does not know can be left out. */
export type AnsweredQuestion = Pick<BankQuestion, 'userAnswer' | 'queType'> &
  Partial<Pick<BankQuestion, 'rightAnswer' | 'ifanswer' | 'recordCorrect' | 'hasAttachment'>>;

/** A section of the answer card, with its heading and the indexes of its questions. An empty heading is not shown. */
export interface AnswerCardGroup {
  title: string;
  indexes: number[];
}

/**
 * Compares the letters first, and uses the stored verdict only if the right letter is unknown. To prefer the stored
 * verdict, pass a copy of the question without `rightAnswer`.
 */
function verdict(question: AnsweredQuestion): AnswerState {
  const { userAnswer, rightAnswer, recordCorrect } = question;
  if (isSubjective(question)) return 'subjective';
  if (!userAnswer) return 'wrong';
  if (isOptionLetter(rightAnswer)) return userAnswer === rightAnswer ? 'correct' : 'wrong';
  if (recordCorrect !== undefined) return recordCorrect ? 'correct' : 'wrong';
  return 'unknown';
}

export function answerState(question: AnsweredQuestion, reviewed: boolean): AnswerState {
  if (reviewed) return verdict(question);
  return question.userAnswer || question.hasAttachment ? 'answered' : 'blank';
}

const words: Record<AnswerState, string> = {
  answered: '已作答',
  blank: '未作答',
  correct: '正确',
  wrong: '错误',
  subjective: '主观题',
  unknown: '结果待确认',
};

/** One cell of the answer card or of the report. */
export interface AnswerCell {
  /** The index of the question. */
  index: number;
  state: AnswerState;
  /** The state in words, for screen readers. */
  word: string;
  /** The index of the sub-question within its question. */
  child?: number;
  /** Replaces the question's number. */
  label?: string;
  /** The name for screen readers, if the label alone is ambiguous. */
  name?: string;
}

export const stateWord = (state: AnswerState, isGiven: boolean): string =>
  state === 'wrong' && !isGiven ? '未作答，按错误显示' : words[state];

export const answerCell = (question: AnsweredQuestion, index: number, state: AnswerState): AnswerCell => ({
  index,
  state,
  word: stateWord(state, question.userAnswer !== ''),
});

/** Prefers the stored verdict, because the question's right answer may have changed since. */
export const countedAsRight = ({ userAnswer, rightAnswer, recordCorrect }: AnsweredQuestion): boolean =>
  recordCorrect ?? (userAnswer !== '' && userAnswer === rightAnswer);
