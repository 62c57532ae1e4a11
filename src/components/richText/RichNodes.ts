// Draws the nodes of a rich text as elements.
import { type FunctionalComponent, h, type VNodeArrayChildren } from 'vue';
import { type ElementNode, hasClass, isText, type RichNode, type TextNode } from './nodes';
import RichImage from './RichImage.vue';

interface Props {
  nodes: readonly RichNode[];
  onImage?: ((address: string) => void) | undefined;
}

const isAtomOf = (node: RichNode | undefined, kinds: string[]) =>
  node !== undefined &&
  !isText(node) &&
  kinds.some((kind) => node.children.some((child) => hasClass(child, kind)));

/** A long formula wraps at its zero-width spaces, but must not wrap before a comma or after an opening bracket. */
function goodBreaks(run: readonly RichNode[]): RichNode[] {
  return run.filter(
    (node, index) =>
      !isText(node) ||
      !(isAtomOf(run[index - 1], ['mopen']) || isAtomOf(run[index + 1], ['mpunct', 'mclose'])),
  );
}

function drawElement(node: ElementNode, props: Props) {
  const { name, attrs, children } = node;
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

const closingMarks = /^[，。、；：！？）》」』】]+/;

/**
 * The punctuation that must stay on the last line of this formula. WebKit may break a line after a formula whatever
 * follows it, so the formula keeps room for the marks at its end, and they are drawn into that room.
 */
function marksAfter(formula: RichNode | undefined, next: RichNode | undefined): string {
  const isTypeset = formula && !isText(formula) && formula.children.some((child) => hasClass(child, 'katex'));
  return (isTypeset && isInlineFormula(formula) && closingMarks.exec(textOf(next))?.[0]) || '';
}

const marksStyle = (marks: string) => (marks ? { '--marks': marks.length } : undefined);

function drawText(node: TextNode, before: RichNode | undefined, next: RichNode | undefined) {
  const marks = marksAfter(before, node);
  // A displayed formula ends its line itself, so a typed line break after it would add an empty line.
  const text = isBlockFormula(before) ? node.text.replace(/^ *\n/, '') : node.text;
  // A line does not end with the bracket that opens before a formula.
  const bracket = (isInlineFormula(next) && openingEnd.exec(text)?.[0]) || '';
  return [
    marks && h('span', { class: 'formula-marks', style: marksStyle(marks) }, marks),
    text.slice(marks.length, text.length - bracket.length),
    bracket && h('span', { class: 'formula-end' }, bracket),
  ].filter(Boolean);
}

function draw(nodes: readonly RichNode[], props: Props): VNodeArrayChildren {
  return nodes.flatMap((node, index) => {
    const [before, next] = [nodes[index - 1], nodes[index + 1]];
    if (isText(node)) return drawText(node, before, next);
    if (!isInlineFormula(node)) return [drawElement(node, props)];
    const spaced = {
      'formula-inline': true,
      'spaced-before': hanEnd.test(textOf(before)),
      'spaced-after': hanStart.test(textOf(next)),
    };
    const style = marksStyle(marksAfter(node, next));
    return [h(node.name, { class: spaced, style }, draw(node.children, props))];
  });
}

export const RichNodes: FunctionalComponent<Props> = (props) => draw(props.nodes, props);
RichNodes.props = ['nodes', 'onImage'];
