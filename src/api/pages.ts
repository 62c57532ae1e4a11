// Lists that the service gives out page by page, and the one paginator behind every list screen; ListView draws it.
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
import { listOf, number, shape } from './read';
import { onLoginBack } from './user';

export interface PageResult<Item> {
  records: Item[];
  /** From 1. */
  current: number;
  pages: number;
  total: number;
}

export const readPage = <Item>(data: unknown, readItem: (item: unknown) => Item): PageResult<Item> =>
  shape({ records: listOf(readItem), current: number, pages: number, total: number })(data);

/** What a list needs of a page. Without `pages` it is the only one. */
type Page<Item> = Pick<PageResult<Item>, 'records'> & Partial<PageResult<Item>>;

/** `anew`: it is about the list's beginning, not about what follows the items. */
export type ListState =
  | { phase: 'loading'; anew: boolean }
  | { phase: 'failed'; anew: boolean; failure: LoadFailure }
  | { phase: 'partial' | 'complete' };

export interface PagedList<Item> {
  /** Set it to a changed copy when an item was edited. */
  items: ShallowRef<Item[]>;
  state: Readonly<ShallowRef<ListState>>;
  /** How many there are on all pages; undefined until that is known. */
  total: ComputedRef<number | undefined>;
  keyOf: (item: Item) => PropertyKey;
  /** Starts anew without the old items and takes the filter: at first, and for another filter. */
  open: () => Promise<void>;
  /** Starts anew with the same filter; the old items stay until the new ones are there. */
  refresh: () => Promise<void>;
  /** The next page, if there is one. A failure stops this until the student has tapped `retry`. */
  more: () => Promise<void>;
  retry: () => Promise<void>;
  /** Takes out an item that the service has removed. */
  remove: (item: Item) => void;
}

interface ListOptions<Item> {
  keyOf: (item: Item) => PropertyKey;
  /** How many `load` asks for on a page. */
  size: number;
}

/**
 * `load` gives one page, counted from 1, and rejects when it has none to give. `filter` gives a copy of what is chosen:
 * all pages are asked with it, whatever is typed meanwhile. Another account gets its own list.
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
  /** How many rows of the service's list lie behind. Each removal moves the later ones up, into pages that were read. */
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
    // A reply without a total is read as 0.
    const total = (reply.total ?? -1) < records.length ? undefined : reply.total;
    const gone = anew || total === undefined ? 0 : (told.value ?? total) - total;
    told.value = total;
    // Rows were removed without our knowing: what moved up may lie before this page.
    if (gone > 0) {
      passed = Math.max(0, passed - gone);
      return loadPage(false);
    }
    passed = page * size;
    // Each item once: where it stood first, as it came last.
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
    // A page on its way may have been cut before the removal or after it.
    if (state.value.phase === 'loading') void loadPage(state.value.anew);
  }

  // A covered page asks the service for nothing; what it was told to load comes when the student returns to it.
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
