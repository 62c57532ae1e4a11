// Finds the formulas in what somebody has typed. "$x+1$" is one, but "$20，学生$10" are two prices.
import { findFormulas } from '@/components/richText/formulas';

/** Formulas hold Chinese words only in braces, as in "S_{阴影}". */
const words = /[\p{Script=Han}，。；：！？、]/u;
const braces = /\{.*\}/su;

export const typedFormulas = (text: string) =>
  findFormulas(text, ({ start, end, source }) => {
    const isBetweenDollars = text[start] === '$' && text[start + 1] !== '$';
    // Only braces can hold a dollar, and prices have none.
    if (!isBetweenDollars || source.includes('$')) return true;
    const isBesidePrice = /\d/.test([text[start - 1], text[end]].join(''));
    const hasOneSpace = source.startsWith(' ') !== source.endsWith(' ');
    return !isBesidePrice && !hasOneSpace && !words.test(source.replace(braces, ''));
  });
