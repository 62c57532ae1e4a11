// Adds a further page of a long list to the screen a few rows at a time. The page arrives while the student scrolls,
// and drawing all its rows in one frame would stop a slow phone for more than 100 ms.
import type { ListState, PagedList } from '@/api/pages';
import { painted } from '@/platform/painted';
import { computed, ref, watch } from 'vue';

const rowsAtOnce = 2;
const loadingMore: ListState = { phase: 'loading', anew: false };

/**
 * Returns the items to draw now and the state to show with them: a page counts as loading until its last row is drawn.
 * `isLong` tells whether the list is taller than the screen.
 */
export function useDrawnItems<Item>(list: () => PagedList<Item>, isLong: () => boolean) {
  const all = computed(() => list().items.value);
  const state = computed(() => list().state.value);
  const limit = ref(Infinity);

  async function drawGradually(from: number): Promise<void> {
    limit.value = from;
    while (limit.value < all.value.length) {
      // A frame without new rows lets a slow phone catch up, so that its delays do not add up.
      await painted();
      await painted();
      limit.value += rowsAtOnce;
    }
    limit.value = Infinity;
  }

  // Only a further page is held back. A first page, a refresh and an edit are drawn at once.
  watch([all, state], async ([items], [itemsBefore, stateBefore]) => {
    const hasGrown =
      stateBefore.phase === 'loading' && !stateBefore.anew && items.length > itemsBefore.length;
    if (hasGrown && limit.value === Infinity && isLong()) await drawGradually(itemsBefore.length);
  });

  return {
    items: computed(() => all.value.slice(0, limit.value)),
    state: computed(() => (limit.value < all.value.length ? loadingMore : state.value)),
  };
}
