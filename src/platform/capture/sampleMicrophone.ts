// Replaces the microphone on a computer without one and in tests. Its recordings are silent.
import type { Microphone } from './microphone';
import { longestSeconds } from './mp3';

/** A silent mp3 frame in the format of `mp3.ts`: a header that is followed by zeros. */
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
