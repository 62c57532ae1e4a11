// Keeps the screen from going dark. Pages use it through `useWakeLock`.
import { recordCall } from './simulated/device';

/** Safari has no wake lock before 16.4, and no browser has one over plain HTTP. */
const browser: Partial<Pick<Navigator, 'wakeLock'>> = navigator;

/** Keeps the screen on until the returned function is called. Where the browser cannot or will not, nothing happens. */
export function holdWakeLock(): () => void {
  let lock: Promise<WakeLockSentinel | undefined> | undefined;

  /** A lock that the browser has not granted yet is released as soon as it arrives. */
  const release = () => void lock?.then((held) => held?.release()).catch(() => undefined);

  function request(): void {
    if (document.visibilityState === 'hidden') return;
    recordCall('wakeLock', 'on');
    release();
    lock = browser.wakeLock?.request('screen').catch(() => undefined);
  }

  request();
  // The browser takes the lock away whenever the app goes to the background.
  document.addEventListener('visibilitychange', request);
  return () => {
    document.removeEventListener('visibilitychange', request);
    recordCall('wakeLock', 'off');
    release();
  };
}
