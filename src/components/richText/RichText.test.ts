/*
 * Renders the component into a test document and checks the resulting elements, texts and
 * accessible names rather than the nodes behind them. Tests whose result depends on typeset
 * formulas await the typesetter first, so the first render already has it.
 */
import { cleanup, fireEvent, render, screen } from '@testing-library/vue';
import { afterEach, expect, it, vi } from 'vitest';
import { replaceTexts, type RichNode, textNode } from './nodes';
import RichText from './RichText.vue';
import { loadTypesetter } from './typesetter';

// Queries on `screen` search the whole document, so a component left mounted by one test could
// answer the queries of the next.
afterEach(cleanup);

it('draws nothing for an empty text', () => {
  expect(render(RichText, { props: { content: '' } }).container.textContent).toBe('');
});

// A `<b>` makes no line, so the typed breaks of the first text count. The `<p>` and `<br>` of the
// others make their own lines.
it.each([
  ['若a<b\n（1）<b>甲</b>\n（2）$x$', true],
  ['<p>甲</p>\n<p>乙</p>', false],
  ['<span>甲<br>\n乙</span>', false],
])('keeps the line breaks of %j only if it has no tags that make lines', (content, keeps) => {
  const { container } = render(RichText, { props: { content } });
  expect(container.querySelector('.rich-typed') !== null).toBe(keeps);
});

it('draws the punctuation after a formula once, in room that the formula keeps for it', async () => {
  await loadTypesetter();
  const { container } = render(RichText, { props: { content: '设（$x$）。（$y$米' } });
  const formulas = [...container.querySelectorAll<HTMLElement>('.formula-inline')];
  // "）。" follows the first formula, which keeps room for two marks. "米" is no closing mark, so the
  // second formula gets no `--marks`, which reads as an empty string.
  expect(formulas.map(({ style }) => style.getPropertyValue('--marks'))).toEqual(['2', '']);
  expect(container.querySelector('.formula-marks')?.textContent).toBe('）。');
  // With each formula reduced to a box, only the text around it is compared, so a mark that was
  // lost or drawn twice would show.
  for (const formula of formulas) formula.replaceWith('□');
  expect(container.textContent).toBe('设（□）。（□米');
});

it('names the formula of an option in the button that chooses it', async () => {
  await loadTypesetter();
  render({ components: { RichText }, template: '<button>A <RichText content="$x^2$米" /></button>' });
  expect(await screen.findByRole('button', { name: /^A x\^2 ?米$/ })).toBeTruthy();
});

it('hands a tap on a picture to a host that listens, and offers no link', async () => {
  const content = '<a href="https://example.com/a">链接</a><img src="/static/a.png">';
  const onImage = vi.fn();
  const text = render(RichText, { props: { content, onImage } });
  await fireEvent.click(screen.getByRole('button', { name: '查看大图' }));
  // The relative address arrives resolved against the address of the test document.
  expect(onImage.mock.lastCall).toEqual(['http://localhost:3000/static/a.png']);

  // Without a listener the picture must stop being a button. The link is missing in both cases,
  // because `<a>` is parsed into a plain span.
  await text.rerender({ onImage: undefined });
  expect([screen.queryByRole('link'), screen.queryByRole('button')]).toEqual([null, null]);
});

it('says so where a picture is missing', async () => {
  const { container } = render(RichText, { props: { content: '<img src="/static/a.png">' } });
  const picture = container.querySelector('img');
  if (!picture) throw new Error('no picture');
  await fireEvent.error(picture);
  expect(screen.getByText('图片无法显示')).toBeTruthy();
});

it('lets a host mark words, but none within a formula', async () => {
  await loadTypesetter();
  const mark = (nodes: readonly RichNode[]) =>
    replaceTexts(nodes, (text) =>
      text
        .split(/(x)/)
        .map((part) =>
          part === 'x' ? { name: 'b', attrs: {}, children: [textNode(part)] } : textNode(part),
        ),
    );
  const props = { content: '<p>求x，其中$x^2=1$</p>' };
  const marked = render(RichText, { props: { ...props, prepare: mark } });
  expect(marked.container.querySelectorAll('b')).toHaveLength(1);
  expect(marked.container.querySelectorAll('.katex')).toHaveLength(1);
  // Texts share their nodes.
  expect(render(RichText, { props }).container.querySelector('b')).toBe(null);
});
