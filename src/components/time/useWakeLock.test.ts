/*
 * Replaces the browser's wake lock with a fake that keeps every granted lock in `held` until it is
 * released. An empty set therefore means that no lock was left behind, whatever the order of
 * granting and releasing.
 */
import { render } from '@testing-library/vue';
import { expect, it, onTestFinished, vi } from 'vitest';
import { defineComponent, h, ref } from 'vue';
import { resetDevice } from '@/platform/simulated/device';
import { useWakeLock } from './useWakeLock';

it('asks for the lock again when the app returns, and leaves none behind', async () => {
  const held = new Set<object>();
  const request = vi.fn(() => {
    const lock = { release: () => void held.delete(lock) };
    held.add(lock);
    return Promise.resolve(lock);
  });
  // It has to be configurable, or the cleanup could not delete it again.
  Object.defineProperty(navigator, 'wakeLock', { configurable: true, value: { request } });
  onTestFinished(() => {
    Reflect.deleteProperty(navigator, 'wakeLock');
    resetDevice();
  });
  const isWanted = ref(true);
  const page = render(
    defineComponent(() => {
      useWakeLock(() => isWanted.value);
      return () => h('p');
    }),
  );

  // The lock is no longer wanted by the time the browser grants it.
  isWanted.value = false;
  await expect.poll(() => held.size).toBe(0);

  isWanted.value = true;
  document.dispatchEvent(new Event('visibilitychange'));
  // The three requests belong to the mount, the renewed wish and the app's return. After the
  // unmount, the same event must not add a fourth.
  expect(request).toHaveBeenCalledTimes(3);
  page.unmount();
  await expect.poll(() => held.size).toBe(0);
  document.dispatchEvent(new Event('visibilitychange'));
  expect(request).toHaveBeenCalledTimes(3);
});
