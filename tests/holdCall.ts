import type { App } from './openApp';

/**
 * Keeps the requests whose path ends with `call` from the service until `release` is called:
 * `const { answer, release } = holdCall('add', () => app); const app: App = await openApp({ answer })`. With `reply`, they
 * get that response and never reach the service.
 */
export function holdCall(
  call: string,
  app: () => App,
  reply = (request: Request): Response | Promise<Response> => app().service.fetch(request),
) {
  let release = () => {};
  const held = new Promise<void>((resolve) => (release = resolve));
  const answer = (request: Request): Promise<Response> | undefined =>
    new URL(request.url).pathname.endsWith(call) ? held.then(() => reply(request)) : undefined;
  return { answer, release };
}
