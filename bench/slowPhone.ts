// The phone that the figures come from: Lighthouse's preset of a cheap one on a slow network.
import type { CDPSession, Page } from 'playwright-core';
import { openPhone, type Phone } from '../e2e/browser';

const screen = { width: 412, height: 823 };
const network = { offline: false, latency: 150, downloadThroughput: 1.6e6 / 8, uploadThroughput: 0.75e6 / 8 };
const timesSlower = 4;
const swipeLength = 480;

/** What the page itself notes, in ms since it began to open. */
interface Notes {
  /** How long tasks held the page, over the 50 ms that nobody feels. */
  blocked: number;
  tapped: number;
  /** When elements that are looked for stood on the screen, by selector. */
  painted: Record<string, Promise<number>>;
  lookFor: (selector: string) => void;
}

declare global {
  interface Window {
    notes: Notes;
  }
}

export interface SlowPhone {
  page: Page;
  /** Compressed bytes that have come so far, by kind. */
  received: (kind: 'Script' | 'Stylesheet') => number;
  /** When the first element of this selector was painted: one that is looked for from the start, or of a tap. */
  painted: (selector: string) => Promise<number>;
  /** From the tap on one element until another one is painted. */
  tap: (control: string, shows: string) => Promise<number>;
  /** Scrolls down by at least this many px with swipes. Scrolling by script would cost the page more than a finger does. */
  scroll: (distance: number) => Promise<void>;
  /** The longest time between two frames while the work runs. */
  longestFrame: (work: () => Promise<unknown>) => Promise<number>;
  firstPaint: () => Promise<number>;
  blocked: () => Promise<number>;
  /** What the page holds once the garbage has been collected. */
  held: () => Promise<{ bytes: number; nodes: number }>;
  close: () => Promise<void>;
}

const phones = new Set<Phone>();

/** Closes what a failed run has left open. */
export async function closePhones(): Promise<void> {
  for (const phone of phones) await phone.close();
  phones.clear();
}

export async function openSlowPhone(lookFor: string[], browserArgs: string[] = []): Promise<SlowPhone> {
  const phone = await openPhone({ screen, browserArgs });
  phones.add(phone);
  const { page } = phone;
  const session = await page.context().newCDPSession(page);
  const received = countBytes(session);
  await session.send('Network.enable');
  await session.send('Network.emulateNetworkConditions', network);
  await session.send('Emulation.setCPUThrottlingRate', { rate: timesSlower });
  await page.addInitScript(takeNotes, lookFor);

  const painted = (selector: string) =>
    page.evaluate((wanted) => window.notes.painted[wanted] ?? NaN, selector);

  return {
    page,
    painted,
    received: (kind) => received.get(kind) ?? 0,
    async tap(control, shows) {
      // What the tap has to show may still be on its way out.
      await page.waitForSelector(shows, { state: 'detached' });
      await page.evaluate((wanted) => window.notes.lookFor(wanted), shows);
      await page.tap(control);
      return (await painted(shows)) - (await page.evaluate(() => window.notes.tapped));
    },
    async scroll(distance) {
      for (let moved = 0; moved < distance; moved += swipeLength) await swipeUp(session);
    },
    async longestFrame(work) {
      const frames = await page.evaluateHandle(watchFrames);
      await work();
      return frames.evaluate((watched) => watched.stop());
    },
    firstPaint: () =>
      page.evaluate(() => performance.getEntriesByName('first-contentful-paint')[0]?.startTime ?? NaN),
    blocked: () => page.evaluate(() => window.notes.blocked),
    async held() {
      await session.send('HeapProfiler.collectGarbage');
      const { usedSize } = await session.send('Runtime.getHeapUsage');
      const { nodes } = await session.send('Memory.getDOMCounters');
      return { bytes: usedSize, nodes };
    },
    async close() {
      phones.delete(phone);
      await phone.close();
    },
  };
}

/** The events are sent one by one, because a headless browser ignores a synthesized touch gesture. */
async function swipeUp(session: CDPSession): Promise<void> {
  const finger = (moved: number) => [{ x: screen.width / 2, y: 700 - moved }];
  await session.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: finger(0) });
  for (let moved = 60; moved <= swipeLength; moved += 60) {
    await session.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: finger(moved) });
  }
  await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}

function countBytes(session: CDPSession): Map<string, number> {
  const kinds = new Map<string, string>();
  const bytes = new Map<string, number>();
  session.on('Network.responseReceived', ({ requestId, type }) => kinds.set(requestId, type));
  session.on('Network.loadingFinished', ({ requestId, encodedDataLength }) => {
    const kind = kinds.get(requestId) ?? '';
    bytes.set(kind, (bytes.get(kind) ?? 0) + encodedDataLength);
  });
  return bytes;
}

/** Runs in the page. `stop` returns the longest time between two frames. */
function watchFrames(): { stop: () => number } {
  let longest = 0;
  let before: number | undefined;
  let request = requestAnimationFrame(function note(now) {
    longest = Math.max(longest, now - (before ?? now));
    before = now;
    request = requestAnimationFrame(note);
  });
  return {
    stop() {
      cancelAnimationFrame(request);
      return longest;
    },
  };
}

/** Runs in the page before anything else does, so it may use nothing from outside. */
function takeNotes(selectors: string[]): void {
  const painted = (selector: string) =>
    new Promise<number>((resolve) => {
      const look = () => {
        if (!document.querySelector(selector)) return requestAnimationFrame(look);
        // A message that is sent in a frame arrives when that frame has been painted.
        const { port1, port2 } = new MessageChannel();
        port1.onmessage = () => resolve(performance.now());
        return port2.postMessage('');
      };
      requestAnimationFrame(look);
    });

  const notes: Notes = {
    blocked: 0,
    tapped: 0,
    painted: {},
    lookFor(selector) {
      notes.painted[selector] = painted(selector);
    },
  };
  window.notes = notes;
  selectors.forEach(notes.lookFor);
  new PerformanceObserver((list) => {
    for (const { duration } of list.getEntries()) notes.blocked += duration - 50;
  }).observe({ type: 'longtask', buffered: true });
  addEventListener('click', ({ timeStamp }) => (notes.tapped = timeStamp), { capture: true });
}
