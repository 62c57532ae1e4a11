// The question banks that can be practised, with their questions as the service sends them.
import type { BankQuestion } from '@/questions/bank/question';
import { chance } from '../../chance';
import { economics } from '../../catalogue/questions/economics';
import { logic } from '../../catalogue/questions/logic';
import { math } from '../../catalogue/questions/math';
import { accountingExercises } from '../../catalogue/questions/bookExercises';
import { certificatePaperQuestions } from '../../catalogue/questions/certificatePaper';
import { certificateBanks } from '../../catalogue/questions/certificates';
import { interviewBanks } from '../../catalogue/questions/interview';
import type { Particulars, WrittenBank } from '../../catalogue/questions/nineTypes';
import { essays, weakArguments } from '../../catalogue/exams/papersWriting';
import type { ExamPoint, SampleComment } from '../../catalogue/questions/question';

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

export interface Question extends Pick<BankQuestion, Written>, Particulars {
  /** The id is unique over all banks. It consists of the tree's id and the question's number in its bank. */
  id: number;
  /** The share of right answers among all students. `averageTime` is their mean time in seconds. */
  accuracy: number;
  averageTime: number;
  answerNum: number;
  rightNum: number;
}

export interface Bank {
  /** The exam category. */
  classify: string;
  /** The subject as records name it; no two of `banks` share it. */
  name: string;
  /** The id of its chapter tree. */
  treeId: number;
  examPoints: Record<string, ExamPoint>;
  /** In the order of the chapter tree. */
  questions: Question[];
  /** All questions, including the withdrawn ones. */
  all: Question[];
  comments: { queId: number; comments: SampleComment[] }[];
}

const questionsOfTree = 10_000;

export const questionIdOf = ({ treeId }: Pick<Bank, 'treeId'>, no: number) => treeId * questionsOfTree + no;

function statistics(id: number) {
  const answerNum = 200 + Math.floor(800 * chance(id));
  const rightNum = Math.round(answerNum * (0.42 + 0.5 * chance(id, 1)));
  const averageTime = 50 + Math.floor(90 * chance(id, 2));
  return { answerNum, rightNum, averageTime, accuracy: Number((rightNum / answerNum).toFixed(4)) };
}

/** `subject` and `courseType` are those of its questions. */
function openBank(
  bank: Pick<Bank, 'classify' | 'name' | 'treeId'>,
  { examPoints, questions }: WrittenBank,
  courseType = bank.classify,
  subject = bank.name,
): Bank {
  const sent = questions.map((written): Question => {
    const id = questionIdOf(bank, written.no);
    const [selectA, selectB, selectC, selectD, selectE] = written.options;
    return {
      id,
      subject,
      courseType,
      chapter: examPoints[written.examPoint]?.chapter ?? '',
      section: examPoints[written.examPoint]?.section ?? '',
      examPoints: written.examPoint,
      queType: written.type ?? '单选题',
      question: written.question,
      selectA,
      selectB,
      selectC,
      selectD,
      selectE,
      rightAnswer: written.answer,
      analysis: written.analysis,
      timuType: written.source,
      ...written.particulars,
      ...statistics(id),
    };
  });

  const chapters = Object.values(examPoints).map(({ chapter }) => chapter);
  const sections = Object.values(examPoints).map(({ section }) => section);
  const place = ({ chapter, section }: Question) =>
    chapters.indexOf(chapter) * sections.length + sections.indexOf(section);

  const all = sent.toSorted((one, other) => place(one) - place(other));
  const withdrawn = sent.filter((_, index) => questions[index]?.withdrawn);

  return {
    ...bank,
    examPoints,
    questions: all.filter((question) => !withdrawn.includes(question)),
    all,
    comments: sent.map(({ id }, index) => ({ queId: id, comments: questions[index]?.comments ?? [] })),
  };
}

const initial = (name: string, treeId: number) => ({ classify: '考研初试', name, treeId });

export const mathBank = openBank(initial('数学', 31), math, '管理类联考');
export const logicBank = openBank(initial('逻辑', 32), logic, '管理类联考');
export const economicsBank = openBank(initial('经综数学', 33), economics, '396经济类联考', '数学');

const otherBanks = Object.entries({ 考研复试: interviewBanks, ...certificateBanks }).flatMap(
  ([classify, subjects]) =>
    Object.entries<WrittenBank & Pick<Bank, 'treeId'>>(subjects).map(([name, { treeId, ...written }]) =>
      openBank({ classify, name, treeId }, written, classify === '考研复试' ? '管理类联考' : classify),
    ),
);

export const banks = [mathBank, logicBank, economicsBank, ...otherBanks];

export const bankOfTree = (treeId: number) => banks.find((bank) => bank.treeId === treeId);

const writingTree = 39;

const writing = [...weakArguments, ...essays].map((task): Question => {
  const id = questionIdOf({ treeId: writingTree }, task.no);
  return {
    id,
    subject: '写作',
    courseType: '管理类联考',
    chapter: '写作',
    section: task.kind,
    examPoints: task.kind,
    queType: '写作题',
    question: task.question,
    selectA: '',
    selectB: '',
    selectC: '',
    selectD: '',
    selectE: '',
    rightAnswer: task.answer,
    analysis: task.analysis,
    timuType: 'Quorvi原创 写作',
    ...statistics(id),
  };
});

/** The writing tasks occur only in exams, so this bank is not among `banks`. */
export const writingBank: Bank = {
  classify: '考研初试',
  name: '写作',
  treeId: writingTree,
  examPoints: {},
  questions: writing,
  all: writing,
  comments: [],
};

/** The questions of these two banks belong to a subject, but appear in no chapter tree. */
export const paperBank = openBank(
  { classify: '中级会计', name: '中级实务', treeId: 900 },
  certificatePaperQuestions,
);
export const bookBank = openBank(
  { classify: '考研复试', name: '财务会计', treeId: 901 },
  accountingExercises,
  '管理类联考',
);

const allBanks = [...banks, writingBank, paperBank, bookBank];

/** The questions of all banks, also the withdrawn ones. */
export const everyQuestion: Question[] = allBanks.flatMap(({ all }) => all);

export const bankOfQuestion = (queId: number) =>
  allBanks.find(({ treeId }) => treeId === Math.floor(queId / questionsOfTree));

/** Finds a question in any bank, also a withdrawn one. */
export const questionById = (queId: number): Question | undefined =>
  bankOfQuestion(queId)?.all.find(({ id }) => id === queId);

/**
 * Finds the bank that a request names. The mathematics of the economics exam is identified by its course type alone.
 */
export const bankOfSubject = (subject: string, courseType: string) =>
  courseType === '396经济类联考' ? economicsBank : banks.find(({ name }) => name === subject);
