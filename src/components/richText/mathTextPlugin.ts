// Typesets the formulas in the texts of a rich text.
import { findFormulas, type Formula } from './formulas';
import { type ElementNode, hasClass, isText, type RichNode, textNode } from './nodes';
import { Recent } from './recent';
import { typeset, typesetterReady } from './typesetter';

export interface Parser {
  options: { editable: boolean };
}

/**
 * Prepares one run of a formula for wrapping. Each atom gets a wrapper, which also holds the space after it. Zero-width
 * spaces between the wrappers let a long formula continue on the next line.
 */
function wrapRun(run: ElementNode): ElementNode {
  const items: RichNode[] = [];
  for (const child of run.children) {
    const last = items.at(-1);
    if (hasClass(child, 'strut')) items.push(child);
    else if (hasClass(child, 'mspace') && last && !isText(last) && hasClass(last, 'formula-atom')) {
      items[items.length - 1] = { ...last, children: [...last.children, child] };
    } else items.push({ name: 'span', attrs: { class: 'formula-atom' }, children: [child] });
  }
  const children = items.flatMap((item, index) =>
    index === 0 || hasClass(item, 'strut') ? [item] : [textNode('\u200B'), item],
  );
  return { ...run, children };
}

export function wrapAtoms(nodes: readonly RichNode[]): RichNode[] {
  return nodes.map((node) => {
    if (isText(node)) return node;
    if (hasClass(node, 'katex-html')) {
      const children = node.children.map((child) =>
        !isText(child) && hasClass(child, 'base') ? wrapRun(child) : child,
      );
      return { ...node, children };
    }
    const attrs = hasClass(node, 'katex')
      ? { ...node.attrs, class: `${node.attrs.class ?? ''} formula-wrap` }
      : node.attrs;
    return { ...node, attrs, children: wrapAtoms(node.children) };
  });
}

const typesetBefore = new Recent<ElementNode>(1000);

function formulaNode({ source, displayMode }: Formula): ElementNode {
  const key = `${displayMode ? '$$' : '$'}${source}`;
  const before = typesetBefore.get(key);
  if (before) return before;
  const node = {
    name: 'span',
    attrs: { class: displayMode ? 'formula-block' : 'formula-inline' },
    children: wrapAtoms(typeset(source, { displayMode })),
  };
  if (typesetterReady()) typesetBefore.set(key, node);
  return node;
}

function become(node: RichNode, element: ElementNode): void {
  Reflect.deleteProperty(node, 'type');
  Reflect.deleteProperty(node, 'text');
  Object.assign(node, element);
}

export const mathTextPlugin = {
  /** Called for every parsed node before it is drawn; changes a text with formulas in place. */
  onParse(node: RichNode, parser: Parser): void {
    if (parser.options.editable || !isText(node)) return;
    const { text } = node;
    const formulas = findFormulas(text);
    if (formulas.length === 0) return;
    const children: RichNode[] = [];
    let at = 0;
    for (const formula of formulas) {
      if (formula.start > at) children.push(textNode(text.slice(at, formula.start)));
      children.push(formulaNode(formula));
      at = formula.end;
    }
    if (at < text.length) children.push(textNode(text.slice(at)));
    become(node, { name: 'span', attrs: {}, children });
  },
};
