// Describes how the reviewed books differ. Each description is built from the argument of the review's page.
import { isRecord, number, record, text, type Json } from '@/api/read';
import type { ModalOptions } from '@/platform/dialogs';
import { jsonArg } from '@/utils/json';
import { recordedSubject, type QuestionBank } from '../bank/subjects';
import {
  bookFilter,
  bookListPath,
  bookQuestionPath,
  bookRequest,
  recordBookAnswer,
  removeBookQuestion,
  type BookKind,
} from './bookApi';
import { bookQuestions, mergeBookQuestion, type BookQuestion } from './bookQuestionKit';
import { errorQuestionPath, nextErrorEntries, removeErrorQuestion, syncErrorAnswers } from './errorReviewApi';
import {
  errorReviewBank,
  errorReviewInfo,
  errorReviewQuestions,
  invalidParameters,
  mergeErrorReviewQuestion,
  readPaging,
  type Paging,
} from './errorReviewKit';

export interface ReviewedBook {
  kind: BookKind;
  bank: QuestionBank;
  /** The page's argument, which includes the ids of the first batch. */
  queinfo: Json & Paging;
  title: string;
  /** Distinguishes the draft of this book from the drafts of others. */
  place: string[];
  /** The route of the page that lists this book. */
  list: PageRoute;
  /** Whether a batch is handed in as a whole. Otherwise each tap is final. */
  isHandedIn: boolean;
  /**
   * Whether the answers correct the entries of the error book. This can move an entry within the list or remove it
   * from the filter.
   */
  corrects: boolean;
  /** Whether the next batch is chosen at random, so that questions may be repeated. */
  isRandom: boolean;
  hasDiscussion: boolean;
  removalQuestion: { title: string; content: string };
  skipQuestion: (unanswered: number) => ModalOptions;
  texts: { unconfirmed: string; brokenBatch: string };
  questionsOf: (queIdList: unknown) => BookQuestion[];
  /** Fetches a batch by its number. `shown` has the keys of all questions that this review has already shown. */
  fetchBatch: (batch: number, shown: ReadonlySet<string>) => Promise<unknown>;
  fetchBody: (entry: BookQuestion) => Promise<BookQuestion>;
  record: (answered: BookQuestion[]) => Promise<unknown>;
  remove: (question: BookQuestion) => Promise<unknown>;
}

/** Opens the book that the argument names, and throws if there is no such book. */
export type OpenBook = (queinfo: string | undefined, ownerId: string) => ReviewedBook;

/** Opens the error book by its entries, to be practised or recited. */
export const openErrorBook: OpenBook = (argument, ownerId) => {
  const queinfo = errorReviewInfo(argument);
  return {
    kind: 'errorbook',
    bank: errorReviewBank(queinfo),
    queinfo,
    title: queinfo.mode === 0 ? '错题练习' : '错题背题',
    place: ['entries', queinfo.courseType, queinfo.subject, String(queinfo.mode)],
    list: '/pages/userErrorQueList/userErrorQueList',
    isHandedIn: queinfo.mode === 0,
    corrects: true,
    isRandom: false,
    hasDiscussion: false,
    removalQuestion: { title: '移出错题本', content: '确定移出这道错题吗？' },
    skipQuestion: () => ({ title: '继续练习', content: '本组还有题目未作答，确定切换到下一组吗？' }),
    texts: { unconfirmed: '作答记录同步未确认，请稍后检查错题列表', brokenBatch: '下一组加载失败，请重试' },
    questionsOf: (items) => errorReviewQuestions(items, queinfo),
    fetchBatch: (_, shown) => nextErrorEntries(queinfo, shown, ownerId),
    fetchBody: async (entry) =>
      mergeErrorReviewQuestion(
        entry,
        await bookRequest('get', errorQuestionPath(queinfo, entry), {}, ownerId),
      ),
    record: (answered) => syncErrorAnswers(queinfo, answered, ownerId),
    remove: (question) => removeErrorQuestion(queinfo, question, ownerId),
  };
};

const kinds = {
  quecollect: {
    title: '收藏刷题',
    list: '/pages/queCollect/queCollect',
    removalQuestion: { title: '取消收藏', content: '确定取消收藏这道题吗？' },
  },
  errorbook: {
    title: '错题刷题',
    list: '/pages/errorBook/errorBook',
    removalQuestion: { title: '移出错题本', content: '确定移出这道题吗？' },
  },
} as const;

/** Opens the collection or the plain error book by the ids of its questions in this bank. */
export function openBookOfIds(
  bank: QuestionBank,
  argument: string | undefined,
  ownerId: string,
): ReviewedBook {
  const given = jsonArg(argument);
  const { type: kind, subject, chapter, sorl, isRank } = record(given);
  const of = recordedSubject(subject);
  if (!isRecord(given) || of?.bank !== bank || (kind !== 'quecollect' && kind !== 'errorbook')) {
    throw new Error(invalidParameters);
  }
  const filter = {
    ...bookFilter(of, text(chapter), ownerId),
    disruption: 0,
    ...(kind === 'errorbook' && { isRank }),
  };
  return {
    ...kinds[kind],
    kind,
    bank,
    place: [kind, of.recorded, text(chapter)],
    queinfo: { ...given, ...readPaging(given) },
    isHandedIn: false,
    corrects: false,
    isRandom: number(sorl) === 1,
    hasDiscussion: bank === 'new',
    skipQuestion: (unanswered) => ({
      title: '继续练习',
      content: `本组还有 ${unanswered} 题未作答，确定切换到下一组吗？`,
      confirmText: '继续练习',
    }),
    texts: { unconfirmed: '作答记录同步未确认，请稍后检查列表', brokenBatch: '题目列表加载失败，请重试' },
    questionsOf: (ids) => bookQuestions(ids, of.recorded),
    fetchBatch: (batch) => bookRequest('post', bookListPath(bank, kind, batch), filter, ownerId),
    fetchBody: async (entry) =>
      mergeBookQuestion(
        entry,
        await bookRequest('get', bookQuestionPath(bank, of.subject, entry.id), {}, ownerId),
      ),
    record: (answered) => Promise.all(answered.map((question) => recordBookAnswer(bank, question, ownerId))),
    remove: (question) => removeBookQuestion(bank, kind, question, ownerId),
  };
}
