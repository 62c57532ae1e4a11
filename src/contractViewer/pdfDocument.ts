// Opens a PDF and draws its pages. This is the only module that knows the PDF library.
// The library's ordinary build does not run in Safari 16.0, so its legacy build is used.
import { getDocument, GlobalWorkerOptions } from 'pdfjs-dist/legacy/build/pdf.mjs';
// Even that worker has syntax that Safari 16.0 cannot parse, so the build must compile it instead of copying it.
import workerAddress from 'pdfjs-dist/legacy/build/pdf.worker.min.mjs?worker&url';
import type { Size } from './pageLayout';

interface PdfPage {
  /** The size at scale 1. */
  size: Size;
  /** Draws the page so that it fills the canvas. Aborting `signal` stops the drawing and rejects. */
  draw: (canvas: HTMLCanvasElement, signal: AbortSignal) => Promise<void>;
}

export interface PdfDocument {
  pageCount: number;
  /** Pages are counted from 1. */
  page: (number: number) => Promise<PdfPage>;
}

GlobalWorkerOptions.workerSrc = workerAddress;

export async function openPdfDocument(url: string): Promise<PdfDocument> {
  const loading = getDocument({
    url,
    rangeChunkSize: 65536,
    isEvalSupported: false,
  });
  const file = await loading.promise.catch(async (failure: unknown) => {
    // Every attempt starts a worker of its own.
    await loading.destroy();
    throw failure;
  });

  async function page(number: number): Promise<PdfPage> {
    const found = await file.getPage(number);
    const { width, height } = found.getViewport({ scale: 1 });
    return {
      size: { width, height },
      async draw(canvas, signal) {
        const task = found.render({ canvas, viewport: found.getViewport({ scale: canvas.width / width }) });
        signal.addEventListener('abort', () => task.cancel());
        await task.promise.finally(() => found.cleanup());
      },
    };
  }

  return { pageCount: file.numPages, page };
}
