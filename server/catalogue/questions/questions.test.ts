/*
 * Checks that the sample questions can be shown and answered, and that ids are unique across the
 * banks. Each HTML text is parsed into nodes, its formulas are located and typeset with KaTeX, and
 * whatever fails is collected. The expectations compare a list of offenders with an empty list, so
 * a failure prints the broken texts, questions, exam points or ids themselves.
 */
import katex from 'katex';
import { expect, it } from 'vitest';
import { findFormulas } from '@/components/richText/formulas';
import { isText, type RichNode } from '@/components/richText/nodes';
import { parseHtml } from '@/components/richText/parseHtml';
import { banks, bookBank, paperBank, writingBank } from '../../exam/banks/banks';
import { economics } from './economics';
import { logic } from './logic';
import { math } from './math';
import type { QuestionBank } from './question';

/**
 * Text nodes stay separate, so a formula that a tag cuts in two is not joined again and shows up
 * as unreadable.
 */
const textsOf = (nodes: readonly RichNode[]): string[] =>
  nodes.flatMap((node) => (isText(node) ? node.text : textsOf(node.children)));

/** Returns the formulas that a student would see as TeX source, because they can't be typeset. */
function unreadable(html: string): string[] {
  return textsOf(parseHtml(html)).flatMap((text) => {
    const formulas = findFormulas(text);
    // Cuts from the last formula to the first, because removing an earlier one would shift the
    // positions of those after it.
    const rest = formulas.reduceRight((left, { start, end }) => left.slice(0, start) + left.slice(end), text);
    const failed = formulas.filter(({ source, displayMode }) => {
      try {
        // KaTeX throws on TeX that it can't parse. Without `strict: 'ignore'` it would also warn
        // about input such as Chinese characters in a formula.
        katex.renderToString(source, { displayMode, strict: 'ignore' });
        return false;
      } catch {
        return true;
      }
    });
    // A "$" or backslash outside the formulas means an unclosed formula or TeX without its signs.
    return [...failed.map(({ source }) => source), ...(/[$\\]/.test(rest) ? [rest] : [])];
  });
}

it.each<[string, QuestionBank]>([
  ['管综逻辑', logic],
  ['管综数学', math],
  ['经综数学', economics],
])('%s can be read and answered', (_, { examPoints, questions }) => {
  const texts = questions.flatMap(({ question, options, analysis }) => [question, ...options, analysis]);
  const lessons = Object.values(examPoints).map(({ knowledge }) => knowledge);
  expect([...texts, ...lessons].flatMap(unreadable)).toEqual([]);

  const ambiguous = questions.filter(
    ({ options, withdrawn }) => !withdrawn && (new Set(options).size < 5 || options.includes('')),
  );
  expect(ambiguous.map(({ question }) => question)).toEqual([]);

  // Withdrawn questions count here too, so a point with only such a question passes.
  const asked = new Set(questions.map(({ examPoint }) => examPoint));
  expect(Object.keys(examPoints).filter((point) => !asked.has(point))).toEqual([]);
});

it('gives no two questions the same id', () => {
  const ids = [...banks, writingBank, paperBank, bookBank].flatMap(({ all }) => all.map(({ id }) => id));
  expect(ids.filter((id, place) => ids.indexOf(id) !== place)).toEqual([]);
});
