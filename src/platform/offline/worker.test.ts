import { readFileSync } from 'node:fs';
import { runInNewContext } from 'node:vm';
import { expect, it } from 'vitest';

const code = readFileSync('src/platform/offline/worker.js', 'utf8');

/** The phone's caches: the paths that each of them holds. */
const stored = new Map<string, Set<string>>();
const caches = {
  keys: () => Promise.resolve([...stored.keys()]),
  match: (path: string, { cacheName }: { cacheName: string }) =>
    Promise.resolve(stored.get(cacheName)?.has(path) || undefined),
  open(name: string) {
    const paths = stored.get(name) ?? new Set<string>();
    stored.set(name, paths);
    return Promise.resolve({
      addAll: (requests: string[]) => Promise.resolve(requests.forEach((path) => paths.add(path))),
      put: (path: string) => Promise.resolve(paths.add(path)),
    });
  },
};

/** The build that the server has. */
let deployed = '';

/** Sends an event to this build's worker, and waits for the work that it starts. */
async function send(build: string, type: 'install' | 'message', active?: object): Promise<void> {
  let work: unknown;
  const self = {
    registration: { active },
    skipWaiting: () => undefined,
    addEventListener(heard: string, listener: (event: object) => void) {
      if (heard === type) listener({ waitUntil: (promise: unknown) => (work = promise) });
    },
  };
  const page = { clone: () => page, text: () => Promise.resolve(deployed) };
  const copy = { name: build, entry: build, files: ['/', `/assets/${build}.js`] };
  const Request = String;
  runInNewContext(code, { self, caches, copy, Request, fetch: () => Promise.resolve(page) });
  await work;
}

it('fills the copy of a new build only on a phone with downloads', async () => {
  deployed = 'first';
  await send('first', 'install');
  expect(stored.get('first')?.has('/')).toBe(true);

  // The downloads are gone.
  stored.clear();
  deployed = 'second';
  await send('second', 'install', {});
  expect(stored.size).toBe(0);

  // A lesson is downloaded in a tab that is older than the deployed build.
  deployed = 'third';
  await expect(send('second', 'message', {})).rejects.toThrow('The build has changed.');
  await send('third', 'install', {});
  expect(stored.get('third')?.has('/')).toBe(true);
});
