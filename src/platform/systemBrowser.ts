// The phone's own browser, for web pages that must not open inside the app.
import { isWebAddress } from '@/utils/readAddress';
import { PlatformFailure } from './failure';
import { recordCall } from './simulated/device';

/** Opens http and https addresses only. Call it directly after a tap, or the browser blocks the new tab. */
export function openInBrowser(url: string): void {
  if (!isWebAddress(url)) throw new PlatformFailure('openURL:fail');
  recordCall('openURL', url);
  window.open(url, '_blank', 'noopener,noreferrer');
}
