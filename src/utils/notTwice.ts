const DOUBLE_TAP = 500;

/** For a button that removes its row: the next row moves under the finger, and would take the second of two taps. */
export function notTwice<Args extends unknown[]>(
  act: (...args: Args) => unknown,
): (...args: Args) => unknown {
  let last = -Infinity;
  return (...args) => {
    if (performance.now() - last < DOUBLE_TAP) return undefined;
    last = performance.now();
    return act(...args);
  };
}
