/*
 * Checks how raw question data turns into practice questions and how saved answers are matched to
 * them again. The cases pass in loose values, often JSON text, and then look at the parts, answers
 * or photos that come out. The matching cases share one question list, which stays unchanged
 * because `alignReexamineAnswers` returns copies.
 */
import { expect, it } from 'vitest';
import {
  alignReexamineAnswers,
  answerImages,
  commitReexamImages,
  createReexaminePractice,
  hasReexamineAnswer,
  mergeReexaminePreload,
  normalizeReexamineQuestions,
  partsOf,
  readReexamineQuestion,
  sameReexamineQuestions,
} from './question';

/**
 * The null counts as a sub-question with empty texts, so answers to this question have three
 * entries.
 */
const inParts = { id: 1, queType: '计算分析题', subproblem: '[{}, {}, null]' };

it.each([
  ['{}', '题目数据异常'],
  ['[', '题目数据异常'],
  [[null], '题目数据不完整'],
  [[[]], '题目数据不完整'],
])('does not take %j for questions', (value, words) => {
  expect(() => normalizeReexamineQuestions(value)).toThrow(words);
});

// Missing entries become empty, entries beyond the third are dropped, and plain words give no part
// an answer.
it.each([
  [[{ answerText: 12 }], ['12', '', '']],
  [JSON.stringify(Array.from('abcde', (answerText) => ({ answerText }))), ['a', 'b', 'c']],
  ['words', ['', '', '']],
])('gives each sub-question one answer, from %j', (userAnswer, given) => {
  expect(partsOf(readReexamineQuestion({ ...inParts, userAnswer })).map((part) => part.given)).toEqual(given);
});

it('begins a practice without the answers that its questions came with', () => {
  const loaded = [
    { ...inParts, userAnswer: [{ answerImage: 'a' }] },
    { id: 2, queType: '单选题', userAnswer: 'A' },
  ];
  const questions = createReexaminePractice(JSON.stringify(loaded));
  expect(questions.map(({ userAnswer }) => hasReexamineAnswer(userAnswer))).toEqual([false, false]);
  expect(questions[0]?.photos[0]?.attachments).toEqual([]);
});

it('keeps saved photos in front of new ones, and names only those that were uploaded', () => {
  const question = readReexamineQuestion({
    ...inParts,
    userAnswer: [{ answerImages: ['a', ' b '], answerImage: 'a' }],
  });
  // Only the second photo is done, so "c" joins the saved "a" and "b", which were trimmed and
  // freed of duplicates on reading.
  question.photos[0]?.attachments.push(
    { id: '1', path: '', url: '', status: 'uploading' },
    { id: '2', path: '', url: 'c', status: 'done' },
  );
  commitReexamImages(question);
  expect(answerImages(question.userAnswer[0])).toEqual(['a', 'b', 'c']);
});

const entry = (queId: unknown, queType: string | undefined, userAnswer = '') => ({
  queId,
  queType,
  userAnswer,
});
/**
 * Id 2 occurs under two types, so it identifies a question only together with its type.
 */
const questions = normalizeReexamineQuestions([entry(1, '单选题'), entry(2, '单选题'), entry(2, '论述题')]);

// The ids "1" and 1 give the same key, and the first matching entry wins. An entry that names
// another type is not matched by its id alone.
it.each([
  ['the first of two', [entry('1', '单选题', 'A'), entry(1, '单选题', 'B')], ['A', '', '']],
  ['by its type', [entry(2, '论述题', '文')], ['', '', '文']],
  ['never across types', [entry(1, '多选题', 'AB')], ['', '', '']],
  [
    'without a type only where the id is unique',
    [entry(1, undefined, 'A'), entry(2, undefined, 'B')],
    ['A', '', ''],
  ],
  ['not one of two without a type', [entry(1, undefined, 'A'), entry(1, undefined, 'B')], ['', '', '']],
])('attaches a saved answer: %s', (_, saved, answers) => {
  expect(alignReexamineAnswers(questions, JSON.stringify(saved)).map(({ userAnswer }) => userAnswer)).toEqual(
    answers,
  );
});

// In the second case the lengths agree, but the repeated entry leaves two distinct keys for three
// questions.
it.each([
  [[entry(2, '论述题'), entry('1', '单选题'), entry(2, '单选题')], true],
  [[entry(2, '论述题'), entry(1, '单选题'), entry(1, '单选题')], false],
  [[entry(1, '单选题')], false],
])('tells whether saved answers name the same questions: %#', (saved, isSame) => {
  expect(sameReexamineQuestions(saved, questions)).toBe(isSame);
});

// The key joins type and id, so "1" finds the loaded question, while id 1 of another type stays a
// bare entry.
it('leaves an entry whose question did not come to be fetched later', () => {
  const records = [
    { queId: '1', queType: '计算分析题', errorNum: 3 },
    { queId: 1, queType: '单选题', errorNum: 1 },
  ];
  expect(mergeReexaminePreload(records, [inParts])).toMatchObject([
    { isLoaded: true, errorNum: 3, userAnswer: { length: 3 } },
    { isLoaded: false, errorNum: 1, id: 1 },
  ]);
});
