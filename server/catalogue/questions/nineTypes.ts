// The functions with which the banks of the interview round and the certificates are written. A bank lists its exam
// points, each with its questions. The chapter tree has the chapters and sections in the order of the bank.
import { sampleFilm } from '@/platform/player/film';
import type { Asked } from '@/questions/reexamine/question';
import type { ExamPoint, Options, SampleQuestion } from './question';

/** The fields that only the questions of these banks have. */
export interface Particulars {
  subproblem?: Asked[];
  schoolYearInfo?: { school: string; year: number }[];
  videoParse?: string;
}

/** `answer` has the right letters or, for a written question, a reference answer. */
type WrittenQuestion = Omit<SampleQuestion, 'answer'> & { answer: string; particulars?: Particulars };

export interface WrittenBank {
  examPoints: Record<string, ExamPoint>;
  questions: WrittenQuestion[];
}

type Written = Omit<WrittenQuestion, 'no' | 'examPoint'>;

/** Splits a text such as "甲|乙|丙|丁" into the options. */
function optionsOf(written: string): Options {
  const [a = '', b = '', c = '', d = '', e = ''] = written.split('|');
  return [a, b, c, d, e];
}

const written = (
  type: string,
  question: string,
  options: string,
  answer: string,
  analysis: string,
): Written => ({
  type,
  question,
  options: optionsOf(options),
  answer,
  analysis,
  source: 'Quorvi原创',
});

/** A question with one right letter is a 单选题, and one with several is a 多选题. */
export const choice = (question: string, options: string, answer: string, analysis: string) =>
  written(answer.length > 1 ? '多选题' : '单选题', question, options, answer, analysis);

export const judge = (question: string, isTrue: boolean, analysis: string) =>
  written('判断题', question, '正确|错误', isTrue ? 'A' : 'B', analysis);

export const term = (name: string, reference: string, analysis = '') =>
  written('名词解释题', `名词解释：${name}`, '', reference, analysis);

export const essay = (question: string, reference: string, analysis = '') =>
  written('论述题', question, '', reference, analysis);

type Choice = Parameters<typeof choice>;

function asked(...[question, options, rightAnswer, analysis]: Choice): Asked {
  const [selectA, selectB, selectC, selectD, selectE] = optionsOf(options);
  return { question, selectA, selectB, selectC, selectD, selectE, rightAnswer, analysis };
}

const explainedOnFilm = ['不定项选择题', '计算分析题', '综合题'];

const inParts = (type: string, question: string, subproblem: Asked[]): Written => ({
  ...written(type, question, '', '', ''),
  particulars: { subproblem, ...(explainedOnFilm.includes(type) && { videoParse: sampleFilm }) },
});

export const caseChoice = (question: string, ...parts: Choice[]) =>
  inParts(
    '不定项选择题',
    question,
    parts.map((part) => asked(...part)),
  );

const worded =
  (type: string) =>
  (question: string, ...parts: [question: string, reference: string][]) =>
    inParts(
      type,
      question,
      parts.map(([stem, reference]) => asked(stem, '', '', reference)),
    );

export const calculation = worded('计算分析题');
export const shortAnswer = worded('简答题');
export const comprehensive = worded('综合题');

/** Adds the schools' papers in which the question was asked. */
export const askedBy = (papers: [school: string, year: number][], question: Written): Written => ({
  ...question,
  particulars: {
    ...question.particulars,
    schoolYearInfo: papers.map(([school, year]) => ({ school, year })),
  },
});

/** The key of each question is its `no`. Give a new question the next free number of the whole bank. */
export const writtenBank = (
  ...points: [chapter: string, section: string, examPoint: string, questions: Record<number, Written>][]
): WrittenBank => ({
  examPoints: Object.fromEntries(
    points.map(([chapter, section, point]) => [point, { chapter, section, knowledge: '' }]),
  ),
  questions: points.flatMap(([, , examPoint, questions]) =>
    Object.entries(questions).map(([no, one]) => ({ ...one, no: Number(no), examPoint })),
  ),
});
