// Uploads a form and reports the progress, which the browser's `fetch` cannot do.
import type { TellProgress } from './call';

/**
 * Sends the form by XMLHttpRequest and turns the outcome into a Response, so that the caller reads
 * it like one from fetch. Any reply with a status resolves, and only a missing one rejects. After
 * an abort the promise stays pending, since startCall rejects the reply itself.
 */
interface Outgoing {
  url: URL;
  headers: Headers;
  body: FormData;
  signal: AbortSignal;
}

export function sendWithProgress(o: Outgoing, tellProgress: TellProgress): Promise<Response> {
  return new Promise((resolve, reject) => {
    const xhr = new XMLHttpRequest();
    xhr.open('POST', o.url);
    o.headers.forEach((value, name) => xhr.setRequestHeader(name, value));
    xhr.upload.onprogress = ({ loaded, total }) => tellProgress(loaded, total);
    xhr.onload = () => {
      const headers = xhr
        .getAllResponseHeaders()
        .split('\r\n')
        .flatMap((line): [string, string][] => {
          const colon = line.indexOf(': ');
          return colon > 0 ? [[line.slice(0, colon), line.slice(colon + 2)]] : [];
        });
      // A status such as 204 allows no body, not even an empty string, so empty text becomes null.
      resolve(new Response(xhr.responseText || null, { status: xhr.status, headers }));
    };
    xhr.onerror = () => reject(new Error('no reply'));
    o.signal.addEventListener('abort', () => xhr.abort());
    xhr.send(o.body);
  });
}
