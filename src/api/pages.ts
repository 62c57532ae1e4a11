// Lists that the service gives out page by page, and the one paginator behind every list screen.
//
//   const orders = usePagedList((page) => loadOrders(status.value, page));
//   onLoad(orders.open);
//   onReachBottom(orders.more);
//   onPullDownRefresh(orders.refresh);
import { computed, onActivated, onDeactivated, shallowRef, type ComputedRef, type ShallowRef } from 'vue';
import { list, number, record } from './read';

export interface PageResult<Item> {
  records: Item[];
  /** From 1. */
  current: number;
  pages: number;
  total: number;
}

export function readPage<Item>(data: unknown, readItem: (item: unknown) => Item): PageResult<Item> {
  const page = record(data);
  return {
    records: list(page.records).map(readItem),
    current: number(page.current),
    pages: number(page.pages),
    total: number(page.total),
  };
}

/** What a list screen draws, from top to bottom. */
export type ListRow<Item> = { type: 'item'; item: Item } | { type: 'loading' | 'failed' | 'empty' };

export interface PagedList<Item> {
  /** Set it to a changed copy when an item was edited or removed. */
  items: ShallowRef<Item[]>;
  rows: ComputedRef<ListRow<Item>[]>;
  /** There is a next page, and `more` would load it now. */
  hasMore: ComputedRef<boolean>;
  /** Starts anew without the old items: at first, and for another filter. */
  open: () => Promise<void>;
  /** Starts anew; the old items stay until the new ones are there. */
  refresh: () => Promise<void>;
  /** The next page, if there is one. A failure stops this until the student has tapped `retry`. */
  more: () => Promise<void>;
  retry: () => Promise<void>;
}

/**
 * `load` gives one page, counted from 1, and rejects when it has none to give. Without `pages` it is the only one.
 * `join` is for lists that grow at their head: what was added meanwhile moves the last items to the next page.
 */
export function usePagedList<Item>(
  load: (page: number) => Promise<{ records: Item[]; pages?: number }>,
  join = (shown: Item[], next: Item[]) => [...shown, ...next],
): PagedList<Item> {
  const items = shallowRef<Item[]>([]);
  const state = shallowRef<{ phase: 'loading' | 'failed' | 'partial' | 'complete'; page: number }>({
    phase: 'loading',
    page: 1,
  });
  let latest = 0;
  let covered = false;
  let waiting = false;

  async function loadPage(page: number): Promise<void> {
    const ticket = ++latest;
    state.value = { phase: 'loading', page };
    waiting = covered;
    if (waiting) return;
    try {
      const { records, pages = 1 } = await load(page);
      if (ticket !== latest) return;
      items.value = page === 1 ? records : join(items.value, records);
      state.value = { phase: page < pages ? 'partial' : 'complete', page };
    } catch (error) {
      if (ticket !== latest) return;
      console.info('A page of a list could not be loaded.', error);
      state.value = { phase: 'failed', page };
    }
  }

  // A covered page asks the service for nothing; what it was told to load comes when the student returns to it.
  onDeactivated(() => (covered = true));
  onActivated(async () => {
    covered = false;
    if (waiting) await loadPage(state.value.page);
  });

  const rows = computed((): ListRow<Item>[] => {
    const found = items.value.map((item) => ({ type: 'item', item }) as const);
    const { phase, page } = state.value;
    // What is missing is told where it belongs: the first page above the old items, any other below them.
    if (phase === 'failed') return page === 1 ? [{ type: phase }, ...found] : [...found, { type: phase }];
    if (phase === 'loading' && (page > 1 || !found.length)) return [...found, { type: phase }];
    return found.length ? found : [{ type: 'empty' }];
  });

  return {
    items,
    rows,
    hasMore: computed(() => state.value.phase === 'partial'),
    async open() {
      items.value = [];
      await loadPage(1);
    },
    refresh: () => loadPage(1),
    async more() {
      const { phase, page } = state.value;
      if (phase === 'partial') await loadPage(page + 1);
    },
    async retry() {
      const { phase, page } = state.value;
      if (phase === 'failed') await loadPage(page);
    },
  };
}
