/*
 * Takes photos with a simulated stream, canvas and clock, to check that shoot waits for a visible
 * frame and gives up without one.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { openCamera } from './camera';
import * as pictures from './pictures';

const video = document.createElement('video');

/** The opacity of the video's picture: 0 as long as it has no frame. */
let opacity = 0;

beforeEach(() => {
  opacity = 0;
  vi.useFakeTimers();
  // The stream must say that it is active, or photograph would stop before its first try.
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia: () => Promise.resolve({ active: true }) } });
  vi.stubGlobal('createImageBitmap', () => Promise.resolve({ close() {} }));
  const surface = { drawImage() {}, getImageData: () => ({ data: [0, 0, 0, opacity] }) };
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(surface as never);
  vi.spyOn(pictures, 'asPhoto').mockResolvedValue(new File([], 'photo.jpg'));
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

it('waits for a frame of the video on screen before it takes the photo', async () => {
  const photo = (await openCamera()).shoot(video);
  // Several tries have passed by now, all with a transparent picture.
  await vi.advanceTimersByTimeAsync(300);
  expect(pictures.asPhoto).not.toHaveBeenCalled();
  opacity = 255;
  await vi.advanceTimersByTimeAsync(100);
  expect(await photo).toMatch(/photo\.jpg$/);
});

it('fails instead of giving a white photo when no frame comes', async () => {
  // The catch is attached before time moves, so the rejection does not go unhandled.
  const failure = (await openCamera()).shoot(video).catch(String);
  // Longer than all tries together: 15 with 100 ms after each make 1500 ms.
  await vi.advanceTimersByTimeAsync(2000);
  expect(await failure).toContain('takePhoto:fail');
});
