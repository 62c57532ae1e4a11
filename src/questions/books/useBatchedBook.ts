// The state of a list whose questions are practised in batches of ten. The next batch is loaded in advance, so that no
// tap has to wait.
import { record } from '@/api/read';
import { currentOwner } from '@/api/user';
import { push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';
import { shallowRef } from 'vue';
import { bookListPath, bookRequest, type BookKind } from './bookApi';
import type { BookRow } from './bookListApi';
import { normalizeBookIds, shuffledBookIds } from './bookQuestionKit';
import { readPaging } from './errorReviewKit';
import { useBookList } from './useBookList';

const readBatch = (reply: unknown) => ({
  ...readPaging(record(reply)),
  queIdList: normalizeBookIds(record(reply).queIdList),
});

/** `order` returns the sort order, which is sent with every request and passed to the review. */
export function useBatchedBook(kind: BookKind, order: () => object = () => ({})) {
  const held = shallowRef<ReturnType<typeof readBatch>>();
  let latest = 0;

  const book = useBookList({
    kind,
    call: 'quePage',
    size: 10,
    more: order,
    onFirstPage(page) {
      held.value = undefined;
      void hold(page);
    },
  });

  async function hold(reply: Promise<unknown>): Promise<void> {
    const ticket = ++latest;
    // If the request fails, the current batch is kept, and the next tap opens it again.
    const batch = await reply.then(readBatch, () => undefined);
    if (!batch || ticket !== latest) return;
    // The book has become shorter, and this batch no longer exists.
    if (batch.queIdList.length === 0 && batch.current > 1) return fetchBatch(1);
    held.value = batch;
  }

  function fetchBatch(batch: number): Promise<void> {
    const path = bookListPath(book.subject.value.bank, kind, batch);
    return hold(bookRequest('post', path, { ...book.filter(), disruption: 0 }, currentOwner()));
  }

  async function updateQueInfo(): Promise<void> {
    if (held.value) await fetchBatch((held.value.current % held.value.pages) + 1);
  }

  async function updateQuePage(): Promise<void> {
    latest += 1;
    held.value = undefined;
    await book.rows.refresh();
  }

  /** Opens the current batch. With `sorl` 1, its questions are shuffled. */
  async function practise(sorl: 0 | 1): Promise<void> {
    if (!held.value) return;
    const { bank, recorded: subject } = book.subject.value;
    const queIdList = sorl ? shuffledBookIds(held.value.queIdList) : held.value.queIdList;
    const queinfo = {
      ...held.value,
      queIdList,
      subject,
      chapter: book.chapter.value,
      type: kind,
      sorl,
      ...order(),
    };
    const page =
      bank === 'legacy'
        ? '/pages/errorBook/answerQue/answerQue'
        : '/pages/errorBook/answerNewQue/answerNewQue';
    if (await push(pageUrl(page, { queinfo }))) await updateQueInfo();
  }

  /**
   * Takes a removed question out of the list. The current batch is loaded again, because the later questions have
   * moved up.
   */
  async function drop(row: BookRow): Promise<void> {
    const batch = held.value;
    if (batch) held.value = { ...batch, queIdList: batch.queIdList.filter((id) => id !== row.id) };
    book.rows.remove(row);
    if (held.value) await fetchBatch(held.value.current);
  }

  return { book, held, practise, drop, updateQuePage, updateQueInfo };
}
