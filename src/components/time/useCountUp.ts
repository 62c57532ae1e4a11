import { computed, onScopeDispose, ref } from 'vue';

const TICK = 250;

/**
 * A clock that counts whole seconds upwards, from `begun`. It is calculated from timestamps, so it is right again at
 * once after the browser has suspended its timers in the background.
 */
export function useCountUp(begun = 0) {
  const elapsed = ref(1000 * begun);
  /** While the clock runs, this is the time at which it would have shown 0. */
  let origin: number | undefined;
  let timer: ReturnType<typeof setInterval> | undefined;

  function tick(): void {
    if (origin !== undefined) elapsed.value = Math.max(0, Date.now() - origin);
  }

  function start(): void {
    if (origin !== undefined) return;
    origin = Date.now() - elapsed.value;
    timer = setInterval(tick, TICK);
  }

  function pause(): void {
    tick();
    clearInterval(timer);
    origin = undefined;
  }

  function reset(): void {
    pause();
    elapsed.value = 0;
  }

  onScopeDispose(pause);

  return { seconds: computed(() => Math.floor(elapsed.value / 1000)), start, pause, reset };
}
