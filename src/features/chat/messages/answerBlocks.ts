// Turns an AI's markdown into HTML, one string for each paragraph, list or table. While an answer grows, only its last
// block changes, so only that one is drawn again. The HTML is not safe yet: it must go through `RichText`.
import { findFormulas } from '@/components/richText/formulas';
import MarkdownIt from 'markdown-it';
import cjkFriendly from 'markdown-it-cjk-friendly';

const markdown = new MarkdownIt({ html: true, breaks: true }).use(cjkFriendly);

// Markdown would read "\(", "_" and "*" inside formulas, so numbered placeholders stand in for them during parsing.
// The placeholders use two characters of Unicode's private area.
const placeholderMarks = /[\uE000\uE001]/g;
const placeholder = /\uE000(\d+)\uE001/g;

/** A formula that has begun near the end of the text and is not closed yet. */
const openFormula = /(\$|\\[([]|\\$)[^\uE000\p{Script=Han}]{0,300}$/u;

function takeFormulasOut(text: string): { rest: string; formulas: string[] } {
  const formulas: string[] = [];
  let rest = '';
  let at = 0;
  for (const { start, end } of findFormulas(text)) {
    rest += `${text.slice(at, start)}\uE000${formulas.length}\uE001`;
    formulas.push(text.slice(start, end));
    at = end;
  }
  return { rest: rest + text.slice(at), formulas };
}

/** While the text is `growing`, a formula is held back until it is complete, so that no raw TeX flashes up. */
export function answerBlocks(text: string, growing = false): string[] {
  const { rest, formulas } = takeFormulasOut(text.replace(placeholderMarks, ''));
  const tokens = markdown.parse(growing ? rest.replace(openFormula, '') : rest, {});
  const blocks: string[] = [];
  let start = 0;
  for (const [at, { level, nesting }] of tokens.entries()) {
    if (level > 0 || nesting > 0) continue;
    blocks.push(markdown.renderer.render(tokens.slice(start, at + 1), markdown.options, {}));
    start = at + 1;
  }
  const putBack = (_: string, index: string) => markdown.utils.escapeHtml(formulas[Number(index)] ?? '');
  return blocks.map((html) => html.replace(placeholder, putBack));
}
