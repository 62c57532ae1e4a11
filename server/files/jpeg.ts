// Decodes JPEG files in a thread of its own. A large photo takes seconds, in which the service must answer others.
import { createRequire } from 'node:module';
import { pathToFileURL } from 'node:url';
import { Worker } from 'node:worker_threads';
import { FairTurns } from '../fairTurns';
import script from './jpegWorker.js?raw';

export interface DecodedJpeg {
  width: number;
  height: number;
  /** Four bytes for each pixel: red, green, blue and alpha. */
  data: Uint8Array;
}

const decoder = pathToFileURL(createRequire(import.meta.url).resolve('jpeg-js')).href;
const code = new URL(`data:text/javascript,${encodeURIComponent(script)}`);
const mostMs = 20_000;

const decode = (bytes: Uint8Array) =>
  new Promise<DecodedJpeg>((resolve, reject) => {
    const worker = new Worker(code, { workerData: { decoder, bytes } });
    const timer = setTimeout(() => void worker.terminate(), mostMs);
    let decoded: DecodedJpeg | undefined;
    worker.once('message', (message: DecodedJpeg) => (decoded = message));
    worker.once('error', reject);
    // The thread keeps its memory until it has ended.
    worker.once('exit', () => {
      clearTimeout(timer);
      if (decoded) resolve(decoded);
      else reject(new Error('The picture took too long.'));
    });
  });

/** A thread needs up to 300 MB for a large photo. A student sends a few at a time, such as those of a divided page. */
const threads = new FairTurns(4, 100);

/** Reads the photo only when its turn has come, so that those that wait take no memory. */
export const decodeJpeg = (read: () => Uint8Array, userOpenid: string): Promise<DecodedJpeg> =>
  threads.take(userOpenid, () => decode(read()));
