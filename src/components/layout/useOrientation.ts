import { holdOrientation, type Orientation } from '@/platform/orientation';
import { onHide, onShow, onUnload } from '@/shell';
import { ref, toValue, watch, type MaybeRefOrGetter } from 'vue';

/** Holds the screen this way up while the page is in front, and lets go on every way out. */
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
