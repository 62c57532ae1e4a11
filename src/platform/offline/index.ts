// A copy of the app's own files, for a start without any network. Only a phone with downloads has one: see worker.js.

/** Browsers have service workers on HTTPS and localhost only. */
const { serviceWorker, storage }: Partial<Navigator> = navigator;

export async function keepOfflineCopy(): Promise<void> {
  // The worker is made by the build.
  if (!import.meta.env.PROD) return;
  const registration = await serviceWorker?.register('/offline.js');
  // A worker that was dropped while this page was open comes back as it was: not installed anew, and without its copy.
  registration?.active?.postMessage('fill the copy');
  // Without this, a browser that needs room clears the downloads unasked.
  await storage?.persist();
}

export async function dropOfflineCopy(): Promise<void> {
  const registration = await serviceWorker?.getRegistration();
  if (!registration) return;
  await registration.unregister();
  await Promise.all((await caches.keys()).map((name) => caches.delete(name)));
}
