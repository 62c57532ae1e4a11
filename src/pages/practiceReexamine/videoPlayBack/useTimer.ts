import { onScopeDispose } from 'vue';

/** Returns a timer that runs one function at a time and stops with its component. */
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
