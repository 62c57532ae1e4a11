// Turns a question's HTML into the text that a reader sees, for searching and printing.
import { decodeEntities } from '@/features/essays/markup';

/** A "<" that opens no tag, as in a formula, is part of the text. */
export const plainText = (html: string): string =>
  decodeEntities(html.replace(/<\/?(?:p|br|b|i|u|sub|sup|img|table|tr|th|td)(?:\s[^<>]*)?\/?>/g, ''));
