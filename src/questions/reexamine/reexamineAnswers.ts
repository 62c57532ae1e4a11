// The answer form of the nine question types, and the states of their options and of their cells on the answer card.
import { grouped } from '@/utils/lists';
import type { AnswerForm } from '../answers/answerForms';
import { stateWord, type AnswerCell, type AnswerState, type OptionMark } from '../answers/answerStates';
import { isOptionLetter, optionOf } from '../bank/question';
import { isPartRight, reexamineQuestionWrong } from './marking';
import {
  answered,
  answerLetters,
  commitReexamImages,
  hasReexamineAnswer,
  isObjectiveQuestion,
  partOf,
  partsOf,
  takesSeveralLetters,
  writePart,
  type Part,
  type ReexamineQuestion,
} from './question';

const isPartGiven = ({ given, images }: Part) => given.trim() !== '' || images.length > 0;

function stateOf(question: ReexamineQuestion, part: Part, isReviewed: boolean): AnswerState {
  if (!isReviewed) return isPartGiven(part) ? 'answered' : 'blank';
  if (!isObjectiveQuestion(question)) return 'subjective';
  return isPartRight(part) ? 'correct' : 'wrong';
}

export const reexamineAnswers: AnswerForm<ReexamineQuestion> = {
  choose(question, letter, child = question.tab) {
    const { asked, given } = partOf(question, child);
    if (!isObjectiveQuestion(question) || !isOptionLetter(letter) || !optionOf(asked, letter).trim())
      return undefined;
    const isOneOfSeveral = takesSeveralLetters(question);
    const toggled = given.includes(letter) ? given.replaceAll(letter, '') : given + letter;
    writePart(question, child, isOneOfSeveral ? answerLetters(toggled) : letter);
    return isOneOfSeveral || question.subproblem.length > 0 ? 'open' : 'settled';
  },
  isGiven: ({ userAnswer, photos }) =>
    hasReexamineAnswer(userAnswer) || photos.some(({ attachments }) => attachments.length > 0),
  isRight: (question) => (isObjectiveQuestion(question) ? !reexamineQuestionWrong(question) : undefined),
  cells: (question, isReviewed) => partsOf(question).map((part) => stateOf(question, part, isReviewed)),
  stored: ({ userAnswer }) => userAnswer,
  restore(question, stored) {
    Object.assign(question, answered(question, stored));
  },
  given: (question) =>
    partsOf(question).map(({ given }, child) => ({
      given,
      photos: question.photos[child]?.attachments ?? [],
    })),
  give(question, { given, photos }, child) {
    writePart(question, child, given);
    if (question.photos[child]) question.photos[child] = { attachments: photos };
    commitReexamImages(question);
  },
};

/** Returns the first objective question or sub-question without an answer. */
export function firstGap(questions: ReexamineQuestion[]): { index: number; child: number } | undefined {
  return questions
    .map((question, index) => ({
      index,
      child: isObjectiveQuestion(question) ? partsOf(question).findIndex((part) => !isPartGiven(part)) : -1,
    }))
    .find(({ child }) => child >= 0);
}

/** Returns the first question and sub-question with a photo that failed to upload. */
export function firstFailedPhoto(
  questions: ReexamineQuestion[],
): { index: number; child: number } | undefined {
  return questions
    .map(({ photos }, index) => ({
      index,
      child: photos.findIndex(({ attachments }) => attachments.some(({ status }) => status === 'error')),
    }))
    .find(({ child }) => child >= 0);
}

/**
 * If several letters can be right, the chosen ones are marked as right or wrong together, and the missing ones are not
 * marked.
 */
export function optionMark(question: ReexamineQuestion, letter: string, isReviewed: boolean): OptionMark {
  const part = partOf(question, question.tab);
  const isChosen = answerLetters(part.given).includes(letter);
  if (!isReviewed) return isChosen ? 'selected' : 'neutral';
  const isRight = takesSeveralLetters(question) ? isChosen && isPartRight(part) : part.right.includes(letter);
  if (isRight) return 'correct';
  return isChosen ? 'wrong' : 'neutral';
}

export interface CellGroup {
  title: string;
  cells: AnswerCell[];
}

/** Builds a cell whose number counts within its question type, such as "3", or "3.2" for a sub-question. */
export function numberedCell(
  title: string,
  place: number,
  cell: Pick<AnswerCell, 'index' | 'child' | 'state'>,
  isGiven: boolean,
): AnswerCell {
  const label = cell.child === undefined ? `${place + 1}` : `${place + 1}.${cell.child + 1}`;
  return { ...cell, label, name: `${title}第${label}题`, word: stateWord(cell.state, isGiven) };
}

/** Groups the answer card by question type, in the order in which the types first occur. */
export function reexamineCardGroups(questions: ReexamineQuestion[], isReviewed: boolean): CellGroup[] {
  const byType = grouped([...questions.entries()], ([, { queType }]) => queType || '题目');
  return byType.map(([title, entries]) => ({
    title,
    cells: entries.flatMap(([index, question], place) =>
      partsOf(question).map((part, at) => {
        const child = question.subproblem.length > 0 ? at : undefined;
        const state = stateOf(question, part, isReviewed);
        return numberedCell(title, place, { index, child, state }, isPartGiven(part));
      }),
    ),
  }));
}
