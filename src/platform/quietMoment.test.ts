/*
 * Checks on a fake clock that prefetching waits out a download failing after 3 seconds.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { beforePrefetching, quietMoment } from './quietMoment';

afterEach(() => vi.useRealTimers());

it('waits for an urgent download, and goes on even when that fails', async () => {
  vi.useFakeTimers();
  const prefetch = vi.fn();
  void quietMoment().then(prefetch);
  // This still counts although `quietMoment` is already running, because `urgent` is read only
  // after the first idle wait.
  beforePrefetching(new Promise((_, reject) => setTimeout(reject, 3000, new Error('offline'))));

  await vi.advanceTimersByTimeAsync(2900);
  expect(prefetch).not.toHaveBeenCalled();
  // Reaches 3900 ms, leaving time for the second quiet moment after the failure at 3000.
  await vi.advanceTimersByTimeAsync(1000);
  expect(prefetch).toHaveBeenCalledOnce();
});
