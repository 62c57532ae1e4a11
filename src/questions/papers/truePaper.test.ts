/*
 * Checks how the reply for one page is merged into the slots of a past paper, and which arguments
 * name a paper. `first` builds the starting list of 25 slots, the first ten of them loaded. The
 * merge of page 3 and the table of refusals both continue from it.
 */
import { expect, it } from 'vitest';
import { mergeTrueQuestionPage, trueQuestionOptions } from './truePaper';

const ids = (from: number, count: number) =>
  Array.from({ length: count }, (_, place) => ({ id: from + place }));
/**
 * `readPage` demands that `pages` fits `total`, so it is calculated: 25 questions give 3 pages.
 */
const page = (current: number, records: unknown[], total = 25) => ({
  current,
  records,
  total,
  pages: Math.ceil(total / 10),
});
const first = () => mergeTrueQuestionPage([], page(1, ids(1, 10)), 1, 'gzMathActual');

it('fills the slots of one page and leaves the list that it was given as it is', () => {
  const held = first();
  const merged = mergeTrueQuestionPage(
    held,
    page(3, [{ id: 21, score: '3', userAnswer: 'A' }, ...ids(22, 4)]),
    3,
    'gzMathActual',
  );
  expect(held).toEqual(first());
  // Page 3 fills slots 20 to 24, so the ten slots of page 2 stay unloaded in between.
  expect(merged.map(({ isLoaded }) => Number(isLoaded)).join('')).toBe('1111111111000000000011111');
  // The answer "A" in the reply is dropped, because a filled slot keeps its own `userAnswer`.
  expect(merged[20]).toMatchObject({
    id: '21',
    key: 'true:gzMathActual:20',
    subject: '数学',
    queType: '单选题',
    score: 3,
    userAnswer: '',
  });
  expect(mergeTrueQuestionPage([], page(1, [], 0), 1, 'gzMathActual')).toEqual([]);
});

it.each([
  ['no reply', 2, null, '真题列表加载异常'],
  ['501 questions', 2, page(2, ids(11, 10), 501), '真题列表加载异常'],
  ['too few pages', 2, { ...page(2, ids(11, 10)), pages: 2 }, '真题列表加载异常'],
  ['another page', 2, page(1, ids(11, 10)), '真题列表加载异常'],
  ['another total', 2, page(2, ids(11, 10), 26), '试题内容已更新'],
  ['a short page', 3, page(3, ids(21, 4)), '试题内容正在更新'],
  ['a page behind the last', 4, page(4, []), '试题内容正在更新'],
  ['an id with a leading zero', 3, page(3, [{ id: '021' }, ...ids(22, 4)]), '真题题目标识异常'],
  ['an id of another page', 3, page(3, ids(10, 5)), '真题题目标识异常'],
  ['an id twice', 3, page(3, [{ id: 22 }, ...ids(22, 4)]), '真题题目标识异常'],
  ['another order', 1, page(1, ids(1, 10).reverse()), '试题顺序已更新'],
])('refuses %s', (_, asked, reply, words) => {
  // The reversed page passes the check for duplicates, since `taken` starts without the page's own
  // ids. It fails when id 10 meets the slot that holds id 1.
  expect(() => mergeTrueQuestionPage(first(), reply, asked, 'gzMathActual')).toThrow(words);
});

it.each([
  [' 卷一 ', 'jzLogicActual', { timuType: '卷一', subject: 'jzLogicActual' }],
  [' ', 'jzLogicActual', undefined],
  ['卷'.repeat(201), 'jzLogicActual', undefined],
  ['卷一', '逻辑', undefined],
])('reads the arguments %#', (timuType, subject, options) => {
  expect(trueQuestionOptions({ timuType, subject })).toEqual(options);
});
