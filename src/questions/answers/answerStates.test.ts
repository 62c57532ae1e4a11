/*
 * Checks the words on the answer card and the count of right answers in the report. Each row
 * changes an unanswered single-choice question. The two tables differ on purpose: the card prefers
 * the letters, and the report prefers the stored verdict.
 */
import { expect, it } from 'vitest';
import { answerCell, answerState, countedAsRight } from './answerStates';

const question = { userAnswer: '', queType: '单选题' };

it.each([
  ['chosen', { userAnswer: 'B' }, false, '已作答'],
  ['answered with a photo', { queType: '综合题', hasAttachment: true }, false, '已作答'],
  ['still open', { ifanswer: 1 as const, rightAnswer: 'A' }, false, '未作答'],
  ['right', { userAnswer: 'B', rightAnswer: 'B' }, true, '正确'],
  ['wrong', { userAnswer: 'C', rightAnswer: 'B' }, true, '错误'],
  ['left out', { rightAnswer: 'B', recordCorrect: true }, true, '未作答，按错误显示'],
  ['subjective, photo or not', { queType: '写作题', userAnswer: '文', rightAnswer: 'A' }, true, '主观题'],
  [
    'right by the letter, whatever was stored',
    { userAnswer: 'B', rightAnswer: 'B', recordCorrect: false },
    true,
    '正确',
  ],
  ['wrong by the stored verdict, without a letter', { userAnswer: 'B', recordCorrect: false }, true, '错误'],
  [
    'right by the stored verdict, with two letters',
    { userAnswer: 'B', rightAnswer: 'AB', recordCorrect: true },
    true,
    '正确',
  ],
  ['judged by nobody yet', { userAnswer: 'B', rightAnswer: 'AB' }, true, '结果待确认'],
])('a question that is %s', (_, change, reviewed, word) => {
  const changed = { ...question, ...change };
  // The state alone does not decide the word: a left-out question is `wrong` like a wrong answer,
  // and only its empty `userAnswer` selects the longer text.
  expect(answerCell(changed, 0, answerState(changed, reviewed)).word).toBe(word);
});

// In the last row both letters are empty and thus equal, so only the check for an empty answer
// makes the result false.
it.each([
  ['the stored verdict', { userAnswer: 'B', rightAnswer: 'B', recordCorrect: false }, false],
  ['then the letters', { userAnswer: 'B', rightAnswer: 'B' }, true],
  ['and no answer is never right', { userAnswer: '', rightAnswer: '' }, false],
])('counts in the report by %s', (_, change, right) =>
  expect(countedAsRight({ ...question, ...change })).toBe(right),
);
