// The service worker that lets the app start and play downloads without a network. The build (vite.config.ts) puts the
// constant `copy` above this code, with the copy's name, its entry script and its files. So each build has a different
// worker: the browser notices that and installs the new one, which renews the copy.
//
// The network is asked first, and the copy is used only if that fails, so that nobody is stuck with an old build. Files
// with a hash in their names never change, so they come from the copy at once.

/** After this many ms without a response, the copy is used. */
const PATIENCE = 5000;

const kept = (path) => caches.match(path, { cacheName: copy.name, ignoreVary: true });

/** The start page is stored last, so a copy that contains it is complete. */
async function fillCopy() {
  if (await kept('/')) return;
  // Even if this fails, the open cache tells the next build's worker that a copy is wanted.
  const cache = await caches.open(copy.name);
  const page = await fetch('/', { cache: 'no-cache' });
  // If a newer build has been deployed meanwhile, its page does not match these files. That build's worker follows
  // soon.
  if (!(await page.clone().text()).includes(copy.entry)) throw new Error('The build has changed.');
  const requests = copy.files
    .filter((path) => path !== '/')
    .map((path) => new Request(path, { cache: path.startsWith('/assets/') ? 'default' : 'no-cache' }));
  await cache.addAll(requests);
  await cache.put('/', page);
}

/** A new build's worker renews the copy only where there is one, because the downloads may be gone. */
async function install() {
  if (!self.registration.active || (await caches.keys()).length > 0) await fillCopy();
  await self.skipWaiting();
}

async function activate() {
  // With this, the browser requests the page while this worker is still starting.
  await self.registration.navigationPreload?.enable();
  const others = (await caches.keys()).filter((name) => name !== copy.name);
  await Promise.all(others.map((name) => caches.delete(name)));
  await self.clients.claim();
}

async function networkFirst({ request, preloadResponse }, path) {
  const asked = Promise.resolve(preloadResponse).then((preloaded) => preloaded ?? fetch(request));
  const late = new Promise((resolve) => setTimeout(resolve, PATIENCE));
  const answer = await Promise.race([asked, late]).catch(() => undefined);
  return answer && answer.status < 500 ? answer : ((await kept(path)) ?? asked);
}

const copyFirst = async ({ request }, path) => (await kept(path)) ?? fetch(request);

self.addEventListener('install', (event) => event.waitUntil(install()));
self.addEventListener('message', (event) => event.waitUntil(fillCopy()));
self.addEventListener('activate', (event) => event.waitUntil(activate()));
self.addEventListener('fetch', (event) => {
  const { origin, pathname } = new URL(event.request.url);
  if (event.request.method !== 'GET' || origin !== location.origin || !copy.files.includes(pathname)) return;
  event.respondWith((pathname.startsWith('/assets/') ? copyFirst : networkFirst)(event, pathname));
});
