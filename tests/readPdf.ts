// Reads the text of a PDF, to see what a printed document says and where.
import { once } from 'node:events';
import { join } from 'node:path';
import { Worker } from 'node:worker_threads';

interface Placed {
  text: string;
  /** The start of the text's baseline, in fractions of the page, measured from its top left corner. */
  x: number;
  y: number;
}

interface PdfPage {
  /** The whole text, without blanks. */
  text: string;
  placed: Placed[];
  /** The colours that were used besides black, as "#rrggbb". */
  colours: string[];
  pictureCount: number;
}

export async function readPdf(file: Uint8Array): Promise<PdfPage[]> {
  const reader = new Worker(join(import.meta.dirname, 'pdfReader.mjs'), { workerData: file });
  const [pages] = (await once(reader, 'message')) as [PdfPage[]];
  return pages;
}
