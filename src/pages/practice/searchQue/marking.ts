// Marks the words that were searched for in the text of a question; its markup and its formulas stay as they are.
import { isText, replaceTexts, textNode, type RichNode } from '@/components/richText/nodes';

type Nodes = readonly RichNode[];

/** A logic question whose words stand within this many characters is shown from its beginning. */
const head = 60;

const mark = (text: string): RichNode => ({
  name: 'span',
  attrs: { style: 'color: var(--wrong-text); font-weight: 700' },
  children: [textNode(text)],
});

/** Finds the words literally, in capitals or not. */
function markWords(nodes: Nodes, words: string, shown: (found: string) => string): Nodes {
  const found = new RegExp(`(${words.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')})`, 'gi');
  return replaceTexts(nodes, (text) =>
    // What was found stands between what was not.
    text.split(found).map((piece, place) => (place % 2 === 1 ? mark(shown(piece)) : textNode(piece))),
  );
}

const readable = (nodes: Nodes): string =>
  nodes.map((node) => (isText(node) ? node.text : node.attrs.class ? '' : readable(node.children))).join('');

/** The text from this place on; what stands before it goes, pictures and formulas too. */
function textFrom(nodes: Nodes, place: number): Nodes {
  // Below 0 as soon as the place is reached.
  let ahead = place;
  const cut = (part: Nodes): Nodes =>
    part.flatMap((node) => {
      if (ahead < 0) return [node];
      if (isText(node)) {
        const rest = node.text.slice(ahead);
        ahead -= node.text.length;
        return ahead < 0 ? [textNode(`...${rest}`)] : [];
      }
      const children = node.attrs.class ? [] : cut(node.children);
      return ahead < 0 ? [{ ...node, children }] : [];
    });
  return cut(nodes);
}

/** Leaves the letters as the question has them. */
export const joinss = (nodes: Nodes, words: string): Nodes => markWords(nodes, words, (found) => found);

/** Shows the words as they were typed. A long question begins where they stand. */
export function joinLogic(nodes: Nodes, words: string): Nodes {
  const place = readable(nodes).indexOf(words);
  const isFar = place + words.length > head;
  return markWords(place >= 0 && isFar ? textFrom(nodes, place) : nodes, words, () => words);
}
