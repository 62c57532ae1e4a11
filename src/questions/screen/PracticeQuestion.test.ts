/*
 * Renders a single question and checks which options it offers, what a tap emits, how the arrow
 * keys are shared with a wide table, and the marks in review. The questions go through
 * `readQuestion` first, so the component gets them in the shape the reader produces, not as raw
 * fields.
 */
import { cleanup, fireEvent, render, screen } from '@testing-library/vue';
import { afterEach, expect, it } from 'vitest';
import PracticeQuestion from './PracticeQuestion.vue';
import { readQuestion } from '../bank/question';

afterEach(cleanup);

/**
 * The options mix numbers, a 0, blanks and a string on purpose. A test overrides just the fields
 * it is about.
 */
const question = (change: object = {}) =>
  readQuestion({
    id: 1,
    question: '1 + 1 = ?',
    selectA: 2,
    selectB: 0,
    selectC: '  ',
    selectD: '0.5',
    rightAnswer: 'A',
    ...change,
  });

const names = () => screen.queryAllByRole('button').map((option) => option.textContent);

it('offers every option that says something, a 0 included', () => {
  render(PracticeQuestion, { props: { question: question() } });
  // The blank C is left out, and D keeps its letter instead of moving up.
  expect(names()).toEqual(['A2', 'B0', 'D0.5']);
});

it('offers the bare letters only where the options stand in a photo', async () => {
  const photographed = question({ selectA: '', selectB: '', selectC: '', selectD: null });
  const view = render(PracticeQuestion, { props: { question: photographed } });
  expect(names()).toEqual([]);
  await view.rerender({ allowEmptyOptions: true });
  expect(names()).toEqual(['A', 'B', 'C', 'D', 'E']);
});

it('tells the tapped letter, and leaves the answer to its host', async () => {
  const view = render(PracticeQuestion, { props: { question: question() } });
  await fireEvent.click(screen.getByRole('button', { name: /^B/ }));
  expect(view.emitted('answer')).toEqual([['B']]);
  // The tap alone presses nothing. The option shows as pressed once the host hands the answer back
  // in `userAnswer`.
  expect(screen.queryByRole('button', { pressed: true })).toBeNull();
  await view.rerender({ question: question({ userAnswer: 'B' }) });
  expect(screen.getByRole('button', { pressed: true }).textContent).toBe('B0');
});

it('scrolls the wide table of a focused option with the arrow keys, and leaves them to the slides at its end', () => {
  const selectA = '<table><tr><td>甲</td><td>乙</td></tr></table>';
  const { container } = render(PracticeQuestion, { props: { question: question({ selectA }) } });
  const table = container.querySelector('.rich-table') ?? expect.unreachable();
  let left = 0;
  // Stands in for layout: the position stays between 0 and 100, as in a table 100 px wider than
  // its frame.
  Object.defineProperty(table, 'scrollLeft', {
    get: () => left,
    set: (to: number) => (left = Math.max(0, Math.min(100, to))),
  });
  /** False when the option has used the key itself. */
  const press = (key: string) =>
    screen
      .getByRole('button', { name: /^A/ })
      .dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  // The position goes 80, then 100, where it is held. The third key moves nothing and so is left
  // to the slides. One step back from 100 gives the 20 expected below.
  expect(['ArrowRight', 'ArrowRight', 'ArrowRight', 'ArrowLeft'].map(press)).toEqual([
    false,
    false,
    true,
    false,
  ]);
  expect(left).toBe(20);
});

it.each([{ review: true }, { disabled: true }])('takes no more answers with %j', async (state) => {
  const view = render(PracticeQuestion, { props: { question: question(), ...state } });
  await fireEvent.click(screen.getByRole('button', { name: /^B/ }));
  expect(view.emitted('answer')).toBeUndefined();
});

it.each([
  ['', ['正确答案 A']],
  ['A', ['正确答案 A']],
  ['B', ['正确答案 A', '选错了 B']],
])('marks in review, after the answer "%s"', (userAnswer, marks) => {
  render(PracticeQuestion, { props: { question: question({ userAnswer }), review: true } });
  // Turns a mark into its alt text and the first character of its button: the mark on 'A2' becomes
  // '正确答案 A'.
  const shown = screen
    .queryAllByRole('img')
    .map((mark) => `${mark.getAttribute('alt') ?? ''} ${mark.closest('button')?.textContent[0] ?? ''}`);
  expect(shown).toEqual(marks);
});
