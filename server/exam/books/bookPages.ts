// Code shared by the lists of the error book and the collection: their rows, their batches of ids and their chapters.
import { grouped } from '@/utils/lists';
import { calls, refuse, type Call, type Handler } from '../../call';
import { bankOfSubject, economicsBank, logicBank, mathBank, type Bank, type Question } from '../banks/banks';
import { withStatistics } from '../banks/questionStatistics';

export type Listed = Pick<Question, 'id' | 'question' | 'subject' | 'chapter' | 'section' | 'examPoints'> & {
  accuracy?: number;
};

const listed = ({ id, question, subject, chapter, section, examPoints, accuracy }: Listed): Listed => ({
  id,
  question,
  subject,
  chapter,
  section,
  examPoints,
  accuracy,
});

export const bankAskedFor = (call: Call): Bank =>
  bankOfSubject(call.text('subject'), call.text('courseType')) ?? refuse('没有这个科目', 404);

/** Withdrawn questions are left out, because nobody should practise them any more. */
export const questionsById = (call: Call, { questions }: Bank): Map<number, Listed> =>
  new Map(withStatistics(call, questions).map((question) => [question.id, listed(question)]));

/** A level that the request leaves empty matches every question. */
export const isInChapter = (call: Call, question: Listed): boolean =>
  (['chapter', 'section', 'examPoints'] as const).every((level) =>
    ['', question[level]].includes(call.text(level)),
  );

/** Returns one page of ids. The app expects null in place of an empty list. */
export function batchOf<Id>(call: Call, all: Id[], size?: number) {
  const { records, ...paging } = call.page(all, size);
  return { ...paging, queIdList: records.length > 0 ? records : null };
}

export function bookCalls(book: string, rowsOf: (call: Call) => Listed[]): Record<string, Handler> {
  const idsOf = (call: Call, rows: Listed[]) =>
    batchOf(
      call,
      rows.map(({ id }) => id),
    );
  return {
    [`POST /api/exam/${book}/getIdsByItems/:page/:size`]: (call) => idsOf(call, rowsOf(call)),
    [`POST /api/exam/${book}/quePage/:page/:size`]: (call) => {
      const rows = rowsOf(call);
      return { ...call.page(rows), ...idsOf(call, rows) };
    },
  };
}

/** Logic is taught by exam point, everything else by section. */
const outlineOf = (bank: Bank) =>
  grouped(Object.entries(bank.examPoints), ([, { chapter }]) => chapter).map(([chapter, points]) => {
    const names = new Set(points.map(([point, { section }]) => (bank === logicBank ? point : section)));
    return { chapter, children: [...names].map((section) => ({ section })) };
  });

const chapterNames = (bank: Bank) => () => ({
  queType: ['全部', ...outlineOf(bank).map(({ chapter }) => chapter)],
});

export default calls({
  'GET /api/exam/queType/getById/12': chapterNames(logicBank),
  'GET /api/exam/queType/getById/13': chapterNames(mathBank),
  'GET /api/exam/queType/getById/14': chapterNames(economicsBank),
  'GET /api/exam/queType/getById/19': () => ({
    queType: [logicBank, mathBank, economicsBank].map((bank) => ({ children: outlineOf(bank) })),
  }),
});
