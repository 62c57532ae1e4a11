// Reading JSON text that others wrote. Undefined stands for what can't be parsed: the readers of api/read.ts turn it
// into an empty value.

export function parseJson(text: string | undefined): unknown {
  // An absent text is common, and an exception is slow.
  if (!text) return undefined;
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** Stored work keeps its lists and records nested, or as JSON text. */
export const nested = (value: unknown): unknown => (typeof value === 'string' ? parseJson(value) : value);

/** Parses a structured page argument, also one that stored data has encoded twice. */
export function jsonArg(text: string | undefined): unknown {
  return parseJson(text) ?? parseJson(decoded(text ?? ''));
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return '';
  }
}
