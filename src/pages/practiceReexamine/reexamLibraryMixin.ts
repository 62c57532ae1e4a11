// Holds the state of an error book or collection page, which `LibraryPage` draws.
import { onOwnerChange, useLoaded } from '@/api/loaded';
import { usePagedList } from '@/api/pages';
import { list } from '@/api/read';
import { currentOwner } from '@/api/user';
import { tellFailure } from '@/components/actions/checkLogin';
import { useAction } from '@/components/actions/useAction';
import { toast } from '@/platform/dialogs';
import { reexamineCategory, reexamineSubjects } from '@/questions/bank/reexamineSubjects';
import { reexamineQuestionKey } from '@/questions/reexamine/question';
import { onHide, onLoad, onUnload, push, scrollPage } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';
import { computed, ref, shallowRef } from 'vue';
import type { LibraryKind } from './libraries';
import {
  fetchAllQueIds,
  fetchLibraryPage,
  getChapterList,
  libraryPageSize,
  removeFromLibrary,
  type LibraryQuery,
  type LibraryRow,
} from './libraryApi';
import { listRequest } from './listRequest';

export type Library = ReturnType<typeof ReexamLibraryMixin>;

/** An empty text stands for all values of a filter. */
const wholeSubject = (subject: string) => ({ subject, chapter: '', queType: '', rank: 0 });
type Choice = ReturnType<typeof wholeSubject>;

/**
 * Paging, filters, removal and opening share one state. `choice` and `selType` feed `query`, which
 * `rows` uses as its filter and `lxQue` uses to fetch all matching questions, so a practice covers
 * the same selection as the list.
 */
export function ReexamLibraryMixin(kind: LibraryKind) {
  const selType = ref(reexamineCategory());
  const choice = shallowRef(wholeSubject(''));
  const catalogue = useLoaded(getChapterList, '章节加载失败');
  /**
   * The tap for which the questions are being loaded. It is cleared when the student does something else in the
   * meantime.
   */
  const opening = shallowRef<symbol>();
  /** The removed questions. A page of the list that was requested before a removal may still contain its question. */
  const removed = new Set<string>();
  // Set on unload, so that requests which finish later neither change the list nor show a message
  // on another page.
  let isClosed = false;

  // Built anew on each call, so it contains the current account and filters. An empty `queType` is
  // sent as null, while an empty `chapter` stays an empty text.
  const query = (): LibraryQuery => ({
    ...choice.value,
    userOpenid: currentOwner(),
    courseType: selType.value,
    queType: choice.value.queType || null,
  });
  // The account is part of the key, because two accounts may hold the same question and a removal
  // by one must not hide it from the other.
  const removalKey = (row: LibraryRow) => `${currentOwner()}:${reexamineQuestionKey(row)}`;

  async function getQuePage(page: number, asked: LibraryQuery) {
    const texts = { guest: '请登录后查看题目', failed: '题目加载失败' };
    const reply = await listRequest(() => fetchLibraryPage(kind, page, asked), texts);
    // The filter runs after the reply has arrived, so it also catches a question that was removed
    // while the page was on its way. A page may therefore have fewer rows than `libraryPageSize`.
    return { ...reply, records: reply.records.filter((row) => !removed.has(removalKey(row))) };
  }

  const rows = usePagedList(getQuePage, {
    filter: query,
    keyOf: reexamineQuestionKey,
    size: libraryPageSize,
  });

  async function loadChapters(): Promise<void> {
    // The list itself asks a guest to sign in.
    if (!currentOwner()) return;
    await catalogue.load(selType.value);
    // The failure is read from `catalogue` after loading. A failure that asks for signing in gets
    // no toast here.
    const failure = catalogue.failure.value;
    if (failure && failure.recovery !== 'signIn' && !isClosed) void toast('章节加载失败，请稍后重试');
  }

  async function choose(change: Partial<Choice>): Promise<void> {
    // `choice` is a shallow ref, so it needs a new object to trigger an update. Fields missing
    // from `change` keep their values: choosing a chapter keeps the subject, whereas `getSubjects`
    // passes all four fields and so resets the other filters.
    choice.value = { ...choice.value, ...change };
    opening.value = undefined;
    scrollPage(0);
    await rows.open();
  }

  const { run: del } = useAction(
    async (row: LibraryRow) => {
      // Both are taken before the request, because `removalKey` reads the current account, which
      // may be another one when the reply arrives.
      const [owner, key] = [currentOwner(), removalKey(row)];
      await removeFromLibrary(kind, row, owner);
      if (isClosed || owner !== currentOwner()) return;
      // `rows.remove` takes the row out of the list as it is now, and `removed` keeps it out of
      // pages that arrive later.
      removed.add(key);
      rows.remove(row);
      void toast('删除成功！');
    },
    { failed: '删除失败，请稍后再试！', key: removalKey },
  );

  async function lxQue(): Promise<void> {
    if (opening.value) return;
    if (!currentOwner()) return toast('请先登录');
    // Each symbol is unique, so a late reply can tell whether it still counts. If the page is
    // hidden during tap A and the student then makes tap B, `opening` holds B when A's reply
    // arrives: A opens nothing, reports nothing and leaves B's busy state alone.
    const tap = (opening.value = Symbol());
    try {
      const all = await fetchAllQueIds(kind, query());
      if (opening.value !== tap) return;
      const queinfo = { ...all, type: kind, answerType: 'answer' };
      if (list(all.records).length === 0) void toast('暂时没有题目哦');
      else await push(pageUrl('/pages/practiceReexamine/answerQueOne/answerQueOne', { queinfo }));
    } catch (failure) {
      if (opening.value === tap) tellFailure(failure, '题目加载失败，请重试');
    } finally {
      if (opening.value === tap) opening.value = undefined;
    }
  }

  function goDetail({ id: queId, queType, userAnswer }: LibraryRow): Promise<boolean> {
    const param = { queId, queType, type: 'look', userAnswer };
    return push(pageUrl('/pages/practiceReexamine/queDetail/queDetail', { param }));
  }

  onLoad(async (given) => {
    selType.value = reexamineCategory(given.selType);
    // The category and the subject must be set before the requests start, because `rows` takes its
    // filter from them.
    choice.value = wholeSubject(reexamineSubjects[selType.value][0]);
    await Promise.all([rows.open(), loadChapters()]);
  });
  onHide(() => (opening.value = undefined));
  onUnload(() => {
    opening.value = undefined;
    isClosed = true;
  });
  onOwnerChange(() => {
    opening.value = undefined;
    removed.clear();
    return loadChapters();
  });

  return {
    kind,
    selType,
    choice,
    catalogue,
    rows,
    libraryBusy: computed(() => opening.value !== undefined),
    choose,
    getSubjects: (subject: string) => choose(wholeSubject(subject)),
    del,
    lxQue,
    goDetail,
    updatePageList: rows.open,
  };
}
