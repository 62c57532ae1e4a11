// From a text to the nodes that are drawn: cleaned, then typeset. Asked again for the same text, it costs nothing.
import { mathTextPlugin, type Parser } from './mathTextPlugin';
import { isText, type RichNode } from './nodes';
import { parseHtml } from './parseHtml';
import { Recent } from './recent';
import { typesetterReady } from './typesetter';

export interface RichContent {
  readonly nodes: readonly RichNode[];
  readonly hasFormulas: boolean;
}

/** True when one of the texts held a formula. */
function typesetTexts(nodes: readonly RichNode[], parser: Parser): boolean {
  let found = false;
  for (const node of nodes) {
    if (isText(node)) {
      mathTextPlugin.onParse(node, parser);
      found ||= !isText(node);
    } else if (typesetTexts(node.children, parser)) found = true;
  }
  return found;
}

function read(html: string, editable: boolean): RichContent {
  const nodes = parseHtml(html);
  return { nodes, hasFormulas: typesetTexts(nodes, { options: { editable } }) };
}

const readBefore = new Recent<RichContent>(300);

export function richContent(html: string, editable: boolean): RichContent {
  if (editable) return read(html, editable);
  const before = readBefore.get(html);
  if (before) return before;
  const content = read(html, editable);
  if (!content.hasFormulas || typesetterReady()) readBefore.set(html, content);
  return content;
}
