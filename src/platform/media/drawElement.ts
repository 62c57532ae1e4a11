// Draws an element of the page into picture files. The library is large enough to be loaded on first use.
import { addFile } from '../files';
import { linesIn, partsOf } from './pictureParts';

/** On an iPhone, a canvas of more than 16.7 million pixels stays empty. */
const MOST_PIXELS = 16_000_000;

/** A picture is drawn at twice its size in CSS pixels, which keeps text sharp. A very wide one gets less. */
const scaleFor = (width: number, height: number): number =>
  Math.min(2, Math.sqrt(MOST_PIXELS / (width * height)));

/** Resolves with the paths of JPEG files that show the element on white. A long element becomes several pictures. */
export async function drawElement(element: HTMLElement, name: string): Promise<string[]> {
  const { domToBlob } = await import('modern-screenshot');
  const { clientWidth: width } = element;
  const parts = partsOf(element.clientHeight, linesIn(element));
  const paths: string[] = [];
  for (const { top, height } of parts) {
    const picture = await domToBlob(element, {
      width,
      height,
      style: { marginTop: `${-top}px` },
      scale: scaleFor(width, height),
      type: 'image/jpeg',
      quality: 0.92,
      backgroundColor: '#FFFFFF',
      // Embedding fonts adds a style sheet, which the content policy refuses.
      font: false,
    });
    const fileName = parts.length > 1 ? `${name}-${paths.length + 1}.jpeg` : `${name}.jpeg`;
    paths.push(addFile(new File([picture], fileName, { type: 'image/jpeg' })));
  }
  return paths;
}
