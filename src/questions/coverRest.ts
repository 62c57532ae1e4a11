/**
 * Leaves this element alone to be tapped, focused and read out, and moves the focus into it. The returned function
 * gives the rest of the app back, and the focus to what had it.
 */
export function coverRest(element: HTMLElement): () => void {
  const opener = document.activeElement;
  const covered: Element[] = [];
  // What lies beside the app in the document, toasts and questions, stays above everything.
  for (
    let at: Element = element;
    at.parentElement && at.parentElement !== document.body;
    at = at.parentElement
  ) {
    for (const sibling of at.parentElement.children) {
      if (sibling === at || sibling.hasAttribute('inert')) continue;
      sibling.toggleAttribute('inert', true);
      covered.push(sibling);
    }
  }
  element.focus({ preventScroll: true });
  return () => {
    for (const sibling of covered) sibling.toggleAttribute('inert', false);
    if (opener instanceof HTMLElement) opener.focus({ preventScroll: true });
  };
}
