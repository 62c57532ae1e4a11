// The native runtime: the installed app and its restart.
import { device } from './simulated/device';
import { storage } from './storage';

interface AppInfo {
  /** "2.0.41" */
  version: string;
  /** The build number as text, "2412"; empty when the runtime does not tell. */
  versionCode: string;
}

export function appInfo(): AppInfo {
  return { version: '2.0.41', versionCode: device().build };
}

let prepare = () => Promise.resolve();

/** What has to happen once, right before the app starts again. */
export function beforeRestart(step: () => Promise<void>): void {
  prepare = step;
}

/** Starts the app again at the home tab, once running writes have ended. */
export async function restart(): Promise<void> {
  await storage.settled();
  await prepare();
  // Without a page in its address the app starts at the home tab.
  location.replace(location.pathname);
}

/** Loads the app again at the same page, if it can be reached or the phone has a whole offline copy of it. */
export async function reload(): Promise<void> {
  // The service worker stores the start page last (offline/worker.js).
  const hasCopy = 'caches' in window && (await caches.match('/', { ignoreVary: true }));
  const { ok } = hasCopy || (await fetch(location.pathname, { method: 'HEAD', cache: 'no-store' }));
  await storage.settled();
  if (ok) location.reload();
}
