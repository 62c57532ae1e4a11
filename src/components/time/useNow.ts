// The current time as a ref, for countdowns. It is not updated while the page is covered.
import { onHide, onShow } from '@/shell';
import { onBeforeUnmount, ref, type Ref } from 'vue';

export function useNow(everyMs: number): Readonly<Ref<number>> {
  const now = ref(Date.now());
  const tick = () => void (now.value = Date.now());
  let ticking: ReturnType<typeof setInterval> | undefined;
  const rest = () => clearInterval(ticking);

  onShow(() => {
    rest();
    tick();
    ticking = setInterval(tick, everyMs);
  });
  onHide(rest);
  onBeforeUnmount(rest);

  return now;
}
