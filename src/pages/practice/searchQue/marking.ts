// Marks the searched words in a question's text without changing its markup and its formulas.
import { isText, replaceTexts, textNode, type RichNode } from '@/components/richText/nodes';

type Nodes = readonly RichNode[];

/** A logic question is shown from its beginning if the words stand within this number of characters. */
const head = 60;

const mark = (text: string): RichNode => ({
  name: 'span',
  attrs: { style: 'color: var(--wrong-text); font-weight: 700' },
  children: [textNode(text)],
});

/** Finds the words literally, but ignores upper and lower case. */
function markWords(nodes: Nodes, words: string, shown: (found: string) => string): Nodes {
  const found = new RegExp(`(${words.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')})`, 'gi');
  return replaceTexts(nodes, (text) =>
    // `split` returns the matches at the odd places.
    text.split(found).map((piece, place) => (place % 2 === 1 ? mark(shown(piece)) : textNode(piece))),
  );
}

const readable = (nodes: Nodes): string =>
  nodes.map((node) => (isText(node) ? node.text : node.attrs.class ? '' : readable(node.children))).join('');

/** Returns the text from this place on. Everything before it is dropped, including pictures and formulas. */
function textFrom(nodes: Nodes, place: number): Nodes {
  // The number of characters that are still to be skipped. It is negative as soon as the place is reached.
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

/** Marks the words with the letters as they stand in the question. */
export const joinss = (nodes: Nodes, words: string): Nodes => markWords(nodes, words, (found) => found);

/** Marks the words with the letters as they were typed. A long question is shown from the place where they stand. */
export function joinLogic(nodes: Nodes, words: string): Nodes {
  const place = readable(nodes).indexOf(words);
  const isFar = place + words.length > head;
  return markWords(place >= 0 && isFar ? textFrom(nodes, place) : nodes, words, () => words);
}
