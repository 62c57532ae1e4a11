import { holdOrientation, type Orientation } from '@/platform/orientation';
import { onHide, onShow, onUnload } from '@/shell';
import { ref, toValue, watch, type MaybeRefOrGetter } from 'vue';

/** Locks the screen's orientation while the page is in front, and releases it when the page is covered or closed. */
export function useOrientation(orientation: MaybeRefOrGetter<Orientation>): void {
  const inFront = ref(false);
  onShow(() => (inFront.value = true));
  onHide(() => (inFront.value = false));
  onUnload(() => (inFront.value = false));

  watch(
    () => inFront.value && toValue(orientation),
    (held, _, onCleanup) => held && onCleanup(holdOrientation(held)),
    { flush: 'sync' },
  );
}
