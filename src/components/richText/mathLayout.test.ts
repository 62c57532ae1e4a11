/*
 * Replaces the measured widths with fixed numbers, then drives the layout through font events and
 * animation frames, without relying on real layout.
 */
import { expect, it, vi } from 'vitest';
import { mathLayout } from './mathLayout';

/**
 * Callbacks run in the order they were requested, so a fit that was scheduled earlier has finished
 * when this resolves.
 */
const frame = () => new Promise((resolve) => requestAnimationFrame(resolve));

it('shrinks what is wider than the text, in one pass a frame, and restores it when there is room', async () => {
  const text = document.createElement('div');
  text.innerHTML = '<span class="formula-atom"></span><span class="formula-atom"></span>';
  const [wide, narrow] = text.querySelectorAll<HTMLElement>('.formula-atom');
  if (!wide || !narrow) throw new Error('no atoms');
  const width = vi.spyOn(text, 'clientWidth', 'get').mockReturnValue(200);
  const measured = vi.spyOn(wide, 'offsetWidth', 'get').mockReturnValue(300);
  vi.spyOn(narrow, 'offsetWidth', 'get').mockReturnValue(198);

  const stop = mathLayout(text);
  // The call above has already scheduled a pass, so this event must not add a second one.
  document.fonts.dispatchEvent(new Event('loadingdone'));
  await frame();
  // Of 200 pixels, 198 are available: 198 / 300 gives 0.66, while an atom of exactly 198 still
  // fits.
  expect([wide.style.zoom, narrow.style.zoom]).toEqual(['0.66', '']);
  expect(measured).toHaveBeenCalledOnce();

  width.mockReturnValue(400);
  document.fonts.dispatchEvent(new Event('loadingdone'));
  await frame();
  expect(wide.style.zoom).toBe('');
  stop();
});
