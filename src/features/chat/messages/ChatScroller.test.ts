/*
 * Checks that the message list stays at its end while its height changes, with a stubbed
 * `ResizeObserver` and invented measures in place of a real layout.
 */
import { fireEvent, render } from '@testing-library/vue';
import { expect, it, onTestFinished, vi } from 'vitest';
import ChatScroller from './ChatScroller.vue';

it('follows the newest message when the list has become shorter just before it grows', () => {
  let resized = () => {};
  vi.stubGlobal(
    'ResizeObserver',
    class {
      constructor(callback: () => void) {
        resized = callback;
      }
      observe() {}
      disconnect() {}
    },
  );
  onTestFinished(() => void vi.unstubAllGlobals());
  const list = render(ChatScroller).getByRole('log');
  let [top, height] = [0, 0];
  // Setting `scrollTop` is capped as in a browser: a height of 2100 with 500 visible allows 1600
  // at most.
  Object.defineProperties(list, {
    clientHeight: { value: 500 },
    scrollHeight: { get: () => height },
    scrollTop: { get: () => top, set: (value: number) => (top = Math.min(value, height - 500)) },
  });
  const resize = (to: number) => {
    height = to;
    resized();
  };

  resize(2000);
  void fireEvent.scroll(list);
  resize(1800);
  // The browser reports the shorter list's new place only after the next message has come.
  height = 2100;
  // From the 1300 that a height of 1800 allows, the end is now 300 further down, which must not
  // pass for a reader who has scrolled up.
  void fireEvent.scroll(list);
  resized();
  expect(list.scrollTop).toBe(1600);
});
