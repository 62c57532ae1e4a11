/*
 * Renders the answer card by itself and checks the labels of its cells, their order in sections,
 * the text of its button and where the focus goes. The cells are found by their accessible names,
 * so the verdicts are read as a screen reader would tell them.
 */
import { installStore, openStore } from '@/platform/storage';
import { cleanup, fireEvent, render, screen } from '@testing-library/vue';
import { afterEach, beforeEach, expect, it } from 'vitest';
import PracticeAnswerCard from './PracticeAnswerCard.vue';

// The answer card reads the login from the storage.
beforeEach(async () => installStore(await openStore(crypto.randomUUID())));
afterEach(cleanup);

/**
 * One right, one wrong and one without an answer. The wrong one has `ifanswer` 0, which the card
 * does not take for a verdict: its label says just that it was answered.
 */
const questions = [
  { queType: '单选题', userAnswer: 'A', rightAnswer: 'A', ifanswer: 1 as const },
  { queType: '单选题', userAnswer: 'B', rightAnswer: 'A', ifanswer: 0 as const },
  { queType: '单选题', userAnswer: '', rightAnswer: 'A', ifanswer: 0 as const },
];

const cells = () => screen.getAllByRole('button', { name: /^第/ });
const labels = () => cells().map((cell) => cell.getAttribute('aria-label'));

it('shows the verdict at once on what was scored, and elsewhere only whether there is an answer', () => {
  render(PracticeAnswerCard, { props: { visible: true, questions, instantReview: true } });
  expect(labels()).toEqual(['第1题，正确', '第2题，已作答', '第3题，未作答']);
});

it('sorts the questions into their sections, by their places in the whole list', async () => {
  // The indexes are places in `questions`, so the cells emit 2, 0, 1 in the order shown. A section
  // with an empty title gets no heading.
  const groups = [
    { title: '逻辑', indexes: [2] },
    { title: '', indexes: [0, 1] },
  ];
  const card = render(PracticeAnswerCard, { props: { visible: true, questions, groups } });
  expect(screen.getAllByRole('heading').map((heading) => heading.textContent)).toEqual(['答题卡', '逻辑']);
  for (const cell of cells()) await fireEvent.click(cell);
  expect(card.emitted('select')).toEqual([2, 0, 1].map((index) => [index, undefined]));
});

// An error turns the button into a retry, but in review the way back wins even over an error.
it.each([
  [{ error: '' }, '交卷并查看结果'],
  [{ error: '网络不通' }, '重试交卷'],
  [{ error: '网络不通', review: true }, '返回'],
])('with %j its button says %s', (state, text) => {
  render(PracticeAnswerCard, { props: { visible: true, ...state } });
  expect(screen.getByText(text)).toBeTruthy();
  expect(screen.queryByRole('alert')?.textContent ?? '').toBe(state.error);
});

it('takes the focus while it is open, and gives it back', async () => {
  // The opener has the focus before the card opens, so there is a place to give it back to.
  // `cleanup` does not know this button, hence the removal at the end.
  const opener = document.body.appendChild(document.createElement('button'));
  opener.focus();
  const card = render(PracticeAnswerCard);
  await card.rerender({ visible: true });
  expect(document.activeElement).toBe(screen.getByRole('dialog', { name: '答题卡' }));
  await card.rerender({ visible: false });
  expect(document.activeElement).toBe(opener);
  opener.remove();
});
