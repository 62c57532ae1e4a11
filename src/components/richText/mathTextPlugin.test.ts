import { beforeAll, describe, expect, it } from 'vitest';
import { findFormulas } from './formulas';
import { mathTextPlugin, wrapAtoms } from './mathTextPlugin';
import { type ElementNode, hasClass, isText, type RichNode, textNode } from './nodes';
import { loadTypesetter, typeset } from './typesetter';

/** The text with each formula between marks: ‹in a line›, «displayed». */
function marked(text: string): string {
  let shown = '';
  let at = 0;
  for (const { start, end, source, displayMode } of findFormulas(text)) {
    shown += text.slice(at, start) + (displayMode ? `«${source}»` : `‹${source}›`);
    at = end;
  }
  return shown + text.slice(at);
}

describe('the formulas of a text', () => {
  it.each([
    ['设$x^2$，则', '设‹x^2›，则'],
    ['$$x$$', '«x»'],
    [String.raw`\(a\)与\[b\]`, '‹a›与«b»'],
    // Nothing between the delimiters is no formula, a blank is one.
    ['$$$$', '$$$$'],
    ['$ $', '‹ ›'],
    // An odd number of backslashes escapes.
    [String.raw`\$5与$x$`, String.raw`\$5与‹x›`],
    [String.raw`\\$x$`, String.raw`\\‹x›`],
    [String.raw`\\(x\)`, String.raw`\\(x\)`],
    // Braces hide a closer, escaped ones don't.
    ['${a$b}c$', '‹{a$b}c›'],
    [String.raw`$\{a$b`, String.raw`‹\{a›b`],
    [String.raw`$\frac{1$与\(x\)`, String.raw`$\frac{1$与‹x›`],
    // A "$" beside another one closes nothing that a single one opened.
    ['$a$$b$', '‹a$$b›'],
    ['$$a$', '$$a$'],
    // What stays open leaves the rest of the text to others; after a closer the search starts anew.
    [String.raw`\(a，$b$`, String.raw`\(a，‹b›`],
    [String.raw`$$\$$$$b$`, String.raw`«\$»‹b›`],
    // Encoded twice; the parser has decoded everything else.
    ['$a&amp;b<c$', '‹a&b<c›'],
  ])('%s', (text, formulas) => {
    expect(marked(text)).toBe(formulas);
  });
});

describe('the plug-in', () => {
  const parse = (text: string, editable = false): RichNode => {
    const node = textNode(text);
    mathTextPlugin.onParse(node, { options: { editable } });
    return node;
  };

  it('puts the formulas between the pieces of the text', () => {
    const node = parse('设$x$与$$y$$');
    expect(node).toMatchObject({
      name: 'span',
      attrs: {},
      children: [
        textNode('设'),
        { attrs: { class: 'formula-inline' } },
        textNode('与'),
        { attrs: { class: 'formula-block' } },
      ],
    });
    expect(node).not.toHaveProperty('text');
  });

  it('leaves a text alone that is being edited or has no formula', () => {
    expect(parse('设$x$', true)).toEqual(textNode('设$x$'));
    expect(parse('共$5')).toEqual(textNode('共$5'));
  });
});

describe('a typeset formula', () => {
  beforeAll(loadTypesetter);

  const find = (nodes: readonly RichNode[], name: string): ElementNode[] =>
    nodes.flatMap((node) => (isText(node) ? [] : hasClass(node, name) ? [node] : find(node.children, name)));
  const classOf = (node: RichNode) => (isText(node) ? node.text : (node.attrs.class ?? '').split(' ').at(-1));

  it('may break between its atoms, each of which keeps the space after it', () => {
    const formula = wrapAtoms(typeset('a,b=c', { displayMode: false }));
    expect(find(formula, 'formula-wrap')).toHaveLength(1);
    const [run] = find(formula, 'base');
    expect(run?.children.map(classOf)).toEqual([
      'strut',
      ...[
        '\u200B',
        'formula-atom',
        '\u200B',
        'formula-atom',
        '\u200B',
        'formula-atom',
        '\u200B',
        'formula-atom',
      ],
    ]);
    const [, comma] = find(formula, 'formula-atom');
    expect(comma?.children.map(classOf)).toEqual(['mpunct', 'mspace']);
  });

  it('shows its source where it is no TeX, and takes displayed commands in a line', () => {
    expect(typeset('a}', { displayMode: false })).toEqual([textNode('a}')]);
    const source = String.raw`\begin{align}a&=b\end{align}`;
    expect(find(typeset(source, { displayMode: false }), 'katex-display')).toHaveLength(1);
  });
});
