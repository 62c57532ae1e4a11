// Essays are stored as HTML. These functions convert typed text to it, and HTML back to text.
import { escapeHtml } from '@/utils/escapeHtml';

export const textToMarkup = (text: string): string => escapeHtml(text).replace(/\r?\n/g, '<br />');

/** The ampersand comes last, so that an entity which the student typed out stays as it was typed. */
export const decodeEntities = (text: string): string =>
  text.replaceAll('&nbsp;', ' ').replaceAll('&lt;', '<').replaceAll('&gt;', '>').replaceAll('&amp;', '&');

const paragraphEnd = /<\/(?:p|h[1-6])>/g;
const closingTags = /(?:<\/\w+>)+/g;

/** A pattern that ends in "$" would start anew at every tag, and thousands of them would freeze the page. */
const withoutLastTags = (html: string) =>
  html.replace(closingTags, (tags, at: number) => (at + tags.length === html.length ? '' : tags));

/** A line break stands for each `br` and between paragraphs. */
export const htmlToText = (html: string): string =>
  decodeEntities(
    withoutLastTags(html)
      .replace(paragraphEnd, '\n')
      .replace(/<br\s*\/?>/g, '\n')
      .replace(/<[^<>]*>/g, ''),
  );

/** The first words of an essay, for a row of a list. Its two lines never hold more. */
export const openingOf = (html: string): string => htmlToText(html).replace(/\s+/g, ' ').trim().slice(0, 100);
