// The state of a book's list for one subject at a time. `BookListPage` draws it.
import { usePagedList } from '@/api/pages';
import { currentOwner } from '@/api/user';
import { onLoad, push, scrollPage } from '@/shell';
import { mulPrecision } from '@/utils/decimalUtils';
import { pageUrl } from '@/utils/pageUrl';
import { ref, shallowRef } from 'vue';
import { bankSubjects, type BankSubject } from '../bank/subjects';
import { bookFilter, bookPath, type BookKind } from './bookApi';
import { fetchBookPage, type BookPage, type BookRow } from './bookListApi';

interface BookListOptions {
  kind: BookKind;
  /** The name of the request for a page, and the number of rows on a page. */
  call: 'pageByItems' | 'quePage';
  size: number;
  /** Returns the filters and the sort order that the page adds to the subject and the chapter. */
  more?: (subject: BankSubject) => object;
  /** Called with the request for each first page. */
  onFirstPage?: (page: Promise<BookPage>) => void;
}

export type BookList = ReturnType<typeof useBookList>;

export function useBookList({ kind, call, size, more, onFirstPage }: BookListOptions) {
  const subject = shallowRef<BankSubject>(bankSubjects.管综逻辑);
  const chapter = ref('全部');
  const filter = () => ({
    ...bookFilter(subject.value, chapter.value, currentOwner()),
    ...more?.(subject.value),
  });

  const rows = usePagedList(
    (page, asked) => {
      const reply = fetchBookPage(`${bookPath(subject.value.bank, kind)}/${call}/${page}/${size}`, asked);
      if (page === 1) onFirstPage?.(reply);
      return reply;
    },
    { filter, keyOf: ({ isUserInput, id }: BookRow) => `${isUserInput}:${id}`, size },
  );
  onLoad(rows.open);

  /** Loads the list again after a change of the filter. */
  async function reopen(): Promise<void> {
    scrollPage(0);
    await rows.open();
  }

  async function chooseChapter(chosen: string): Promise<void> {
    chapter.value = chosen;
    await reopen();
  }

  async function chooseSubject(name: BankSubject['name']): Promise<void> {
    subject.value = bankSubjects[name];
    await chooseChapter('全部');
  }

  async function openRow(row: BookRow): Promise<void> {
    const queinfo = {
      queId: row.id,
      section: row.section,
      accuracy: Math.round(mulPrecision(row.accuracy, 1000)) / 10,
      subject: row.subject,
      isUserInput: row.isUserInput,
      examTag: subject.value.bank === 'legacy' ? 0 : 1,
      // The `pagePath` "examList" tells the review to show the student's answer.
      ...(kind === 'errorbook'
        ? { pagePath: 'examList', userAnswer: row.userErrorSelect }
        : { pagePath: 'searchQue' }),
    };
    await push(pageUrl('/pages/examList/easyErrorQue/easyErrorQue', { queinfo }));
  }

  return { subject, chapter, filter, rows, reopen, chooseChapter, chooseSubject, openRow };
}
