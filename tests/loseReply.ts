import type { App } from './openApp';

/**
 * Lets the first request whose path ends with `call` reach the service, and loses its response:
 * `const app: App = await openApp({ answer: loseReply('add', () => app) })`. Wait for the outcome with `findByText`.
 */
export function loseReply(call: string, app: () => App) {
  let isLost = false;
  return (request: Request): Promise<Response> | undefined => {
    if (isLost || !new URL(request.url).pathname.endsWith(call)) return undefined;
    isLost = true;
    return Promise.resolve(app().service.fetch(request)).then(() => Promise.reject(new TypeError('lost')));
  };
}
