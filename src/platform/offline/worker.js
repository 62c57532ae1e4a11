// The service worker that lets the app start and play downloads without a network. The build writes `copy` above this:
// its name, its entry script and its files (vite.config.ts). So every build has another worker, and the browser's own
// check renews the copy.
//
// The network is asked first and the copy is only a way out, so that nobody is held on an old build. Files whose names
// carry their hash can't be old, and come from the copy at once.

/** A network that takes longer is as good as none. */
const PATIENCE = 5000;

const kept = (path) => caches.match(path, { cacheName: copy.name, ignoreVary: true });

/** The page goes in last: a copy that has it is whole. */
async function fillCopy() {
  if (await kept('/')) return;
  const page = await fetch('/', { cache: 'no-cache' });
  // A newer build may have come meanwhile. Its page does not fit these files; its own worker will follow.
  if (!(await page.clone().text()).includes(copy.entry)) throw new Error('The build has changed.');
  const requests = copy.files
    .filter((path) => path !== '/')
    .map((path) => new Request(path, { cache: path.startsWith('/assets/') ? 'default' : 'no-cache' }));
  const cache = await caches.open(copy.name);
  await cache.addAll(requests);
  await cache.put('/', page);
}

async function activate() {
  // The page is then asked for while this worker is still starting.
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

self.addEventListener('install', (event) => event.waitUntil(fillCopy().then(() => self.skipWaiting())));
self.addEventListener('message', (event) => event.waitUntil(fillCopy()));
self.addEventListener('activate', (event) => event.waitUntil(activate()));
self.addEventListener('fetch', (event) => {
  const { origin, pathname } = new URL(event.request.url);
  if (event.request.method !== 'GET' || origin !== location.origin || !copy.files.includes(pathname)) return;
  event.respondWith((pathname.startsWith('/assets/') ? copyFirst : networkFirst)(event, pathname));
});
