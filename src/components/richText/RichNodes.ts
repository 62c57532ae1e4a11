// Draws the nodes of a rich text as elements.
import { type FunctionalComponent, h, type VNodeArrayChildren } from 'vue';
import { type ElementNode, hasClass, isText, type RichNode } from './nodes';
import RichImage from './RichImage.vue';

interface Props {
  nodes: readonly RichNode[];
  onLink?: ((address: string) => void) | undefined;
  onImage?: ((address: string) => void) | undefined;
}

function drawLink({ attrs, children }: ElementNode, props: Props) {
  const { href = '', ...rest } = attrs;
  const { onLink } = props;
  if (!href || !onLink) return h('span', rest, draw(children, props));
  const open = (event: Event) => {
    event.preventDefault();
    event.stopPropagation();
    onLink(href);
  };
  return h('a', { ...attrs, onClick: open }, draw(children, props));
}

const isAtomOf = (node: RichNode | undefined, kinds: string[]) =>
  node !== undefined &&
  !isText(node) &&
  kinds.some((kind) => node.children.some((child) => hasClass(child, kind)));

/** A long formula goes on in the next line at its zero-width spaces, but not before a comma or after a bracket. */
function goodBreaks(run: readonly RichNode[]): RichNode[] {
  return run.filter(
    (node, index) =>
      !isText(node) ||
      !(isAtomOf(run[index - 1], ['mopen']) || isAtomOf(run[index + 1], ['mpunct', 'mclose'])),
  );
}

function drawElement(node: ElementNode, props: Props) {
  const { name, attrs, children } = node;
  if (name === 'a') return drawLink(node, props);
  if (name === 'img') return h(RichImage, { ...attrs, onOpen: props.onImage });
  const drawn = draw(attrs.class?.startsWith('katex-base') ? goodBreaks(children) : children, props);
  // Browsers may break a line before a comma that follows a formula, unless the end of the formula can't wrap.
  const last = children.at(-1);
  if (attrs.class === 'katex-html' && last && hasClass(last, 'base')) {
    drawn.push(h('span', { class: 'formula-end' }, [drawn.pop()]));
  }
  const element = h(name, attrs, drawn);
  return name === 'table' ? h('div', { class: 'rich-table' }, [element]) : element;
}

const openingEnd = /[（《〈「『【〔“‘([{]$/;
const hanEnd = /\p{Script=Han}$/u;
const hanStart = /^\p{Script=Han}/u;

const textOf = (node: RichNode | undefined) => (node && isText(node) ? node.text : '');
const isInlineFormula = (node: RichNode | undefined) =>
  node !== undefined && !isText(node) && node.attrs.class === 'formula-inline';
const isBlockFormula = (node: RichNode | undefined) => node !== undefined && hasClass(node, 'formula-block');

function draw(nodes: readonly RichNode[], props: Props): VNodeArrayChildren {
  return nodes.flatMap((node, index) => {
    const next = nodes[index + 1];
    if (isText(node)) {
      // A displayed formula ends its line itself, so a typed line break after it would add an empty line.
      const text = isBlockFormula(nodes[index - 1]) ? node.text.replace(/^ *\n/, '') : node.text;
      const bracket = isInlineFormula(next) ? openingEnd.exec(text)?.[0] : undefined;
      // Nor does a line end with the bracket that opens before a formula.
      return bracket ? [text.slice(0, -1), h('span', { class: 'formula-end' }, bracket)] : [text];
    }
    if (!isInlineFormula(node)) return [drawElement(node, props)];
    const spaced = {
      'formula-inline': true,
      'spaced-before': hanEnd.test(textOf(nodes[index - 1])),
      'spaced-after': hanStart.test(textOf(next)),
    };
    return [h(node.name, { class: spaced }, draw(node.children, props))];
  });
}

export const RichNodes: FunctionalComponent<Props> = (props) => draw(props.nodes, props);
RichNodes.props = ['nodes', 'onLink', 'onImage'];
