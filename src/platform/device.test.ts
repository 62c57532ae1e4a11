/*
 * Drives `onCoveredFoot` with a simulated viewport whose sizes the test changes by hand before it
 * sends each event.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { onCoveredFoot } from './device';

it('counts the foot of the page as covered only as far as the browser has not moved the page up', () => {
  const viewport = Object.assign(new EventTarget(), { height: 500, scale: 1, offsetTop: 0 });
  vi.stubGlobal('visualViewport', viewport);
  vi.stubGlobal('innerHeight', 800);
  onTestFinished(() => void vi.unstubAllGlobals());
  const listener = vi.fn();
  const stop = onCoveredFoot(listener);

  viewport.dispatchEvent(new Event('resize'));
  viewport.offsetTop = 200;
  viewport.dispatchEvent(new Event('scroll'));
  stop();
  viewport.dispatchEvent(new Event('scroll'));
  // First 800 − 500 × 1 = 300, then 300 − 200 = 100. The scroll after `stop` adds no third call.
  expect(listener.mock.calls).toEqual([[300], [100]]);
});
