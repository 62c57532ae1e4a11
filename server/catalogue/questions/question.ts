// How a bank of sample questions is written down. A question names its exam point, and the table of exam points tells
// the rest: chapter, section, what the student has to know. Chapters and sections stand in the tree in the order in
// which that table first names them. All texts are HTML with TeX between "$", best written with String.raw.
import type { OptionLetter } from '@/questions/bank/question';

export interface ExamPoint {
  chapter: string;
  section: string;
  /** Examined often: practice can be narrowed to these. */
  frequent?: true;
  /** The short lesson that a student finds below the analysis. */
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
  /** "单选题" when left out. */
  type?: string;
  question: string;
  options: Options;
  answer: OptionLetter;
  analysis: string;
  /** The paper that the question belongs to. */
  source: string;
  /** The first comes first in the discussion. */
  comments?: SampleComment[];
  /** Left the bank: nobody is asked it any more, but old records still name it. */
  withdrawn?: true;
}

export interface QuestionBank {
  examPoints: Record<string, ExamPoint>;
  /** Stored answers name these questions, so withdraw one instead of removing it. */
  questions: SampleQuestion[];
}

/** Checks that every question names an exam point of its bank. */
export const questionBank = <Point extends string>(
  examPoints: Record<Point, ExamPoint>,
  questions: SampleQuestion<NoInfer<Point>>[],
): QuestionBank => ({ examPoints, questions });

/** The options of every question that asks whether two conditions suffice. */
export const sufficiency: Options = [
  '条件（1）充分，但条件（2）不充分',
  '条件（2）充分，但条件（1）不充分',
  '条件（1）和条件（2）单独都不充分，但联合起来充分',
  '条件（1）充分，条件（2）也充分',
  '条件（1）和条件（2）单独都不充分，联合起来也不充分',
];
