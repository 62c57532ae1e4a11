// Parses a page's address. Arguments are decoded here exactly once, so pages never decode them.
import { isWebAddress } from '@/utils/readAddress';

export interface PageAddress {
  /** "/pages/practice/searchQue/searchQue" */
  route: string;
  query: Record<string, string>;
}

export function parseUrl(url: string): PageAddress {
  const [path = '', ...rest] = url.split('?');
  return { route: path.startsWith('/') ? path : `/${path}`, query: parseQuery(rest.join('?')) };
}

function parseQuery(text: string): Record<string, string> {
  const query: Record<string, string> = {};
  const pairs = text.split('&');
  for (const [index, pair] of pairs.entries()) {
    if (!pair) continue;
    const [name = '', ...value] = pair.split('=');
    const raw = value.join('=');
    // If the value is a web address that the caller did not encode, the rest of the query belongs to it.
    if (isWebAddress(raw)) {
      query[decoded(name)] = [raw, ...pairs.slice(index + 1)].join('&');
      break;
    }
    query[decoded(name)] = decoded(raw);
  }
  return query;
}

/** Decodes a value. A "+" stays a "+", and a "%" that starts no escape sequence stays as it is. */
function decoded(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
