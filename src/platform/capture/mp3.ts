// The format of all voice recordings.

export const sampleRate = 16_000;
export const kilobitsASecond = 32;
export const longestSeconds = 60;

export interface Sound {
  mp3: Uint8Array<ArrayBuffer>[];
  /** The length in ms. */
  duration: number;
}
