// How the questions of a session are answered. The session names its form, and card, report and hand-in all ask that one:
// no page compares letters.
import { text } from '@/api/read';
import { storedPhoto } from '@/components/photos/photos';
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
  /** Takes a tap. "open": more taps may follow; undefined: there is no such option. */
  choose(question: Question, letter: string, child?: number): 'settled' | 'open' | undefined;
  /** The student would miss it. */
  isGiven(question: Question): boolean;
  /** Undefined: nobody can tell here. */
  isRight(question: Question): boolean | undefined;
  /** One, or one for each sub-question. */
  cells(question: Question, isReviewed: boolean): AnswerState[];
  /** Its form in the service's hand-ins, records and drafts. A draft on the phone keeps whole questions. */
  stored(question: Question): unknown;
  restore(question: Question, stored: unknown): void;
  /** The answer, or that of each sub-question. */
  given(question: Question): GivenAnswer[];
  /** Puts an answer in place of that of the question, or of its sub-question `child`. */
  give(question: Question, answer: GivenAnswer, child: number): void;
}

/** One letter of five. */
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

/** Stored work: nothing is taken, and the stored verdict tells what counted, whatever the key says today. */
export const recordedAnswers: AnswerForm<BankQuestion> = {
  ...letterAnswers,
  choose: () => undefined,
  isRight: (question) => question.recordCorrect ?? letterAnswers.isRight(question),
  cells: (question) => [
    answerState(question.recordCorrect === undefined ? question : { ...question, rightAnswer: '' }, true),
  ],
};

export const isUploaded = ({ status, url }: ExamAttachment): boolean => status === 'done' && url !== '';

/** A letter, or photos for a subjective question. Only those that were uploaded count, but all would be missed. */
export const photographedAnswers: AnswerForm<BankQuestion & { attachments: ExamAttachment[] }> = {
  ...letterAnswers,
  choose: (question, letter) => (isSubjective(question) ? undefined : letterAnswers.choose(question, letter)),
  isGiven: (question) => letterAnswers.isGiven(question) || question.attachments.length > 0,
  cells: (question, isReviewed) => [
    answerState({ ...question, hasAttachment: question.attachments.some(isUploaded) }, isReviewed),
  ],
  stored: (question) =>
    isSubjective(question)
      ? question.attachments.filter(isUploaded).map(photoTag).join('')
      : question.userAnswer,
  restore(question, stored) {
    if (isSubjective(question)) question.attachments = photosIn(text(stored));
    else letterAnswers.restore(question, stored);
  },
  given: ({ userAnswer, attachments }) => [{ given: userAnswer, photos: attachments }],
  give(question, { given, photos }) {
    letterAnswers.restore(question, given);
    question.attachments = photos;
  },
};

const photoTag = ({ url }: ExamAttachment): string =>
  `<img src='${url.replaceAll("'", '%27')}' class='wscnph' alt='' width='auto' height='auto' /><br />`;

const photosIn = (html: string): ExamAttachment[] =>
  Array.from(html.matchAll(/<img\s[^<>]*?src=(['"])(https?:\/\/.+?)\1/gi), ([, , url = ''], place) =>
    storedPhoto(url, place),
  );

/** The cells of one question in an overview; those of sub-questions read "3.2". */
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
