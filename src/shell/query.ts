// Takes a page's address apart. Arguments are decoded here, once; pages decode nothing.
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
    // A web address that its caller did not encode takes the rest of the query with it.
    if (isWebAddress(raw)) {
      query[decoded(name)] = [raw, ...pairs.slice(index + 1)].join('&');
      break;
    }
    query[decoded(name)] = decoded(raw);
  }
  return query;
}

/** A "+" stays a "+", and a "%" that encodes nothing stays as it is. */
function decoded(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
