/** How long a sheet takes to slide in, in ms. */
const rising = 250;

/** The open sheets, oldest first. */
const openSheets: HTMLElement[] = [];

/**
 * Moves the focus into a sheet and makes the rest of the app inert. The returned function undoes that, and restores the
 * focus.
 */
export function coverRest(sheet: HTMLElement): () => void {
  const opener = document.activeElement;
  const covered: Element[] = [];

  function cover() {
    // A sheet that has opened over this one during the animation must stay usable.
    const newer = openSheets.slice(openSheets.indexOf(sheet) + 1);
    // Toasts and dialogs are outside the app's root element, and stay usable.
    for (
      let at: Element = sheet;
      at.parentElement && at.parentElement !== document.body;
      at = at.parentElement
    ) {
      for (const sibling of at.parentElement.children) {
        if (sibling === at || sibling.hasAttribute('inert')) continue;
        if (newer.some((other) => sibling.contains(other))) continue;
        sibling.toggleAttribute('inert', true);
        covered.push(sibling);
      }
    }
  }

  openSheets.push(sheet);
  sheet.focus({ preventScroll: true });
  // Setting `inert` restyles the whole covered page, so it waits until the sheet's animation has finished.
  const timer = setTimeout(cover, rising);

  return () => {
    clearTimeout(timer);
    openSheets.splice(openSheets.indexOf(sheet), 1);
    for (const sibling of covered) sibling.toggleAttribute('inert', false);
    if (opener instanceof HTMLElement) opener.focus({ preventScroll: true });
  };
}
