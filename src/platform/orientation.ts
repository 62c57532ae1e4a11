// Holds the screen in portrait or landscape. Pages use it through `useOrientation`.
import { recordCall } from './simulated/device';

export type Orientation = 'portrait' | 'landscape';

/** Safari cannot lock the orientation, and before 16.4 it has no `screen.orientation` at all. */
interface Turning {
  screen: { orientation?: { lock?: (to: Orientation) => Promise<void>; unlock?: () => void } };
}
const browser: Turning = window;

/** Everything that holds the screen now. The newest entry decides. */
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
  // The turns run one after another, because a page may close while the browser is still changing to full screen. If
  // the browser refuses, the screen turns with the phone, as on every other page.
  lastTurn = lastTurn.then(turnScreen).catch(() => undefined);
}

/** On a computer, the app runs in the phone frame, whose style sheet reads this attribute. */
function turnFrame(frame: Element): void {
  frame.setAttribute('data-orientation', wanted() ?? '');
  window.onpagehide = () => frame.removeAttribute('data-orientation');
}

/** Browsers lock the orientation only in full screen. The app uses full screen for landscape, but not for portrait. */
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
