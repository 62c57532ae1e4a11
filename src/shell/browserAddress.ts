// The browser's address bar and history: "/#/pages/practice/searchQue/searchQue?type=1".
import type { Address } from './types';

/** What an entry of the history remembers. */
interface EntryState {
  place: number;
  /** The whole address, where its arguments are too long for the address bar. */
  url?: string;
}

const longestShown = 2000;

// Older browsers lack the Navigation API.
export const navigationOf = (owner: { navigation?: Navigation }) => owner.navigation;

/** The phone frame keeps the state of the app inside it, which a reload would lose. */
function keptByFrame(): unknown {
  const outside = window.frameElement?.ownerDocument.defaultView;
  return outside?.location.hash === location.hash ? outside.history.state : null;
}

const stateNow = () => (history.state ?? keptByFrame()) as EntryState | null;

export function browserAddress(): Address {
  const navigation = navigationOf(window);
  // A reload keeps the entry and its place; the shell's own count starts at 0 again.
  const start = stateNow()?.place ?? 0;
  const entryKeys = new Map<number, string>();
  /** How long the history was once the entry of a place had been added. */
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
    // An address typed by hand makes an entry that nobody knows yet.
    if (place === undefined) at = NaN;
    else remember(place);
    if (expected && place === expected.place) expected.arrive();
    else tellShell(place === undefined ? undefined : place - start, read());
  });

  /** The links of a web page shown inside the app add steps of their own, which only the history's length tells of. */
  function stepsTo(place: number): number {
    if (Number.isNaN(at)) return -1;
    const lengthAbove = lengths.get(place + 1);
    if (place > at || lengthAbove === undefined) return place - at;
    // The length says where we are only at the history's end: a new entry makes it end here.
    const isAtEnd = history.length === lengths.get(at);
    if (!isAtEnd) history.pushState(history.state, '');
    // A history that is full grows no longer.
    const ownSteps = at - place + (isAtEnd ? 0 : 1);
    return -Math.max(ownSteps, history.length - lengthAbove + 1);
  }

  /** By the entry's key where that is possible. */
  function travel(place: number): void {
    const key = entryKeys.get(place);
    if (navigation && key) {
      const { committed, finished } = navigation.traverseTo(key);
      // How it ends is told by an event; the next movement may break it off.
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
      // A browser that loses its way must not hold up the app.
      await Promise.race([arrived, new Promise((resolve) => setTimeout(resolve, 1000))]);
      expected = undefined;
    },

    onUserMove(listener) {
      tellShell = listener;
      return () => (tellShell = () => {});
    },
  };
}
