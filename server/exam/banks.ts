// The question banks that can be practised, with their questions as the service sends them.
import type { BankQuestion } from '@/questions/question';
import { economics } from '../samples/questions/economics';
import { logic } from '../samples/questions/logic';
import { math } from '../samples/questions/math';
import type { ExamPoint, QuestionBank, SampleComment } from '../samples/questions/question';

type Written =
  | 'subject'
  | 'courseType'
  | 'chapter'
  | 'section'
  | 'examPoints'
  | 'queType'
  | 'question'
  | `select${'A' | 'B' | 'C' | 'D' | 'E'}`
  | 'rightAnswer'
  | 'analysis'
  | 'timuType';

export interface Question extends Pick<BankQuestion, Written> {
  /** Unique over all banks: the tree's id, then the question's place in its bank. */
  id: number;
}

export interface Bank {
  /** The subject as records name it; no two banks share it. */
  name: string;
  /** The id of its chapter tree. */
  treeId: number;
  examPoints: Record<string, ExamPoint>;
  /** Those that can be practised, in the order of the chapter tree. */
  questions: Question[];
  /** Withdrawn questions too. */
  all: Question[];
  comments: { queId: number; comments: SampleComment[] }[];
}

const questionsOfTree = 10_000;

interface Place extends Pick<Bank, 'name' | 'treeId'> {
  subject: string;
  courseType: string;
}

function openBank(
  { name, treeId, subject, courseType }: Place,
  { examPoints, questions }: QuestionBank,
): Bank {
  const points = Object.values(examPoints);
  const chapters = points.map(({ chapter }) => chapter);
  const sections = points.map(({ section }) => section);
  const place = ({ chapter, section }: Question) =>
    chapters.indexOf(chapter) * points.length + sections.indexOf(section);

  const all = questions.map((written, index): Question => {
    const [selectA, selectB, selectC, selectD, selectE] = written.options;
    return {
      id: treeId * questionsOfTree + index + 1,
      subject,
      courseType,
      chapter: examPoints[written.examPoint]?.chapter ?? '',
      section: examPoints[written.examPoint]?.section ?? '',
      examPoints: written.examPoint,
      queType: '单选题',
      question: written.question,
      selectA,
      selectB,
      selectC,
      selectD,
      selectE,
      rightAnswer: written.answer,
      analysis: written.analysis,
      timuType: written.source,
    };
  });
  return {
    name,
    treeId,
    examPoints,
    all,
    comments: questions.flatMap(({ comments }, index) => {
      const queId = all[index]?.id;
      return comments && queId ? { queId, comments } : [];
    }),
    questions: all
      .filter((_, index) => !questions[index]?.withdrawn)
      .sort((one, other) => place(one) - place(other)),
  };
}

export const logicBank = openBank(
  { name: '逻辑', treeId: 31, subject: '逻辑', courseType: '管理类联考' },
  logic,
);
export const mathBank = openBank(
  { name: '数学', treeId: 32, subject: '数学', courseType: '管理类联考' },
  math,
);
export const economicsBank = openBank(
  { name: '经综数学', treeId: 33, subject: '数学', courseType: '396经济类联考' },
  economics,
);

export const banks = [logicBank, mathBank, economicsBank];

export const bankOfTree = (treeId: number) => banks.find((bank) => bank.treeId === treeId);

export const bankOfQuestion = (queId: number) => bankOfTree(Math.floor(queId / questionsOfTree));

/** The bank that a tree or a batch is asked of: the economists' mathematics goes by its course alone. */
export const bankOfSubject = (subject: string, courseType: string) =>
  courseType === '396经济类联考' ? economicsBank : banks.find(({ name }) => name === subject);
