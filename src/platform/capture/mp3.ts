// The one form in which voices are recorded.

export const sampleRate = 16_000;
export const kilobitsASecond = 32;
export const longestSeconds = 60;

export interface Sound {
  mp3: Uint8Array<ArrayBuffer>[];
  /** ms */
  duration: number;
}
