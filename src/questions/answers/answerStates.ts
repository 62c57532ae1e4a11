// How the answer to one question looks in the overviews: on the answer card and in the report.
import { isOptionLetter, isSubjective, type BankQuestion } from '../bank/question';

export type AnswerState = 'answered' | 'blank' | 'correct' | 'wrong' | 'subjective' | 'unknown';

export type OptionMark = 'selected' | 'correct' | 'wrong' | 'neutral';

/** What a verdict is read from. A host may leave out what it does not know. */
export type AnsweredQuestion = Pick<BankQuestion, 'userAnswer' | 'queType'> &
  Partial<Pick<BankQuestion, 'rightAnswer' | 'ifanswer' | 'recordCorrect' | 'hasAttachment'>>;

/** A section of the answer card: its heading, none when empty, and its questions by their places from 0. */
export interface AnswerCardGroup {
  title: string;
  indexes: number[];
}

/**
 * The right letter decides before a stored verdict does: a host whose stored verdict should win passes a copy
 * without `rightAnswer`.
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

/** One question in an overview. */
export interface AnswerCell {
  /** The question's place from 0. */
  index: number;
  state: AnswerState;
  /** The state for who can't see the colours. */
  word: string;
  /** The place of a sub-question in its question, from 0. */
  child?: number;
  /** In place of the question's number. */
  label?: string;
  /** What a screen reader calls it, where its label alone would not tell it from others. */
  name?: string;
}

export const stateWord = (state: AnswerState, isGiven: boolean): string =>
  state === 'wrong' && !isGiven ? '未作答，按错误显示' : words[state];

export const answerCell = (question: AnsweredQuestion, index: number, state: AnswerState): AnswerCell => ({
  index,
  state,
  word: stateWord(state, question.userAnswer !== ''),
});

/** The report trusts the stored verdict first: it tells what counted, whatever the key says today. */
export const countedAsRight = ({ userAnswer, rightAnswer, recordCorrect }: AnsweredQuestion): boolean =>
  recordCorrect ?? (userAnswer !== '' && userAnswer === rightAnswer);
