/*
 * Checks how AI answers and typed texts become HTML: which stretches count as formulas, what
 * markdown may touch, and which markup survives.
 */
import { render } from '@testing-library/vue';
import { expect, it } from 'vitest';
import { answerBlocks } from './answerBlocks';
import AnswerText from './AnswerText.vue';
import TypedText from './TypedText.vue';

it.each([
  [String.raw`\(a_1*b_1*c\)`, String.raw`<p>\(a_1*b_1*c\)</p>`],
  ['$a<b>c$', '<p>$a&lt;b&gt;c$</p>'],
  ['$$\nx\n\n- y\n$$', '<p>$$\nx\n\n- y\n$$</p>'],
  ['**求效率：**甲', '<p><strong>求效率：</strong>甲</p>'],
])('keeps formulas away from markdown, and reads bold type in Chinese: %j', (text, html) => {
  expect(answerBlocks(text).map((block) => block.trim())).toEqual([html]);
});

it('leaves earlier blocks unchanged while an answer grows, and holds back an unfinished formula', () => {
  const [heading, list] = answerBlocks('# 解\n\n1. $a$\n2. $b$');
  // The unclosed `$$\frac{1` is held back, so the new paragraph holds only 所以, and the first two
  // blocks are the same strings as before.
  expect(answerBlocks('# 解\n\n1. $a$\n2. $b$\n\n所以 $$\\frac{1', true)).toEqual([
    heading,
    list,
    '<p>所以</p>\n',
  ]);
});

// The number is the count of formulas expected. In "$20 or $30" the stretch between the dollars
// ends with a space and has a digit after it, so only `$a$` counts there.
it.each([
  ['门票$20，学生$10', 0],
  ['20$, 30$', 0],
  ['一张$5，两张$8，解 $x+1=3$ 得 $x$', 2],
  ['tickets cost $20 or $30, and $a$ is new', 1],
  [String.raw`$S_{阴影}=\frac{1}{2}$，\(甲\)，$$乙$$`, 3],
  [String.raw`$\text{若 $x>0$}$ 而 \$5`, 1],
])('typesets the formulas of a typed text, but no prices: %s', (text, count) => {
  const { container } = render(TypedText, { props: { text } });
  expect(container.querySelectorAll('.formula-inline, .formula-block')).toHaveLength(count);
  // A text without formulas must come out character for character.
  if (count === 0) expect(container.textContent).toBe(text);
});

it('draws nothing active from an answer, and shows typed markup as text', () => {
  const text = '<img src="x" onerror="alert(1)"><script>alert(2)</script>\n\n<b>粗</b> &amp;';
  const answer = render(AnswerText, { props: { text } }).container;
  expect(answer.innerHTML).not.toContain('alert');
  // Harmless markup in an answer still works, while the typed text below keeps even its `&amp;` as
  // written.
  expect(answer.querySelector('b')?.textContent).toBe('粗');
  expect(render(TypedText, { props: { text } }).container.textContent).toBe(text);
});
