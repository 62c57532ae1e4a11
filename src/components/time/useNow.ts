// The current time as a ref, for countdowns. It is not updated while the page is covered.
import { onHide, onShow } from '@/shell';
import { onBeforeUnmount, ref, type Ref } from 'vue';

/**
 * The ticks fall on whole multiples of `everyMs`, so a tick for every minute comes as the minute begins. With `lateBy`,
 * each comes that many milliseconds later.
 */
export function useNow(everyMs: number, lateBy = 0): Readonly<Ref<number>> {
  const now = ref(Date.now());
  let next: ReturnType<typeof setTimeout> | undefined;
  const rest = () => clearTimeout(next);

  function tick(): void {
    rest();
    now.value = Date.now();
    next = setTimeout(tick, everyMs - ((now.value - lateBy) % everyMs));
  }

  onShow(tick);
  onHide(rest);
  onBeforeUnmount(rest);

  return now;
}
