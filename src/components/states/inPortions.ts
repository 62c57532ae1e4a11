// For a list that the service sends whole. `ListView` draws it a few rows at a time, as the student scrolls, because
// hundreds of rows at once would stop a slow phone.
//
//   const jobs = inPortions(usePagedList(async () => ({ records: await fetchJobs() }), { keyOf, size: Infinity }));
import type { PagedList } from '@/api/pages';
import { computed, ref } from 'vue';

const PORTION = 20;

export function inPortions<Item>(list: PagedList<Item>): PagedList<Item> {
  const most = ref(PORTION);
  return {
    ...list,
    items: computed(() => list.items.value.slice(0, most.value)),
    state: computed(() =>
      list.state.value.phase === 'complete' && list.items.value.length > most.value
        ? { phase: 'partial' }
        : list.state.value,
    ),
    open() {
      most.value = PORTION;
      return list.open();
    },
    more() {
      most.value += PORTION;
      return Promise.resolve();
    },
  };
}
