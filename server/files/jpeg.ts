// Decodes JPEG files in a thread of its own. A large photo takes seconds, in which the service must answer others.
import { createRequire } from 'node:module';
import { pathToFileURL } from 'node:url';
import { Worker } from 'node:worker_threads';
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
    worker.once('message', resolve);
    worker.once('error', reject);
    worker.once('exit', () => {
      clearTimeout(timer);
      reject(new Error('The picture took too long.'));
    });
  });

let last: Promise<unknown> = Promise.resolve();

/** Decodes one picture after the other, so that many photos at once take neither all processors nor all memory. */
export function decodeJpeg(bytes: Uint8Array): Promise<DecodedJpeg> {
  const decoded = last.then(() => decode(bytes));
  last = decoded.catch(() => undefined);
  return decoded;
}
