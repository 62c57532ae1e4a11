/** Makes a text safe to stand between two tags. It leaves quotation marks alone, so it is not enough for an attribute. */
export const escapeHtml = (text: string): string =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');
