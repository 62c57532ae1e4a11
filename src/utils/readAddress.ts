/** An address as the browser reads it, relative to the app's own; undefined for a text that is none. */
export function readAddress(text: string): URL | undefined {
  try {
    return new URL(text, document.baseURI);
  } catch {
    return undefined;
  }
}

/** A whole address that begins with http or https. */
export const isWebAddress = (address: string): boolean => /^https?:\/\//.test(address);
