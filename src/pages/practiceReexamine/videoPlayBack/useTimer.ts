import { onScopeDispose } from 'vue';

/** Waits for one thing at a time, and no longer than its component lives. */
export function useTimer() {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const stop = () => clearTimeout(timer);
  onScopeDispose(stop);
  return {
    stop,
    start(ms: number, then: () => unknown) {
      stop();
      timer = setTimeout(then, ms);
    },
  };
}
