// Keeps a copy of the app's own files, with which the app starts without a network (worker.js). Only a phone with
// downloaded lessons needs one.

/** Browsers have service workers on HTTPS and localhost only. */
const { serviceWorker, storage }: Partial<Navigator> = navigator;

export async function keepOfflineCopy(): Promise<void> {
  // Only the build creates the worker's file.
  if (!import.meta.env.PROD) return;
  const registration = await serviceWorker?.register('/offline.js');
  // `dropOfflineCopy` deletes the copy, but the worker lives on while a page is open. Registered again, it does not run
  // its installation, so it must be told to fill the copy.
  registration?.active?.postMessage('fill the copy');
  // Without this, the browser may delete the downloads when the disk is full.
  await storage?.persist();
}

export async function dropOfflineCopy(): Promise<void> {
  const registration = await serviceWorker?.getRegistration();
  if (!registration) return;
  await registration.unregister();
  await Promise.all((await caches.keys()).map((name) => caches.delete(name)));
}
