// Draws an element of the page into a picture file. The library is large enough to be loaded on first use.
import { addFile } from '../files';

/**
 * On an iPhone, a canvas of more than 16.7 million pixels stays empty. No browser is reliable beyond this side length.
 */
const MOST_PIXELS = 16_000_000;
const LONGEST_SIDE = 16_000;

/** The picture is drawn at twice its size in CSS pixels, which keeps text sharp. A very long element gets less. */
const scaleFor = (width: number, height: number): number =>
  Math.min(2, Math.sqrt(MOST_PIXELS / (width * height)), LONGEST_SIDE / Math.max(width, height));

/** Resolves with the path of a JPEG file that shows the element on white. */
export async function drawElement(element: HTMLElement, name: string): Promise<string> {
  const { domToBlob } = await import('modern-screenshot');
  const { clientWidth: width, clientHeight: height } = element;
  const picture = await domToBlob(element, {
    width,
    height,
    scale: scaleFor(width, height),
    type: 'image/jpeg',
    quality: 0.92,
    backgroundColor: '#FFFFFF',
    // Embedding fonts adds a style sheet, which the content policy refuses.
    font: false,
  });
  return addFile(new File([picture], `${name}.jpeg`, { type: 'image/jpeg' }));
}
