import { holdWakeLock } from '@/platform/wakeLock';
import { whileInFront } from '../sheets/inFront';

/** Keeps the screen on while that is wanted and the page is in front. The lock ends with the page. */
export function useWakeLock(isWanted: () => boolean): void {
  whileInFront(isWanted, holdWakeLock);
}
