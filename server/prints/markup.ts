// Turns HTML into paragraphs, pictures and tables, which the templates draw (templates/text.typ).
import { findFormulas } from '@/components/richText/formulas';
import { escapeLooseBrackets } from '@/components/richText/parseHtml';
import { colord, extend } from 'colord';
import names from 'colord/plugins/names';
import { Parser } from 'htmlparser2';
import { tex2typst } from 'tex2typst';

interface Look {
  /** Colours are written as "#rrggbb", or as "#rrggbbaa" if they are transparent. */
  colour?: string;
  background?: string;
  isBold?: boolean;
  isStruck?: boolean;
  isUnderlined?: boolean;
  /** Whether the text stands above or below the line, as in "m²". */
  script?: 'super' | 'sub';
}

/**
 * A stretch of text or a formula. A formula is the only thing that a template evaluates. What somebody typed may hold
 * anything, such as a word that is longer than a line, so it takes longer to draw.
 */
export type Run = Look & ({ text: string; isTyped?: true } | { formula: string });

export type Block = { runs: Run[] } | { picture: string } | { rows: Run[][][] };

// A text that was pasted into the editor keeps the colours as they were written, such as "red".
extend([names]);

function colourOf(style: string, property: string): string | undefined {
  const colour = colord(new RegExp(`(?:^|[;\\s])${property}:\\s*([^;]+)`).exec(style)?.[1] ?? '');
  return colour.isValid() ? colour.toHex() : undefined;
}

const looks: Record<string, Look> = {
  b: { isBold: true },
  strong: { isBold: true },
  h1: { isBold: true },
  h2: { isBold: true },
  h3: { isBold: true },
  s: { isStruck: true },
  strike: { isStruck: true },
  del: { isStruck: true },
  u: { isUnderlined: true },
  sup: { script: 'super' },
  sub: { script: 'sub' },
};

function lookInside(outer: Look, tag: string, style = ''): Look {
  if (!style) return { ...outer, ...looks[tag] };
  const colour = colourOf(style, 'color') ?? outer.colour;
  const background = colourOf(style, 'background-color') ?? outer.background;
  return { ...outer, ...looks[tag], ...(colour && { colour }), ...(background && { background }) };
}

/**
 * Converts TeX to the notation of the typesetter. The replacements make its spacing that of the screen: the typesetter
 * draws the blanks beside a "|", puts one before a "dif", takes "times(…)" for a function, and leaves no space between
 * the columns of a case distinction.
 */
const toFormula = (tex: string) =>
  tex2typst(tex.replace('\\big|', '|'))
    .replaceAll('lim limits', 'limits(lim)')
    .replaceAll('thin dif', 'dif')
    .replaceAll('times(', 'times (')
    .replaceAll(' & ', ' quad & ')
    .replace(/\| (?=[\w(-])/g, '|')
    .replace(/(?<=[\w)]) \|/g, '|');

/** A stretch of text before its formulas are found. */
interface Stretch {
  look: Look;
  text: string;
}

/** A formula that is only a number needs no typesetter, which would take several times as long. */
const runOf = (look: Look, tex: string): Run =>
  /^[\d.]+$/.test(tex) ? { ...look, text: tex } : { ...look, formula: toFormula(tex) };

function withFormulas({ look, text }: Stretch): Run[] {
  const formulas = findFormulas(text);
  const starts = [0, ...formulas.map(({ end }) => end)];
  return starts.flatMap((start, index) => {
    const formula = formulas[index];
    const before = text.slice(start, formula?.start);
    return [
      ...(before ? [{ ...look, text: before }] : []),
      ...(formula ? [runOf(look, formula.source)] : []),
    ];
  });
}

/** The pictures of the questions, by the names under which a template finds them. */
const questionPicture = /^\/static\/sample\/questions\/([\w-]+\.svg)$/;

/** These elements have lines of their own. */
const boxes = /^(p|h[1-6]|li|div|blockquote|pre|table|tr)$/;

/**
 * Reads HTML as the screen shows it. Only a question has formulas, pictures and tables, because its text is the service's
 * own. "$5 … $10" in an essay is no formula, and its empty lines are kept.
 */
export function readMarkup(html: string, { isQuestion = false } = {}): Block[] {
  const blocks: Block[] = [];
  const looksAround: Look[] = [{}];
  let line: Stretch[] = [];
  let bullet = '';
  /** The number of the next item in each list around the text. A list with bullets has a 0. */
  const listsAround: number[] = [];
  let rows: Run[][][] = [];

  function takeLine(): Run[] {
    const taken = line;
    line = [];
    return isQuestion
      ? taken.flatMap(withFormulas)
      : taken.map(({ look, text }) => ({ ...look, text, isTyped: true }));
  }
  function startItem(): void {
    const number = listsAround.pop() ?? 0;
    bullet = number ? `${number}. ` : '• ';
    listsAround.push(number && number + 1);
  }
  const endLine = () => blocks.push({ runs: takeLine() });
  const endText = () => line.length > 0 && endLine();

  const parser = new Parser({
    onopentag(tag, { style, start, src = '' }) {
      looksAround.push(lookInside(looksAround.at(-1) ?? {}, tag, style));
      const picture = isQuestion && questionPicture.exec(src)?.[1];
      if (boxes.test(tag) || picture) endText();
      if (tag === 'br') endLine();
      else if (tag === 'ol' || tag === 'ul')
        listsAround.push(tag === 'ol' ? Math.max(1, Number(start) || 1) : 0);
      else if (tag === 'li') startItem();
      else if (tag === 'tr') rows.push([]);
      else if (picture) blocks.push({ picture });
    },
    ontext(written) {
      const look = looksAround.at(-1) ?? {};
      // The typesetter would join the words on both sides of a tab.
      const text = bullet + written.replace(/[\u00a0\t]/g, ' ');
      bullet = '';
      const last = line.at(-1);
      // The parser sends a text in pieces, but a formula has to be found whole.
      if (last?.look === look) last.text += text;
      else line.push({ look, text });
    },
    onclosetag(tag) {
      looksAround.pop();
      if (tag === 'ol' || tag === 'ul') listsAround.pop();
      if (isQuestion && /^t[dh]$/.test(tag)) rows.at(-1)?.push(takeLine());
      else if (isQuestion && tag === 'table') {
        blocks.push({ rows });
        rows = [];
      } else if (tag === 'p' && !isQuestion) endLine();
      else if (boxes.test(tag)) endText();
    },
  });
  parser.end(escapeLooseBrackets(html));
  endText();
  return blocks;
}
