/** Returns the texts in an element, separated by bars. A control's `aria-label` is shown in brackets. */
export function screenText(node: Node): string {
  const pieces = (one: Node): string[] => {
    if (!(one instanceof Element)) return one instanceof Text ? [one.data.trim()] : [];
    if (one.matches('style, svg')) return [];
    const name = one.getAttribute('aria-label');
    return [name ? `[${name}]` : '', ...[...one.childNodes].flatMap(pieces)];
  };
  return pieces(node).filter(Boolean).join(' | ');
}

/** Builds the error for a failed query with the screen's text, in place of its markup and the list of all its roles. */
export function failedLookUp(message: string | null, container: Element): Error {
  const [wanted = ''] = (message ?? '').split(
    /\n+(?:Here are the (?:accessible|available) roles|There are no)/,
  );
  // Without a message, it is one of several elements that were found.
  const shown =
    message === null ? screenText(container) : `${wanted}\n\nOn the screen: ${screenText(container)}`;
  return Object.assign(new Error(shown), { name: 'TestingLibraryElementError' });
}
