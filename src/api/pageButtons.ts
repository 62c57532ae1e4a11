// A list that shows one page at a time and is turned with buttons. `PageBar` draws the buttons, `PageRows` the rows.
//
//   const jobs = usePageButtons((page, teacher) => fetchJobs(teacher, page), () => typedTeacher.value);
//   onLoad(jobs.open);
//
//   <PageRows v-slot="{ row }" :list="jobs" empty="还没有作业"><JobCard :job="row" /></PageRows>
//   <PageBar :list="jobs" />
import { toast } from '@/platform/dialogs';
import { computed, type ComputedRef } from 'vue';
import { useLoaded, type LoadFailure } from './loaded';
import type { PageResult } from '@/api/pages';

export interface PageButtonOptions {
  /** The toasts for turning past either end. An empty text shows nothing. */
  firstText?: string;
  lastText?: string;
  /** The text for a failed load that brings no message of its own. */
  failed?: string;
  /** Which page to show when the requested one has become empty; the one before it by default. */
  whenEmptied?: 'before' | 'first';
  /** Every request reads the filter again, so turning a page also applies what was typed but not searched for. */
  liveFilter?: boolean;
}

export interface ButtonList<Row> {
  rows: ComputedRef<Row[]>;
  /** Counted from 1. */
  current: ComputedRef<number>;
  /** The page count and the row count are undefined until a page has arrived. */
  pages: ComputedRef<number | undefined>;
  total: ComputedRef<number | undefined>;
  /** "there" as long as a page can be shown, also while another one loads or after it has failed. */
  phase: ComputedRef<'loading' | 'failed' | 'there'>;
  loading: ComputedRef<boolean>;
  failure: ComputedRef<LoadFailure | undefined>;
  /** Drops the rows, reads the filter and loads page 1: at first, and for a new search or tab. */
  open: () => Promise<void>;
  canTurn: (by: 1 | -1) => boolean;
  turn: (by: 1 | -1) => Promise<void>;
  /** Loads this page, or shows a toast when there is no such page. */
  goTo: (page: number) => Promise<void>;
  /** Loads the current page again, for example after a write. */
  reload: () => Promise<void>;
  /** Takes a row off the page at once. Call `reload` as well, because the rows behind it have moved up. */
  remove: (row: Row) => void;
  /** Repeats the request that failed. */
  retry: () => Promise<unknown>;
}

type Page<Row> = Omit<PageResult<Row>, 'current'>;

/**
 * `load` fetches one page, counted from 1. `filter` returns a copy of what is chosen; later pages are requested with the
 * copy that `open` took. Late responses are dropped, and another account gets its own list.
 */
export function usePageButtons<Row, Filter>(
  load: (page: number, filter: Filter) => Promise<Page<Row>>,
  filter: () => Filter,
  options: PageButtonOptions = {},
): ButtonList<Row> {
  const { firstText = '当前已经是第一页了', lastText = '当前已经是最后一页了' } = options;
  let taken: { filter: Filter } | undefined;

  async function fetchFilled(page: number, chosen: Filter): Promise<PageResult<Row>> {
    const result = await load(page, chosen);
    if (result.records.length > 0 || page <= 1) return { ...result, current: page };
    const before = Math.max(1, Math.min(page - 1, result.pages));
    return fetchFilled(options.whenEmptied === 'first' ? 1 : before, chosen);
  }

  const loaded = useLoaded(fetchFilled, options.failed);
  const current = computed(() => loaded.value.value?.current ?? 1);
  const pages = computed(() => loaded.value.value?.pages);

  async function show(page: number): Promise<void> {
    if (!taken || options.liveFilter) taken = { filter: filter() };
    await loaded.load(page, taken.filter);
  }

  const exists = (page: number) => Number.isInteger(page) && page >= 1 && page <= (pages.value ?? 0);

  async function showOrRefuse(page: number, refusal: string): Promise<void> {
    // Before the first response nobody knows where the list ends.
    if (pages.value === undefined) return;
    if (exists(page)) await show(page);
    else if (refusal) void toast(refusal, { duration: 2000 });
  }

  return {
    rows: computed(() => loaded.value.value?.records ?? []),
    current,
    pages,
    total: computed(() => loaded.value.value?.total),
    phase: computed(() => loaded.shown.value.phase),
    loading: loaded.loading,
    failure: loaded.failure,
    open() {
      loaded.drop();
      taken = undefined;
      return show(1);
    },
    canTurn: (by) => exists(current.value + by),
    turn: (by) => showOrRefuse(current.value + by, by < 0 ? firstText : lastText),
    goTo: (page) => showOrRefuse(page, '请输入正确的页数'),
    reload: () => show(current.value),
    remove: (row) =>
      loaded.change((page) => ({ ...page, records: page.records.filter((other) => other !== row) })),
    retry: loaded.retry,
  };
}
