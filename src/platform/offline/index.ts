// Keeps a copy of the app's own files, with which the app starts without a network (worker.js). Only a phone with
// downloaded lessons needs one.

/** Browsers have service workers on HTTPS and localhost only. */
const { serviceWorker, storage }: Partial<Navigator> = navigator;

export async function keepOfflineCopy(): Promise<void> {
  // Only the build creates the worker's file.
  if (!import.meta.env.PROD) return;
  const registration = await serviceWorker?.register('/offline.js');
  // The worker's installation fills the copy. A worker that outlived its copy is not installed again, so it is told to.
  registration?.active?.postMessage('fill the copy');
  // Without this, the browser may delete the downloads when the disk is full.
  await storage?.persist();
}

/** The worker stays: Safari would forget one that is registered again in the same session, and with it the next copy. */
export async function dropOfflineCopy(): Promise<void> {
  if (!serviceWorker) return;
  await Promise.all((await caches.keys()).map((name) => caches.delete(name)));
}
