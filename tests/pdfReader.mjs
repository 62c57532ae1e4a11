// Runs as a thread of its own (readPdf.ts), because the PDF library replaces built-in functions such as JSON.parse.
import { getDocument, OPS } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { parentPort, workerData } from 'node:worker_threads';

async function readPage(page) {
  const { width, height } = page.getViewport({ scale: 1 });
  const { items } = await page.getTextContent();
  // The last two numbers of the matrix are the text's origin. PDF measures y upwards from the
  // bottom, so it is turned round: 600 on a page 800 high becomes 0.25.
  const placed = items
    .filter(({ str }) => str?.trim())
    .map(({ str, transform: [, , , , x, y] }) => ({ text: str, x: x / width, y: 1 - y / height }));
  const { fnArray, argsArray } = await page.getOperatorList();
  // Both arrays run in parallel: the arguments at an index belong to the operator at the same
  // index.
  const filled = argsArray.filter((_, index) => fnArray[index] === OPS.setFillRGBColor).flat();
  return {
    placed,
    text: placed
      .map(({ text }) => text)
      .join('')
      .replace(/\s/g, ''),
    colours: filled.filter((colour) => colour !== '#000000'),
    pictureCount: fnArray.filter((drawn) => drawn === OPS.paintImageXObject).length,
  };
}

const document = await getDocument({ data: workerData, verbosity: 0 }).promise;
const pages = [];
// The library counts pages from 1.
for (let number = 1; number <= document.numPages; number++) {
  pages.push(await readPage(await document.getPage(number)));
}
// All pages go in a single message, since `readPdf` waits for just one.
parentPort.postMessage(pages);
