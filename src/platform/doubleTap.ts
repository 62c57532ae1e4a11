// Keeps the second tap of a double tap from landing on whatever the first one has brought under the finger: the page
// below a closed dialog, the mask of a new sheet, the next row of a list.

/** How long the second tap may take, in ms. */
const DOUBLE_TAP = 400;
/** How far it may land from the first one, in px. */
const REACH = 40;

/** It lies outside the body, whose children an open dialog makes inert. */
const shield = document.createElement('div');
shield.className = 'q-shield';
// The focus stays where the first tap has put it.
shield.onmousedown = (event) => event.preventDefault();

let lastTap: { x: number; y: number } | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;

document.addEventListener(
  'click',
  ({ target, detail, clientX, clientY }) => {
    // A click that comes from the keyboard has no `detail`.
    if (target !== shield) lastTap = detail > 0 ? { x: clientX, y: clientY } : undefined;
  },
  true,
);

/**
 * Covers the place of the last tap for a moment; the rest of the screen stays usable. Pages, dialogs, sheets and
 * `SwipeRow` call this themselves. Call it in any other handler that removes or replaces what was tapped.
 */
export function ignoreSecondTap(): void {
  if (!lastTap) return;
  shield.style.cssText = `left:${lastTap.x - REACH}px;top:${lastTap.y - REACH}px;padding:${REACH}px`;
  document.documentElement.append(shield);
  clearTimeout(timer);
  timer = setTimeout(() => shield.remove(), DOUBLE_TAP);
}
