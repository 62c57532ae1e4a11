// Keeps the browser's address and history in step with the page stack: "/#/pages/practice/searchQue/searchQue?type=1".
import { browserWindow } from '@/platform/runtime';
import { pause } from '@/utils/pause';
import type { Address, UserMove } from './types';

/** The state that is stored with a history entry. */
interface EntryState {
  place: number;
  /** The full addresses of the entries before it. After a reload, only the entry itself can be read. */
  below?: string[];
  /** The full address, when its arguments are too long for the address bar. */
  url?: string;
  /** The entry is a spare copy of the one before it, and has the same place. */
  spare?: boolean;
}

const longestShown = 2000;

const { history, location } = browserWindow;
// Older browsers lack the Navigation API.
const { navigation }: { navigation?: Navigation } = browserWindow;

const stateNow = () => history.state as EntryState | null;

const entryNow = () => ({ state: stateNow(), shown: location.hash });

export function browserAddress(): Address {
  // A reload keeps the history entry's position, but the shell counts from 0 again. This is the offset between them.
  const start = stateNow()?.place ?? 0;
  /** The address at each position. */
  const urls = [...(stateNow()?.below ?? [])];
  const entryKeys = new Map<number, string>();
  /** The length of the history just after the entry at each position was added. */
  const lengths = new Map<number, number>();
  let at = start;
  let current = entryNow();
  /** The user has just gone back from the spare entry, so it still lies ahead. */
  let isSpareAhead = false;
  /** The tab has shown nothing before the app. */
  let isFirstInTab = false;
  let tellShell: (move: UserMove) => void = () => {};
  let expected: { place: number; arrive: () => void } | undefined;

  const read = () => stateNow()?.url ?? location.hash.slice(1);

  const isOnSpare = () => current.state?.spare === true;

  function remember(place: number): void {
    at = place;
    current = entryNow();
    const key = navigation?.currentEntry?.key;
    if (key) entryKeys.set(place, key);
  }

  browserWindow.addEventListener('popstate', () => {
    const place = stateNow()?.place;
    const spare = stateNow()?.spare === true;
    const isTwin = place === at && spare !== isOnSpare();
    const leftSpare = isTwin && !spare;
    // The spare entry and its original stand for one page, whose address may have changed while the other was current.
    if (isTwin) history.replaceState({ ...current.state, spare }, '', current.shown);
    // An address that the user typed creates a history entry without our state.
    if (place === undefined) at = NaN;
    else remember(place);
    if (expected && place === expected.place) return expected.arrive();
    isSpareAhead = leftSpare;
    const leaveApp = leftSpare ? () => history.back() : undefined;
    tellShell({ key: place === undefined ? undefined : place - start, url: read(), leaveApp });
  });

  /**
   * Moves to a position by counting the history steps. Links in an embedded web page add entries of their own, which can
   * only be detected through `history.length`.
   */
  function goBySteps(place: number): void {
    if (Number.isNaN(at)) return history.back();
    const lengthAbove = lengths.get(place + 1);
    if (place > at || lengthAbove === undefined) return history.go(place - at);
    // The length shows our position only at the end of the history. Pushing an entry makes the history end here.
    const isAtEnd = history.length === lengths.get(at);
    if (!isAtEnd) history.pushState(history.state, '');
    // Browsers cap the history's length, so our own count of steps is the lower bound.
    const ownSteps = at - place + (isAtEnd ? 0 : 1);
    history.go(-Math.max(ownSteps, history.length - lengthAbove + 1));
  }

  /** Moves to a history entry: by its key if the browser has the Navigation API, otherwise by counting steps. */
  function travel(place: number): void {
    const key = entryKeys.get(place);
    if (navigation && key) {
      const { committed, finished } = navigation.traverseTo(key);
      // The popstate event reports the arrival. These promises reject if another navigation interrupts this one.
      void Promise.allSettled([committed, finished]);
    } else goBySteps(place);
  }

  /** Starts a move in the history and waits until the browser has arrived at this place. */
  async function arriveAt(place: number, move: () => void): Promise<void> {
    const arrived = new Promise<void>((arrive) => (expected = { place, arrive }));
    move();
    // The timeout keeps the app from hanging if the browser never reports the arrival.
    await Promise.race([arrived, pause(1000)]);
    expected = undefined;
  }

  async function dropSpareEntry(): Promise<void> {
    if (isOnSpare() && at === 0) await arriveAt(0, () => history.back());
  }

  return {
    below: [...urls],
    read,
    dropSpareEntry,

    write({ url, key }, how) {
      const place = start + key;
      const long = url.length > longestShown;
      urls[place] = url;
      const below = urls.slice(0, place);
      const state: EntryState = long ? { place, below, url } : { place, below };
      const shown = `#${long ? url.replace(/\?.*/s, '') : url}`;
      if (how === 'push') {
        history.pushState(state, '', shown);
        lengths.set(place, history.length);
        isSpareAhead = false;
      } else history.replaceState({ ...state, spare: place === at && isOnSpare() }, '', shown);
      remember(place);
    },

    async returnTo(key) {
      const place = start + key;
      if (place !== at) await arriveAt(place, () => travel(place));
    },

    async keepSpareEntry(wanted) {
      // The back button skips an entry that was added without a tap, so an entry that lies ahead is used again.
      const reuses = isSpareAhead;
      isSpareAhead = false;
      // A step back would cancel a reload or a link that has just started. An unwanted entry therefore stays, and
      // `leaveApp` passes over it. Only where no page lies before the app would it cost the user an extra press.
      if (!wanted) return isFirstInTab ? dropSpareEntry() : undefined;
      if (at !== 0 || isOnSpare()) return;
      if (reuses) return arriveAt(0, () => history.forward());
      history.pushState({ ...current.state, spare: true }, '');
      isFirstInTab = history.length === 2;
      remember(0);
    },

    onUserMove(listener) {
      tellShell = listener;
      return () => (tellShell = () => {});
    },
  };
}
