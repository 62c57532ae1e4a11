// The plain nodes that a text from outside becomes. Once made they are shared and never changed.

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
