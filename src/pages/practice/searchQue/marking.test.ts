/*
 * Parses short questions from HTML, marks the searched words in them and compares the result as
 * plain text. The first group covers how words are found in any question, the second how a long
 * logic question is shortened to the place where they stand.
 */
import { describe, expect, it } from 'vitest';
import { isText, type RichNode } from '@/components/richText/nodes';
import { parseHtml } from '@/components/richText/parseHtml';
import { joinLogic, joinss } from './marking';

/** Returns the text as it is shown, with the marked words in 【】. */
const shown = (nodes: readonly RichNode[]): string =>
  nodes
    .map((node) => {
      if (isText(node)) return node.text;
      const inner = shown(node.children);
      // Marked words are recognized by the colour variable in their style, since the nodes carry
      // no other sign of it.
      return node.attrs.style?.includes('--wrong-text') ? `【${inner}】` : inner;
    })
    .join('');

describe('the words of a search', () => {
  it.each([
    ['ab', '<p>已知 AB=ab</p>', '已知 【AB】=【ab】', 'keep the letters of the question'],
    ['(x+1)*[', '<p>求 (x+1)*[2] 的值</p>', '求 【(x+1)*[】2] 的值', 'are taken literally'],
    ['strong', '<p>a <strong style="color:red">b</strong></p>', 'a b', 'are not found in the markup'],
    ['<', '<p>1 &lt; 2</p>', '1 【<】 2', 'are found where the markup writes them otherwise'],
  ])('%s in %s', (words, question, marked) => {
    expect(shown(joinss(parseHtml(question), words))).toBe(marked);
  });

  it('leave a formula whole', () => {
    // The class is what shows that a node is a formula. Its x would match the search, but must
    // stay unmarked.
    const formula = { name: 'span', attrs: { class: 'formula-inline' }, children: parseHtml('x') };
    expect(joinss([formula], 'x')).toEqual([formula]);
  });
});

describe('a logic question', () => {
  const filler = (length: number) => '甲'.repeat(length);

  // The limit counts the end of the words: 58 + 2 = 60 is still shown whole, while 59 + 2 = 61 is
  // cut. The place is looked up with exact capitals, so AB at 70 is not located and nothing is
  // cut, but the marking ignores case and still shows it as typed.
  it.each([
    ['is shown whole when the words end with its 60th character', 'ab', 58, 'ab', `${filler(58)}【ab】乙`],
    ['begins at words that stand further on', 'ab', 59, 'ab', '...【ab】乙'],
    ['shows the words as they were typed', 'ab', 0, 'AB', '【ab】乙'],
    ['is shown whole when only other capitals stand further on', 'ab', 70, 'AB', `${filler(70)}【ab】乙`],
  ])('%s', (_, words, place, found, marked) => {
    const question = `<p>${filler(place)}</p><p><em>${found}</em>乙</p>`;
    expect(shown(joinLogic(parseHtml(question), words))).toBe(marked);
  });

  it('loses what stands before the words, pictures too, and keeps what follows', () => {
    const picture = '<img src="https://example.com/a.png">';
    const question = parseHtml(`${picture}<p>${filler(70)}</p><p>那么${picture}</p>`);
    const cut = joinLogic(question, '那么');
    expect(shown(cut)).toBe('...【那么】');
    // Pictures have no text and do not appear in `shown`, so they are counted in the nodes. Only
    // the one after the words is left.
    expect(JSON.stringify(cut).match(/a\.png/g)).toHaveLength(1);
  });
});
