// A mathematics question as proofreaders see it, and the rules for their opinions. The app and the service share both.
import { asSent, finite, number, shape, text } from '@/api/read';
import { escapeHtml } from '@/utils/escapeHtml';

/** The values of `oneCheck`. */
export const checkStates = { pending: 0, faulty: 1, sound: 2 } as const;

/** This stem stands in for one that exists only as a picture cut from the book. */
export const placeholderStem = '（原书题干见裁图）';
/** Questions of this form share five fixed options, which are usually not stored. */
export const sufficiencyForm = '条件充分性判断';

export const readProofQuestion = shape({
  id: number,
  question: text,
  selectA: text,
  selectB: text,
  selectC: text,
  selectD: text,
  selectE: text,
  rightAnswer: text,
  analysis: text,
  chapter: text,
  section: text,
  examPoints: text,
  bookSeries: text,
  pointCode: text,
  bookQueNo: text,
  bookPage: finite,
  queForm: text,
  /** The bank keeps the difficulty in several forms: a number, a percentage or stars. */
  difficulty: asSent,
  /** The text begins with "含图" when the question has a figure. */
  figureHandleType: text,
  /** The editor's note. */
  remark: text,
  /** The proofreaders' opinions, joined into one HTML text. */
  oneRemark: text,
  oneCheck: number,
});
export type ProofQuestion = ReturnType<typeof readProofQuestion>;

const opinionMark = '<br>【核查意见】';

/** Turns a typed opinion into the paragraph that is appended to the remarks. */
export const opinionParagraph = (typed: string): string =>
  opinionMark + escapeHtml(typed).replace(/\r\n?|\n/g, '<br>');

const opinionsIn = (remarks: string) => remarks.split(opinionMark).slice(1);

/** Appends those opinions of `offered` that `remarks` lacks. Whole opinions are compared, since one may begin another. */
export function withOpinions(remarks: string, offered: string): string {
  const known = opinionsIn(remarks);
  const added = [...new Set(opinionsIn(offered))].filter((opinion) => !known.includes(opinion));
  return [remarks, ...added].join(opinionMark);
}
