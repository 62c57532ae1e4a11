// Runs as a thread of its own (jpeg.ts), and answers with the pixels of one JPEG file.
import { parentPort, workerData } from 'node:worker_threads';

const { default: jpeg } = await import(workerData.decoder);
const { width, height, data } = jpeg.decode(workerData.bytes, { useTArray: true, maxResolutionInMP: 17 });
parentPort.postMessage({ width, height, data }, [data.buffer]);
