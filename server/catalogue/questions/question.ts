// Defines a question bank. A question names its exam point, and the table of exam points has the chapter, the section
// and an explanation. The chapter tree has the chapters and sections in the order of that table. All texts are HTML
// with TeX formulas between "$" signs. Write them with `String.raw`.
import type { OptionLetter } from '@/questions/bank/question';

export interface ExamPoint {
  chapter: string;
  section: string;
  /** Whether the point is tested often. Students can limit their practice to such points. */
  frequent?: true;
  /** The explanation that is shown below a question's analysis. */
  knowledge: string;
}

interface Remark {
  by: string;
  text: string;
}

export interface SampleComment extends Remark {
  replies?: Remark[];
}

export type Options = [A: string, B: string, C: string, D: string, E: string];

export interface SampleQuestion<Point extends string = string> {
  /** The question's number in its bank, from which its id is made. It never changes and is never used again. */
  no: number;
  examPoint: Point;
  /** The default is "单选题". */
  type?: string;
  question: string;
  options: Options;
  answer: OptionLetter;
  analysis: string;
  /** The name of the paper from which the question comes. */
  source: string;
  /** The comments in the order of the discussion. */
  comments?: SampleComment[];
  /** Whether the question was withdrawn. It is no longer asked, but old records still refer to it. */
  withdrawn?: true;
}

export interface QuestionBank {
  examPoints: Record<string, ExamPoint>;
  /** Stored answers refer to these questions, so set `withdrawn` instead of removing one. */
  questions: SampleQuestion[];
}

/** Checks that every question names an exam point of its bank. */
export const questionBank = <Point extends string>(
  examPoints: Record<Point, ExamPoint>,
  questions: SampleQuestion<NoInfer<Point>>[],
): QuestionBank => ({ examPoints, questions });

/** The options that all questions about sufficient conditions share. */
export const sufficiency: Options = [
  '条件（1）充分，但条件（2）不充分',
  '条件（2）充分，但条件（1）不充分',
  '条件（1）和条件（2）单独都不充分，但联合起来充分',
  '条件（1）充分，条件（2）也充分',
  '条件（1）和条件（2）单独都不充分，联合起来也不充分',
];
