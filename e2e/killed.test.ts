// What the storage has confirmed is still there after the phone ended the browser without a word. The storage runs in a
// page of its own here, so that nothing else writes or waits.
import { createServer, type ViteDevServer } from 'vite';
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { openPhone, type Phone } from './browser';
import { newProfile } from './steps/profile';

declare global {
  interface Window {
    platform: typeof import('../src/platform/storage') & typeof import('../src/platform/files');
  }
}

/**
 * Served in place of a page of the app. The module hangs both sets of functions on `window`,
 * because code run through `evaluate` cannot use this file's imports.
 */
const page = `<!doctype html><script type="module">
  import * as storage from '/src/platform/storage/index.ts';
  import * as files from '/src/platform/files.ts';
  window.platform = { ...storage, ...files };
</script>`;

let server: ViteDevServer;
let profile = '';

beforeAll(async () => {
  // Port 0 takes any free port, so the address is known from `resolvedUrls` only after `listen`.
  // Without hot reloading or a watcher, no changed file can reload the page in the middle of a
  // test.
  server = await createServer({
    configFile: 'vite.config.ts',
    optimizeDeps: { noDiscovery: true },
    server: { port: 0, host: 'localhost', hmr: false, watch: null },
  });
  await server.listen();
});

afterAll(() => server.close());

beforeEach(async () => {
  // The profile holds the stored data, so a new one keeps the values of one test out of the next.
  profile = await newProfile();
});

async function openStoragePage(): Promise<Phone> {
  const phone = await openPhone({ profile });
  // The route must stand before `goto`. The page then has the server's own origin, from which its
  // two imports are loaded.
  await phone.page.route('**/storage', (route) => route.fulfill({ contentType: 'text/html', body: page }));
  await phone.page.goto(`${server.resolvedUrls?.local[0] ?? ''}storage`);
  await phone.page.waitForFunction(() => 'platform' in window);
  return phone;
}

it('has every confirmed value and file after the browser was killed', async () => {
  const before = await openStoragePage();
  // The callback ends after `keepFile` and `save` have both resolved, so the kill follows the
  // confirmations. The path comes back to the test, since the second page needs it to find the
  // file.
  const path = await before.killAfter(() =>
    before.page.evaluate(async () => {
      const { addFile, keepFile, openStore } = window.platform;
      const store = await openStore();
      const kept = await keepFile(addFile(new File(['a photo'], 'answer.txt')));
      await store.save('aiSubject', 'math');
      return kept;
    }),
  );

  const after = await openStoragePage();
  const found = await after.page.evaluate(async (kept) => {
    const { openStore, readFile } = window.platform;
    const store = await openStore();
    return { value: store.get('aiSubject'), file: await (await readFile(kept)).text() };
  }, path);
  expect(found).toEqual({ value: 'math', file: 'a photo' });
  await after.close();
});

it('says so when the disk is full', async () => {
  const phone = await openStoragePage();
  const session = await phone.page.context().newCDPSession(phone.page);
  const { origin } = new URL(phone.page.url());
  // The limit is 100,000 bytes and each value has 1,000,000 characters, so one value is already
  // ten times too large.
  await session.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 100_000 });
  const outcome = await phone.page.evaluate(async () => {
    const store = await window.platform.openStore();
    // The browser looks at the limit only now and then, so the first values may still pass.
    for (let page = 1; page < 10; page += 1) {
      try {
        await store.save(`qrv:practice:v1:${page}`, { answer: 'x'.repeat(1_000_000) });
      } catch (error) {
        return String(error);
      }
    }
    return 'everything was confirmed';
  });
  expect(outcome).toBe('PlatformFailure: disk:fail QuotaExceededError');
  await phone.close();
});
