// Divides a long element into several pictures, because a photo album shows a very long picture as a thin strip.

/** The greatest height of one picture, which is about five screens. */
const MOST_HEIGHT = 4000;

interface Line {
  top: number;
  bottom: number;
}

interface PicturePart {
  top: number;
  height: number;
}

/** The parts are of about the same height, and no cut goes through a line. All lengths are in CSS pixels. */
export function partsOf(height: number, lines: Line[]): PicturePart[] {
  const count = Math.ceil(height / MOST_HEIGHT);
  const cuts = Array.from({ length: count - 1 }, (_, index) => {
    const cut = Math.round(((index + 1) * height) / count);
    const crossed = lines.filter(({ top, bottom }) => top < cut && cut < bottom);
    return Math.min(cut, ...crossed.map(({ top }) => Math.floor(top)));
  });
  const edges = [...new Set([0, ...cuts, height])];
  return edges.slice(1).map((end, index) => {
    const top = edges[index] ?? 0;
    return { top, height: end - top };
  });
}

/** The lines of text and the pictures in an element, measured from its top. */
export function linesIn(element: HTMLElement): Line[] {
  const { top: start } = element.getBoundingClientRect();
  const range = document.createRange();
  const nodes = document.createTreeWalker(element);
  const lines: Line[] = [];
  while (nodes.nextNode()) {
    if (nodes.currentNode.hasChildNodes()) continue;
    range.selectNode(nodes.currentNode);
    for (const { top, bottom } of range.getClientRects())
      lines.push({ top: top - start, bottom: bottom - start });
  }
  return lines;
}
