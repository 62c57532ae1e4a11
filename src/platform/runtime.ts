// The installed app: its version, and its restart.
import { device } from './simulated/device';
import { storage } from './storage';

interface AppInfo {
  /** Such as "2.0.41". */
  version: string;
  /** The build number, such as "2412"; empty if the phone does not report it. */
  versionCode: string;
}

export function appInfo(): AppInfo {
  return { version: '2.0.41', versionCode: device().build };
}

/** A missing build number becomes NaN, which is neither older nor newer than another build. */
export const buildNumber = (versionCode: string): number => Number(versionCode.trim() || NaN);

let prepare = () => Promise.resolve();

/** Sets the work that `restart` does right before the app starts again. */
export function beforeRestart(step: () => Promise<void>): void {
  prepare = step;
}

/**
 * The window whose address bar and back button the user sees. On a computer, the app runs in a frame of that window, and
 * what a frame adds to the history is dead after a reload.
 */
export const browserWindow = window.frameElement?.ownerDocument.defaultView ?? window;

/** Restarts the app at the home tab, after all running writes to the storage have ended. */
export async function restart(): Promise<void> {
  await storage.settled();
  await prepare();
  // The address without its hash names no page, so the app starts at the home tab.
  browserWindow.location.replace(location.pathname);
}

/**
 * Whether the server has a newer build than the running one. Its start page then names another entry script. Without a
 * response within 5 seconds, the answer is no.
 */
export async function hasNewBuild(): Promise<boolean> {
  const entry = document.querySelector('script[type="module"][src]')?.getAttribute('src');
  if (!entry) return false;
  try {
    const response = await fetch(location.pathname, { cache: 'no-store', signal: AbortSignal.timeout(5000) });
    return response.ok && !(await response.text()).includes(entry);
  } catch {
    return false;
  }
}

/** Reloads the app at the same page, if the server responds or the phone has a complete offline copy. */
export async function reload(): Promise<void> {
  // The service worker stores the start page last (offline/worker.js).
  const hasCopy = 'caches' in window && (await caches.match('/', { ignoreVary: true }));
  const { ok } = hasCopy || (await fetch(location.pathname, { method: 'HEAD', cache: 'no-store' }));
  await storage.settled();
  if (ok) location.reload();
}
