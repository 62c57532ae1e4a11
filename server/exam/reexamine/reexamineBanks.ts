// Finds the questions of the interview round and the certificates, and prepares them and their answers for the app.
import { list, number, record, text, type Json } from '@/api/read';
import { nested } from '@/utils/json';
import { refuse, type Call } from '../../call';
import { kind, type Stored } from '../../records';
import { sampleCollection } from '../../samples/practice/reexamineBooks';
import { bankOfQuestion, banks, bookBank, type Bank, type Question } from '../banks/banks';
import { withStatistics } from '../banks/questionStatistics';

interface Collected extends Stored {
  userOpenid: string;
  bank: string;
  queId: number;
  /** As `answerText` gives it. */
  myAnswer: string;
  errorNum: number;
  createTime: string;
}

export const reexamineCollection = kind<Collected>('reexamineCollected', sampleCollection, ['userOpenid']);

export const reexamineBanks = banks.filter(({ classify }) => classify !== '考研初试');

export const reexamineBank = (subject: string): Bank =>
  reexamineBanks.find(({ name }) => name === subject) ?? refuse('没有这个科目', 404);

export function findReexamineQuestion(queId: unknown): Question | undefined {
  const bank = bankOfQuestion(number(queId));
  const known = bank && bank.classify !== '考研初试' ? bank.all : [];
  return known.find(({ id }) => id === number(queId));
}

export const reexamineQuestion = (queId: unknown): Question =>
  findReexamineQuestion(queId) ?? refuse('题目不存在', 404);

/** The questions that the subject's book prints for a chapter, ordered by type. */
export function sheetQuestions(bank: Bank, chapter: string): Question[] {
  const printed = [...bank.all, ...bookBank.all].filter(
    (question) => question.subject === bank.name && question.chapter === chapter,
  );
  return ['单选题', '多选题', '判断题'].flatMap((type) => printed.filter(({ queType }) => queType === type));
}

/** The form in which records store an answer: letters or free text as they are, and sub-answers as JSON text. */
export const answerText = (answer: unknown): string =>
  Array.isArray(answer) ? JSON.stringify(answer) : text(answer);

/** The answer in an entry that the app sends for the error book or the collection. */
export const answerIn = ({ myAnswer, calcuAnswer }: Json): string => answerText(calcuAnswer ?? myAnswer);

/** The reverse of `answerText`. */
export const userAnswerOf = ({ subproblem }: Question, kept: string): string | Json[] =>
  subproblem ? list(nested(kept)).map(record) : kept;

/**
 * Adds the current statistics and the caller's collection marks. Use it for every question that is sent to a student.
 */
export function sentQuestions(call: Call, questions: Question[]) {
  const collected = new Set(
    call
      .records(reexamineCollection)
      .where({ userOpenid: call.owner() })
      .map(({ queId }) => queId),
  );
  return withStatistics(call, questions).map((question) => ({
    ...question,
    userCollectQue: collected.has(question.id),
  }));
}
