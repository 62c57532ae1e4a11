// Which way up the screen is. Pages hold it through `useOrientation`.
import { recordCall } from './simulated/device';

export type Orientation = 'portrait' | 'landscape';

/** Safari has no lock, and before 16.4 no orientation at all; an iPhone has no full screen either. */
interface Turning {
  screen: { orientation?: { lock?: (to: Orientation) => Promise<void>; unlock?: () => void } };
}
const browser: Turning = window;

/** The newest one counts. */
const holds = new Set<{ orientation: Orientation }>();
let filledScreen = false;
let lastTurn = Promise.resolve();

/** Holds the screen until the returned function is called. */
export function holdOrientation(orientation: Orientation): () => void {
  const hold = { orientation };
  holds.add(hold);
  follow();
  return () => {
    holds.delete(hold);
    follow();
  };
}

const wanted = () => [...holds].at(-1)?.orientation;

function follow(): void {
  recordCall('orientation', wanted() ?? 'free');
  if (window.frameElement) return turnFrame(window.frameElement);
  // In turn: a page may be left while the browser is still on its way into full screen.
  // Where it refuses, the screen follows the hand that holds the phone, as on every other page.
  lastTurn = lastTurn.then(turnScreen).catch(() => undefined);
}

/** On a computer the app lies in a frame, whose style follows this mark. */
function turnFrame(frame: Element): void {
  frame.setAttribute('data-orientation', wanted() ?? '');
  window.onpagehide = () => frame.removeAttribute('data-orientation');
}

/** Browsers turn only in full screen, which is too much to ask of the student for staying upright. */
async function turnScreen(): Promise<void> {
  const orientation = wanted();
  const lock = browser.screen.orientation;
  if (!lock?.lock) return;
  if (orientation === 'landscape' && !document.fullscreenElement) {
    await document.documentElement.requestFullscreen();
    filledScreen = true;
  } else if (orientation !== 'landscape' && filledScreen) {
    filledScreen = false;
    await document.exitFullscreen();
  }
  if (orientation) await lock.lock(orientation);
  else lock.unlock?.();
}
