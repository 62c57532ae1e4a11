// The error book and the collection of the interview round and the certificates, as the student lists and redoes them.
import { record } from '@/api/read';
import { chapterCatalogues } from '@/questions/bank/reexamineSubjects';
import { calls, type Call, type Handler } from '../../call';
import type { Bank, Question } from '../banks/banks';
import { isInChapter } from '../books/bookPages';
import { errorEntries } from '../books/errorBook';
import {
  findReexamineQuestion,
  reexamineBank,
  reexamineCollection,
  sentQuestions,
  userAnswerOf,
} from './reexamineBanks';

/**
 * What the error book and the collection have in common, so that one set of functions can filter,
 * sort and send both.
 */
interface Entry {
  queId: number;
  myAnswer: string;
  errorNum: number;
  time: string;
}

type Row = Entry & { question: Question };
type Order = (one: Row, other: Row) => number;

interface Book {
  entries: (call: Call, whose: { userOpenid: string }) => Entry[];
  /** The sort orders. The request's `rank` is an index into this list. */
  orders: (bank: Bank) => Order[];
}

/**
 * Times are compared as text, so both orders rely on a format whose alphabetical order is also
 * chronological.
 */
const latestFirst: Order = (one, other) => other.time.localeCompare(one.time);
const earliestFirst: Order = (one, other) => one.time.localeCompare(other.time);

/** An exam point that only a book or a paper asks comes last. */
function asTaught({ examPoints }: Bank): Order {
  // With three exam points in the bank, their questions get places 0 to 2 and a question with any
  // other point gets 3. Equal places are ordered by question id.
  const points = Object.keys(examPoints);
  const place = ({ question }: Row) =>
    points.includes(question.examPoints) ? points.indexOf(question.examPoints) : points.length;
  return (one, other) => place(one) - place(other) || one.queId - other.queId;
}

/** A corrected question is sent with an error count of 0, by which the app recognises it. */
const errorBook: Book = {
  // The replaced fields must follow the spread, or the stored error count would win. Since a
  // corrected entry counts as 0, it comes last when sorting by most errors and first when sorting
  // by fewest.
  entries: (call, whose) =>
    call
      .records(errorEntries)
      .where(whose)
      .map((entry) => ({ ...entry, errorNum: entry.isCorrect ? 0 : entry.errorNum, time: entry.errorTime })),
  orders: (bank) => [
    latestFirst,
    earliestFirst,
    (one, other) => other.errorNum - one.errorNum,
    (one, other) => one.errorNum - other.errorNum,
    asTaught(bank),
  ],
};

const collection: Book = {
  entries: (call, whose) =>
    call
      .records(reexamineCollection)
      .where(whose)
      .map((entry) => ({ ...entry, time: entry.createTime })),
  // The same rank can mean different things in the two books: 2 is the teaching order here, but
  // most errors first in the error book.
  orders: (bank) => [latestFirst, earliestFirst, asTaught(bank)],
};

/**
 * Joins the student's entries with their questions, keeps those that match the request's subject,
 * chapter and type, and sorts them. An empty type matches every question.
 */
function rowsOf(call: Call, book: Book): Row[] {
  const bank = reexamineBank(call.text('subject'));
  const isAsked = (question: Question) =>
    question.subject === bank.name &&
    isInChapter(call, question) &&
    ['', question.queType].includes(call.text('queType'));
  return book
    .entries(call, { userOpenid: call.owner() })
    .flatMap((entry) => {
      // The error book also holds entries of other banks. The lookup returns undefined for those,
      // which drops them here, whereas `reexamineQuestion` would refuse the whole request.
      const question = findReexamineQuestion(entry.queId);
      return question && isAsked(question) ? { ...entry, question } : [];
    })
    .sort(book.orders(bank)[call.number('rank')] ?? latestFirst);
}

const callsOf = (path: string, book: Book): Record<string, Handler> => ({
  [`POST /api/exam/${path}/quePage/:page/:size`]: (call) =>
    call.page(
      rowsOf(call, book).map(({ question, myAnswer, errorNum }) => ({
        ...question,
        errorNum,
        userAnswer: userAnswerOf(question, myAnswer),
      })),
    ),
  // Both requests go through `rowsOf`, so with the same filters and rank these ids come in the
  // order of the pages.
  [`POST /api/exam/${path}/getAllQueIdsByItems`]: (call) => ({
    chapter: call.text('chapter'),
    records: rowsOf(call, book).map(({ queId, question: { queType }, errorNum }) => ({
      queId,
      queType,
      errorNum,
    })),
  }),
});

/** Unknown ids are skipped. */
function questionsNamed(call: Call) {
  // The questions keep the order of the requested ids, and an id that is sent twice yields its
  // question twice.
  const questions = call
    .list('queIdList')
    .flatMap((entry) => findReexamineQuestion(record(entry).queId) ?? []);
  return sentQuestions(call, questions);
}

/**
 * Returns a handler, so the chapters are collected on request. The set removes repeated names and
 * keeps each at its first appearance in the bank.
 */
const catalogue = (subjects: string[]) => () => ({
  queType: subjects.map((subject) => ({
    lists: [...new Set(reexamineBank(subject).questions.map(({ chapter }) => chapter))],
  })),
});

export default calls({
  ...callsOf('userFuShiPracticeError', errorBook),
  ...callsOf('userFuShiPracticeCollect', collection),
  'POST /api/exam/queSelectReexamination/getQueByIdList': questionsNamed,
  'GET /api/exam/queType/getById/25': catalogue(chapterCatalogues[25]),
  'GET /api/exam/queType/getById/28': catalogue(chapterCatalogues[28]),
});
