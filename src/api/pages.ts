// Loads a list page by page as the student scrolls. `ListView` draws it.
//
//   const orders = usePagedList((page, status) => loadOrders(status, page, 10), {
//     filter: () => status.value,
//     keyOf: (order) => order.id,
//     size: 10,
//   });
//   onLoad(orders.open);
//   watch(status, orders.open);
//   onPullDownRefresh(orders.refresh);
import { computed, onActivated, onDeactivated, shallowRef, type ComputedRef, type ShallowRef } from 'vue';
import { loadFailure, onOwnerChange, type LoadFailure } from './loaded';
import { isRecord, listOf, number, shape } from './read';
import { Refusal } from './refusal';
import { onLoginBack } from './user';

export interface PageResult<Item> {
  records: Item[];
  /** The page's number, counted from 1. */
  current: number;
  pages: number;
  total: number;
}

/** Throws when the response has no data: that load has failed, and the list isn't empty. */
export function readPage<Item>(data: unknown, readItem: (item: unknown) => Item): PageResult<Item> {
  if (!isRecord(data)) throw new Refusal('', { code: 0 });
  return shape({ records: listOf(readItem), current: number, pages: number, total: number })(data);
}

/** The part of a response that the list needs. A response without `pages` counts as the only page. */
type Page<Item> = Pick<PageResult<Item>, 'records'> & Partial<PageResult<Item>>;

/** `anew` is true when the first page is loading or has failed, and false for a later page. */
export type ListState =
  | { phase: 'loading'; anew: boolean }
  | { phase: 'failed'; anew: boolean; failure: LoadFailure }
  | { phase: 'partial' | 'complete' };

export interface PagedList<Item> {
  /** The loaded items. After editing an item, assign a changed copy of the array. */
  items: ShallowRef<Item[]>;
  state: Readonly<ShallowRef<ListState>>;
  /** The number of items on all pages; undefined until it is known. */
  total: ComputedRef<number | undefined>;
  keyOf: (item: Item) => PropertyKey;
  /** Clears the items, reads the filter and loads the first page. Call it at first, and when the filter changes. */
  open: () => Promise<void>;
  /** Reloads the first page with the same filter. The old items stay until the new ones have arrived. */
  refresh: () => Promise<void>;
  /** Loads the next page, if there is one. After a failure it does nothing until `retry` is called. */
  more: () => Promise<void>;
  retry: () => Promise<void>;
  /** Removes an item that the service has deleted. */
  remove: (item: Item) => void;
}

interface ListOptions<Item> {
  keyOf: (item: Item) => PropertyKey;
  /** The page size that `load` requests. */
  size: number;
}

/**
 * `load` fetches one page, counted from 1, and rejects when it fails. `filter` returns a copy of the current filter,
 * which is used for all pages even if the student keeps typing. The list starts again when the account changes.
 */
export function usePagedList<Item, Filter>(
  load: (page: number, filter: Filter) => Promise<Page<Item>>,
  options: ListOptions<Item> & { filter: () => Filter },
): PagedList<Item>;
export function usePagedList<Item>(
  load: (page: number) => Promise<Page<Item>>,
  options: ListOptions<Item>,
): PagedList<Item>;
export function usePagedList<Item>(
  load: (page: number, filter: unknown) => Promise<Page<Item>>,
  { keyOf, size, filter }: ListOptions<Item> & { filter?: () => unknown },
): PagedList<Item> {
  const items = shallowRef<Item[]>([]);
  const state = shallowRef<ListState>({ phase: 'loading', anew: true });
  const told = shallowRef<number>();
  let taken: { filter: unknown } | undefined;
  /**
   * How many rows of the service's list have been read. A deletion moves later rows up into pages that were already
   * read, so the next page is calculated from this count.
   */
  let passed = 0;
  let latest = 0;
  let covered = false;
  let waiting = false;

  const hasOwnerChanged = onOwnerChange(() => taken && open());
  onLoginBack(retry);

  async function loadPage(anew: boolean): Promise<void> {
    if (hasOwnerChanged()) return open();
    const ticket = ++latest;
    const page = anew ? 1 : Math.floor(passed / size) + 1;
    taken ??= { filter: filter?.() };
    state.value = { phase: 'loading', anew };
    waiting = covered;
    if (waiting) return;
    try {
      const reply = await load(page, taken.filter);
      if (ticket !== latest) return;
      await (hasOwnerChanged() ? open() : take(reply, page, anew));
    } catch (error) {
      if (ticket !== latest) return;
      if (hasOwnerChanged()) return open();
      state.value = { phase: 'failed', anew, failure: loadFailure(error, '') };
    }
  }

  async function take(reply: Page<Item>, page: number, anew: boolean): Promise<void> {
    const { records, pages = 1 } = reply;
    // The reader turns a missing total into 0, so a total below the number of rows means that it is unknown.
    const total = (reply.total ?? -1) < records.length ? undefined : reply.total;
    const gone = anew || total === undefined ? 0 : (told.value ?? total) - total;
    told.value = total;
    // Rows were deleted elsewhere, so unread rows may have moved up to an earlier page.
    if (gone > 0) {
      passed = Math.max(0, passed - gone);
      return loadPage(false);
    }
    passed = page * size;
    // An item that arrives twice keeps its first position and gets its newest content.
    const all = anew ? records : [...items.value, ...records];
    items.value = [...new Map(all.map((item) => [keyOf(item), item])).values()];
    state.value = { phase: page < pages ? 'partial' : 'complete' };
  }

  async function open(): Promise<void> {
    items.value = [];
    told.value = undefined;
    taken = undefined;
    await loadPage(true);
  }

  async function retry(): Promise<void> {
    if (state.value.phase === 'failed') await loadPage(state.value.anew);
  }

  function remove(item: Item): void {
    const left = items.value.filter((other) => keyOf(other) !== keyOf(item));
    if (left.length < items.value.length) {
      items.value = left;
      passed = Math.max(0, passed - 1);
      told.value &&= told.value - 1;
    }
    // A response in flight may date from before or after the deletion, so that page is requested again.
    if (state.value.phase === 'loading') void loadPage(state.value.anew);
  }

  // A covered page sends no requests. A load that is started meanwhile waits until the student returns to the page.
  onDeactivated(() => (covered = true));
  onActivated(async () => {
    covered = false;
    if (waiting && state.value.phase === 'loading') await loadPage(state.value.anew);
  });

  return {
    items,
    state,
    total: computed(() => told.value ?? (state.value.phase === 'complete' ? items.value.length : undefined)),
    keyOf,
    open,
    refresh: () => loadPage(true),
    async more() {
      if (state.value.phase === 'partial') await loadPage(false);
    },
    retry,
    remove,
  };
}
