// Android tells an app when the screen turns off. A browser cannot tell that from a hidden page, so the event comes
// only from the device panel.
import { randomId } from '@/utils/randomId';
import { device, share } from './simulated/device';

const place = 'device:screenOff';

/** Returns the function that stops listening. The listener is never called on an iPhone. */
export function onScreenOff(listener: () => void): () => void {
  const tell = () => device().platform === 'android' && listener();
  const tellIfSent = ({ key }: StorageEvent) => key === place && tell();
  window.addEventListener(place, tell);
  window.addEventListener('storage', tellIfSent);
  return () => {
    window.removeEventListener(place, tell);
    window.removeEventListener('storage', tellIfSent);
  };
}

/** Turns the simulated screen off for the app, whether it runs in this window or in the phone's frame. */
export function turnScreenOff(): void {
  window.dispatchEvent(new Event(place));
  share(place, { id: randomId() });
}
