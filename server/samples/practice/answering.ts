// How the sample student answers a question.
import { optionLetters, optionOf } from '@/questions/bank/question';
import type { Asked } from '@/questions/reexamine/question';
import type { Question } from '../../exam/banks/banks';
import type { Given } from '../../exam/practice/marking';
import { chance } from '../../chance';

/** Of several right letters one is forgotten, a single one is mistaken; words are the beginning of the reference. */
function answerTo(asked: Asked, isKnown: boolean, luck: number): string {
  const offered = optionLetters.filter((letter) => optionOf(asked, letter));
  if (offered.length === 0)
    return (asked.rightAnswer || asked.analysis).replace(/<.+?>/g, '').split(/[。；]/)[0] ?? '';
  if (isKnown) return asked.rightAnswer;
  if (asked.rightAnswer.length > 1) return asked.rightAnswer.slice(0, -1);
  const right = offered.findIndex((letter) => letter === asked.rightAnswer);
  return offered[(right + 1 + Math.floor((offered.length - 1) * luck)) % offered.length] ?? 'A';
}

/** `skill`: how likely the answer is right. */
export function answered(question: Question, skill: number): Given {
  const answer = (asked: Asked) => answerTo(asked, chance(question.id, 3) < skill, chance(question.id, 4));
  const parts = question.subproblem?.map((asked) => ({ answerText: answer(asked), answerImage: '' }));
  return {
    question,
    letter: parts ? JSON.stringify(parts) : answer(question),
    seconds: Math.round(question.averageTime * (0.6 + 0.8 * chance(question.id, 5))),
  };
}
