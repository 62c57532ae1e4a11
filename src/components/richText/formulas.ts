// Finds the TeX between "$", "$$", "\(" "\)" or "\[" "\]" in a text.

export interface Formula {
  start: number;
  end: number;
  source: string;
  displayMode: boolean;
}

/** "$$" comes first, so that it is never read as two single "$". */
const openers = /\$\$|\$|\\\[|\\\(/g;
const closers = new Map([
  ['$$', '$$'],
  ['$', '$'],
  ['\\[', '\\]'],
  ['\\(', '\\)'],
]);

function isEscaped(text: string, at: number): boolean {
  let before = at;
  while (text[before - 1] === '\\') before -= 1;
  return (at - before) % 2 === 1;
}

function closes(text: string, at: number, closer: string): boolean {
  return text.startsWith(closer, at) && (closer !== '$' || (text[at - 1] !== '$' && text[at + 1] !== '$'));
}

/** Maps the index of each "{" to the index of its "}". */
function pairBraces(text: string): Map<number, number> {
  const pairs = new Map<number, number>();
  const open: number[] = [];
  for (let at = 0; at < text.length; at += 1) {
    if (text[at] === '\\') at += 1;
    else if (text[at] === '{') open.push(at);
    else if (text[at] === '}') pairs.set(open.pop() ?? -1, at);
  }
  return pairs;
}

/**
 * For each index, finds where a formula that begins there would end, or -1. One backward pass does this for the whole
 * text; otherwise every unclosed opener would scan to the end.
 */
function findClosers(text: string, closer: string): Int32Array {
  const braces = pairBraces(text);
  const ends = new Int32Array(text.length);
  for (let at = text.length - 1; at >= 0; at -= 1) {
    let last = at;
    if (text[at] === '\\') last = at + 1;
    else if (text[at] === '{') last = braces.get(at) ?? text.length;
    ends[at] = closes(text, at, closer) ? at : (ends[last + 1] ?? -1);
  }
  return ends;
}

/** By default, everything between a pair of marks is a formula. */
export function findFormulas(text: string, isFormula: (formula: Formula) => boolean = () => true): Formula[] {
  const formulas: Formula[] = [];
  const endsByCloser = new Map<string, Int32Array>();
  openers.lastIndex = 0;
  for (let found = openers.exec(text); found; found = openers.exec(text)) {
    const { 0: opener, index: start } = found;
    const from = openers.lastIndex;
    const closer = closers.get(opener) ?? opener;
    const ends = endsByCloser.get(closer) ?? findClosers(text, closer);
    endsByCloser.set(closer, ends);
    const to = isEscaped(text, start) ? -1 : (ends[from] ?? -1);
    if (to <= from) continue;
    const end = to + closer.length;
    // The parser has decoded the text once, so an "&amp;" remains only where the text was encoded twice.
    const source = text.slice(from, to).replaceAll('&amp;', '&');
    const formula = { start, end, source, displayMode: opener === '$$' || opener === '\\[' };
    if (!isFormula(formula)) continue;
    openers.lastIndex = end;
    formulas.push(formula);
  }
  return formulas;
}
