import type { App } from './openApp';

/**
 * Keeps the requests whose path ends with `call` from the service until `release` is called:
 * `const { answer, release } = holdCall('add', () => app); const app: App = await openApp({ answer })`.
 */
export function holdCall(call: string, app: () => App) {
  let release = () => {};
  const held = new Promise<void>((resolve) => (release = resolve));
  const answer = (request: Request): Promise<Response> | undefined =>
    new URL(request.url).pathname.endsWith(call) ? held.then(() => app().service.fetch(request)) : undefined;
  return { answer, release };
}
