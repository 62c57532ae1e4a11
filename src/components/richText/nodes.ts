// The plain nodes into which outside HTML is parsed. They are cached and shared, so they must never be mutated.

export interface TextNode {
  readonly type: 'text';
  readonly text: string;
}

export interface ElementNode {
  readonly name: string;
  readonly attrs: Readonly<Record<string, string>>;
  readonly children: readonly RichNode[];
}

export type RichNode = TextNode | ElementNode;

export const isText = (node: RichNode): node is TextNode => 'type' in node;

export const textNode = (text: string): TextNode => ({ type: 'text', text });

export const hasClass = (node: RichNode, name: string): boolean =>
  !isText(node) && (node.attrs.class ?? '').split(' ').includes(name);

/** Returns a copy of the nodes with each text node replaced. Formulas are left untouched. */
export function replaceTexts(
  nodes: readonly RichNode[],
  replace: (text: string) => readonly RichNode[],
): RichNode[] {
  return nodes.flatMap((node) => {
    if (isText(node)) return replace(node.text);
    // Only formulas have a class.
    return node.attrs.class ? [node] : [{ ...node, children: replaceTexts(node.children, replace) }];
  });
}
