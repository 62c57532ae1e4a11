// Turns a text into the nodes to draw, by sanitising and then typesetting it. The results are cached by text.
import { mathTextPlugin, type Parser } from './mathTextPlugin';
import { isText, type RichNode } from './nodes';
import { parseHtml } from './parseHtml';
import { Recent } from './recent';
import { typesetterReady } from './typesetter';

interface RichContent {
  readonly nodes: readonly RichNode[];
  readonly hasFormulas: boolean;
  /** The text has no tags that make lines, so it is taken as typed and its line breaks are shown. */
  readonly keepsBreaks: boolean;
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

const lineTags = /^(blockquote|br|div|dl|h\d|hr|li|ol|p|pre|table|ul)$/;

const makesLines = (node: RichNode): boolean =>
  !isText(node) && (lineTags.test(node.name) || node.children.some(makesLines));

function read(html: string, editable: boolean): RichContent {
  const nodes = parseHtml(html);
  const keepsBreaks = !nodes.some(makesLines);
  return { nodes, keepsBreaks, hasFormulas: typesetTexts(nodes, { options: { editable } }) };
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
