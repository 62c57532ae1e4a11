// Keeps the browser's address and history in step with the page stack: "/#/pages/practice/searchQue/searchQue?type=1".
import type { Address } from './types';

/** The state that is stored with a history entry. */
interface EntryState {
  place: number;
  /** The full address, when its arguments are too long for the address bar. */
  url?: string;
}

const longestShown = 2000;

// Older browsers lack the Navigation API.
export const navigationOf = (owner: { navigation?: Navigation }) => owner.navigation;

/** A reload loses the history state of the app inside the phone frame, so the outer window keeps a copy of it. */
function keptByFrame(): unknown {
  const outside = window.frameElement?.ownerDocument.defaultView;
  return outside?.location.hash === location.hash ? outside.history.state : null;
}

const stateNow = () => (history.state ?? keptByFrame()) as EntryState | null;

export function browserAddress(): Address {
  const navigation = navigationOf(window);
  // A reload keeps the history entry's position, but the shell counts from 0 again. This is the offset between them.
  const start = stateNow()?.place ?? 0;
  const entryKeys = new Map<number, string>();
  /** The length of the history just after the entry at each position was added. */
  const lengths = new Map<number, number>();
  let at = start;
  let tellShell: (key: number | undefined, url: string) => void = () => {};
  let expected: { place: number; arrive: () => void } | undefined;

  const read = () => stateNow()?.url ?? location.hash.slice(1);

  function remember(place: number): void {
    at = place;
    const key = navigation?.currentEntry?.key;
    if (key) entryKeys.set(place, key);
  }

  window.addEventListener('popstate', () => {
    const place = stateNow()?.place;
    // An address that the user typed creates a history entry without our state.
    if (place === undefined) at = NaN;
    else remember(place);
    if (expected && place === expected.place) expected.arrive();
    else tellShell(place === undefined ? undefined : place - start, read());
  });

  /**
   * Counts the history steps to a position. Links in an embedded web page add entries of their own, which can only be
   * detected through `history.length`.
   */
  function stepsTo(place: number): number {
    if (Number.isNaN(at)) return -1;
    const lengthAbove = lengths.get(place + 1);
    if (place > at || lengthAbove === undefined) return place - at;
    // The length shows our position only at the end of the history. Pushing an entry makes the history end here.
    const isAtEnd = history.length === lengths.get(at);
    if (!isAtEnd) history.pushState(history.state, '');
    // Browsers cap the history's length, so our own count of steps is the lower bound.
    const ownSteps = at - place + (isAtEnd ? 0 : 1);
    return -Math.max(ownSteps, history.length - lengthAbove + 1);
  }

  /** Moves to a history entry: by its key if the browser has the Navigation API, otherwise by counting steps. */
  function travel(place: number): void {
    const key = entryKeys.get(place);
    if (navigation && key) {
      const { committed, finished } = navigation.traverseTo(key);
      // The popstate event reports the arrival. These promises reject if another navigation interrupts this one.
      void Promise.allSettled([committed, finished]);
    } else history.go(stepsTo(place));
  }

  return {
    read,

    write({ url, key }, how) {
      const place = start + key;
      const long = url.length > longestShown;
      const state: EntryState = long ? { place, url } : { place };
      const shown = `#${long ? url.replace(/\?.*/s, '') : url}`;
      if (how === 'push') {
        history.pushState(state, '', shown);
        lengths.set(place, history.length);
      } else history.replaceState(state, '', shown);
      remember(place);
    },

    async returnTo(key) {
      const place = start + key;
      if (place === at) return;
      const arrived = new Promise<void>((arrive) => (expected = { place, arrive }));
      travel(place);
      // The timeout keeps the app from hanging if the browser never reports the arrival.
      await Promise.race([arrived, new Promise((resolve) => setTimeout(resolve, 1000))]);
      expected = undefined;
    },

    onUserMove(listener) {
      tellShell = listener;
      return () => (tellShell = () => {});
    },
  };
}
