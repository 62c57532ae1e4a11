// Reads the text of a PDF, to see what a printed document says and where.
import { getDocument, OPS } from 'pdfjs-dist/legacy/build/pdf.mjs';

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
  const task = getDocument({ data: file.slice(), verbosity: 0 });
  const document = await task.promise;
  const pages: PdfPage[] = [];
  for (let number = 1; number <= document.numPages; number++) {
    const page = await document.getPage(number);
    const { width, height } = page.getViewport({ scale: 1 });
    const { items } = await page.getTextContent();
    const placed = items.flatMap((item) => {
      if (!('str' in item) || !item.str.trim()) return [];
      const [x, y] = [Number(item.transform[4]), Number(item.transform[5])];
      return { text: item.str, x: x / width, y: 1 - y / height };
    });
    const { fnArray, argsArray } = await page.getOperatorList();
    const filled = argsArray
      .filter((_, index) => fnArray[index] === OPS.setFillRGBColor)
      .flat()
      .map(String);
    pages.push({
      placed,
      text: placed
        .map(({ text }) => text)
        .join('')
        .replace(/\s/g, ''),
      colours: filled.filter((colour) => colour !== '#000000'),
      pictureCount: fnArray.filter((drawn) => drawn === OPS.paintImageXObject).length,
    });
  }
  await task.destroy();
  return pages;
}
