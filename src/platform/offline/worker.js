// The service worker that lets the app start and play downloads without a network. The build writes `copy` above this:
// its name and its files (vite.config.ts). So every build has another worker, and the browser's own check renews the copy.
//
// The network is asked first and the copy is only a way out, so that nobody is held on an old build. Files whose names
// carry their hash can't be old, and come from the copy at once.

/** A network that takes longer is as good as none. */
const PATIENCE = 5000;

const kept = (path) => caches.match(path, { cacheName: copy.name, ignoreVary: true });

async function install() {
  const requests = copy.files.map(
    (path) => new Request(path, { cache: path.startsWith('/assets/') ? 'default' : 'no-cache' }),
  );
  await (await caches.open(copy.name)).addAll(requests);
  await self.skipWaiting();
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

self.addEventListener('install', (event) => event.waitUntil(install()));
self.addEventListener('activate', (event) => event.waitUntil(activate()));
self.addEventListener('fetch', (event) => {
  const { origin, pathname } = new URL(event.request.url);
  if (event.request.method !== 'GET' || origin !== location.origin || !copy.files.includes(pathname)) return;
  event.respondWith((pathname.startsWith('/assets/') ? copyFirst : networkFirst)(event, pathname));
});
