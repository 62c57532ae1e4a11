// For a computer without a microphone, and for tests: silence, for as long as the take lasted.
import type { Microphone } from './microphone';
import { longestSeconds } from './mp3';

/** The head of an mp3 frame in the recorder's form. With nothing but zeros behind it, it is a silent one. */
const frame = new Uint8Array(144);
frame.set([0xff, 0xf3, 0x48, 0xc4]);
const frameMs = 36;

export function sampleMicrophone(): Microphone {
  const openedAt = performance.now();
  return {
    finish() {
      const duration = Math.min(Math.round(performance.now() - openedAt), 1000 * longestSeconds);
      return Promise.resolve({ mp3: Array.from({ length: duration / frameMs }, () => frame), duration });
    },
  };
}
