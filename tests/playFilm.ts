import { fireEvent } from '@testing-library/dom';
import type { App } from './openApp';

/** Lets the film on the screen play for some minutes, which jsdom does not do by itself. It moves on in steps. */
export async function playFilm({ pass, settle }: App, minutes: number, step = 1): Promise<void> {
  const video = document.querySelector('video');
  if (!video) throw new Error('No film is on the screen.');
  for (let played = 0; played < minutes; played += step) {
    await pass(step * 60_000);
    video.currentTime += step * 60;
    fireEvent.timeUpdate(video);
  }
  await settle();
}
