// The arithmetic of the page list: scales, canvas sizes, and which pages are in view.

export interface Size {
  width: number;
  height: number;
}

/** The margin around every page, in px. */
export const pageMargin = 16;

export const fittingScale = (windowWidth: number, page: Size): number =>
  (windowWidth - 2 * pageMargin) / page.width;

/** The scale after one step of zooming in (1) or out (-1). */
export const zoomed = (scale: number, direction: 1 | -1): number =>
  Math.min(3, Math.max(0.3, Math.round((scale + 0.1 * direction) * 1e6) / 1e6));

export const scaled = ({ width, height }: Size, scale: number): Size => ({
  width: width * scale,
  height: height * scale,
});

/** An iPhone leaves a larger canvas blank. */
const mostPixels = 16_000_000;

/** The pixel size of the canvas for a page that is shown at this size. */
export function canvasSize(shown: Size, pixelRatio: number): Size {
  const ratio = Math.min(pixelRatio, Math.sqrt(mostPixels / (shown.width * shown.height)));
  const { width, height } = scaled(shown, ratio);
  return { width: Math.floor(width), height: Math.floor(height) };
}

/** The page indicator names the page that lies this many px below the top of the view. */
const readingLine = 80;

/** Finds the first and the last page in view, and the one that is being read. Pages are counted from 1. */
export function pagesInView(pageHeights: number[], scrollTop: number, viewHeight: number) {
  function pageAt(offset: number): number {
    let nextTop = pageMargin;
    const index = pageHeights.findIndex((height) => (nextTop += height + pageMargin) > offset);
    return index < 0 ? pageHeights.length : index + 1;
  }
  return {
    first: pageAt(scrollTop),
    current: pageAt(scrollTop + readingLine),
    last: pageAt(scrollTop + viewHeight),
  };
}
