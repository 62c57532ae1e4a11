// A worker that encodes one recording. It receives the samples, and answers the message "finish" with the mp3.
import { Mp3Encoder } from '@breezystack/lamejs';
import { kilobitsASecond, longestSeconds, sampleRate, type Sound } from './mp3';

const encoder = new Mp3Encoder(1, sampleRate, kilobitsASecond);
const mp3: Sound['mp3'] = [];
let heard = 0;

function keep(bytes: Uint8Array): void {
  if (bytes.length > 0) mp3.push(new Uint8Array(bytes));
}

function encode(samples: Float32Array): void {
  if (heard >= longestSeconds * sampleRate) return;
  heard += samples.length;
  keep(encoder.encodeBuffer(Int16Array.from(samples, (one) => Math.max(-1, Math.min(1, one)) * 0x7fff)));
}

function finish(): void {
  keep(encoder.flush());
  postMessage({ mp3, duration: Math.round((1000 * heard) / sampleRate) } satisfies Sound);
}

addEventListener('message', ({ data }: MessageEvent<Float32Array | 'finish'>) =>
  data === 'finish' ? finish() : encode(data),
);
