/** How long a sheet takes to rise. */
const rising = 250;

/**
 * Moves the focus into a sheet, and leaves it alone to be tapped, focused and read out. The returned function gives
 * the rest of the app back, and the focus to what had it.
 */
export function coverRest(sheet: HTMLElement): () => void {
  const opener = document.activeElement;
  const covered: Element[] = [];

  function cover() {
    // What lies beside the app in the document, toasts and dialogs, stays above everything.
    for (
      let at: Element = sheet;
      at.parentElement && at.parentElement !== document.body;
      at = at.parentElement
    ) {
      for (const sibling of at.parentElement.children) {
        if (sibling === at || sibling.hasAttribute('inert')) continue;
        sibling.toggleAttribute('inert', true);
        covered.push(sibling);
      }
    }
  }

  sheet.focus({ preventScroll: true });
  // The browser works out all styles of the covered page anew, which would hold up the sheet.
  const timer = setTimeout(cover, rising);

  return () => {
    clearTimeout(timer);
    for (const sibling of covered) sibling.toggleAttribute('inert', false);
    if (opener instanceof HTMLElement) opener.focus({ preventScroll: true });
  };
}
