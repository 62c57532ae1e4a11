// Prepares a question to the math assistant for display.
import { typedFormulas } from '@/features/chat/messages/typedFormulas';

/** The recogniser ends each line of a photographed formula with "\newline", and puts no marks around the formula. */
const recognised = /^([^]+)\\newline ?/;

/** A question as it is shown: a photographed formula at its start gets the marks that it needs to be typeset. */
export const withFormulaMarks = (question: string): string =>
  typedFormulas(question).length > 0
    ? question
    : question.replace(recognised, (_, latex: string) => String.raw`\(${latex}\)`);
