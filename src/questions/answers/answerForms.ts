// Defines how the questions of a session are answered. Each session chooses an answer form, and the answer card, the
// report and the hand-in all use that form. No page compares letters itself.
import { text } from '@/api/read';
import { storedPhoto } from '@/components/photos/photos';
import { answerPictures, picturesIn } from '@/utils/pictureMarkup';
import {
  isOptionLetter,
  isSubjective,
  optionOf,
  type BankQuestion,
  type ExamAttachment,
} from '../bank/question';
import { answerState, stateWord, type AnswerCell, type AnswerState } from './answerStates';
import type { GivenAnswer } from './givenAnswers';

export interface AnswerForm<Question> {
  /**
   * Handles a tap on an option. The result is "open" if more taps may follow, and undefined if there is no such
   * option.
   */
  choose(question: Question, letter: string, child?: number): 'settled' | 'open' | undefined;
  /** Whether the student has given an answer, even one that is not uploaded yet. */
  isGiven(question: Question): boolean;
  /** The result is undefined if only a teacher can judge the answer. */
  isRight(question: Question): boolean | undefined;
  /** Returns one state for the question, or one for each of its sub-questions. */
  cells(question: Question, isReviewed: boolean): AnswerState[];
  /** Returns the answer in the service's format. A draft on the phone stores whole questions instead. */
  stored(question: Question): unknown;
  restore(question: Question, stored: unknown): void;
  /** Returns one answer for the question, or one for each of its sub-questions. */
  given(question: Question): GivenAnswer[];
  /** Replaces the answer of the question or of its sub-question `child`. */
  give(question: Question, answer: GivenAnswer, child: number): void;
}

/** The answer is one letter from A to E. */
export const letterAnswers: AnswerForm<BankQuestion> = {
  choose(question, letter) {
    if (!isOptionLetter(letter) || !optionOf(question, letter).trim()) return undefined;
    question.userAnswer = letter;
    question.ifanswer = 1;
    return 'settled';
  },
  isGiven: ({ userAnswer }) => userAnswer.trim() !== '',
  isRight(question) {
    const state = answerState(question, true);
    return state === 'correct' || state === 'wrong' ? state === 'correct' : undefined;
  },
  cells: (question, isReviewed) => [answerState(question, isReviewed)],
  stored: ({ userAnswer }) => userAnswer,
  restore(question, stored) {
    question.userAnswer = text(stored);
    question.ifanswer = question.userAnswer ? 1 : 0;
  },
  given: ({ userAnswer }) => [{ given: userAnswer, photos: [] }],
  give: (question, { given }) => letterAnswers.restore(question, given),
};

/**
 * The answers of stored work can't be changed. The stored verdict decides, even if the question's right answer has
 * changed since.
 */
export const recordedAnswers: AnswerForm<BankQuestion> = {
  ...letterAnswers,
  choose: () => undefined,
  isRight: (question) => question.recordCorrect ?? letterAnswers.isRight(question),
  cells: (question) => [
    answerState(question.recordCorrect === undefined ? question : { ...question, rightAnswer: '' }, true),
  ],
};

export const isUploaded = ({ status, url }: ExamAttachment): boolean => status === 'done' && url !== '';

/**
 * The answer is a letter or, for a written question, photos. Only uploaded photos are handed in, but the others count
 * as given, too.
 */
export const photographedAnswers: AnswerForm<BankQuestion & { attachments: ExamAttachment[] }> = {
  ...letterAnswers,
  choose: (question, letter) => (isSubjective(question) ? undefined : letterAnswers.choose(question, letter)),
  isGiven: (question) => letterAnswers.isGiven(question) || question.attachments.length > 0,
  cells: (question, isReviewed) => [
    answerState({ ...question, hasAttachment: question.attachments.some(isUploaded) }, isReviewed),
  ],
  stored: (question) =>
    isSubjective(question)
      ? answerPictures(question.attachments.filter(isUploaded).map(({ url }) => url))
      : question.userAnswer,
  restore(question, stored) {
    if (isSubjective(question)) question.attachments = picturesIn(text(stored)).map(storedPhoto);
    else letterAnswers.restore(question, stored);
  },
  given: ({ userAnswer, attachments }) => [{ given: userAnswer, photos: attachments }],
  give(question, { given, photos }) {
    letterAnswers.restore(question, given);
    question.attachments = photos;
  },
};

/** Returns the cells of one question for the answer card and the report. Sub-questions are numbered like "3.2". */
export function cellsOf<Question>(
  form: AnswerForm<Question>,
  question: Question,
  index: number,
  isReviewed: boolean,
): AnswerCell[] {
  const states = form.cells(question, isReviewed);
  return states.map((state, child) => ({
    index,
    state,
    word: stateWord(state, form.isGiven(question)),
    ...(states.length > 1 && { child, label: `${index + 1}.${child + 1}` }),
  }));
}
