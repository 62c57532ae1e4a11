// The viewer's links to the app around it: the address of the document, and messages in both directions.
import { apiOrigin } from '@/api/roots';
import { readToViewer, type FromViewer, type ToViewer } from '@/features/contracts/viewerMessage';
import { isWebAddress } from '@/utils/readAddress';

export interface Host {
  post: (message: FromViewer) => void;
  listen: (listener: (message: ToViewer) => void) => void;
}

export const windowHost: Host = {
  post: (message) => window.parent.postMessage(message, location.origin),
  listen(listener) {
    window.addEventListener('message', ({ source, origin, data }) => {
      const message = source === window.parent && origin === location.origin && readToViewer(data);
      if (message) listener(message);
    });
  },
};

/** Reads the argument `pdf`. The viewer runs with the app's rights, so it throws for a document of any other host. */
export function documentAddress(search: string): string {
  const given = new URLSearchParams(search).get('pdf');
  const { href, origin } = new URL(given ?? '', apiOrigin);
  if (given && isWebAddress(href) && [location.origin, apiOrigin].includes(origin)) return href;
  throw new Error('The address belongs neither to the app nor to its API.');
}
