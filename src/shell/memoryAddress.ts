// An address bar in memory, for tests.
import type { Address, UserMove } from './types';

/** `below` has the addresses of the pages that were open below this one before a reload. */
export function memoryAddress(start = '', below: string[] = []): Address & MemoryHistory {
  const entries = [...below, start].map((url, index) => ({ url, key: index - below.length }));
  const listeners = new Set<(move: UserMove) => void>();
  let at = below.length;

  const step = (delta: number) => {
    const entry = entries[at + delta];
    if (!entry) return;
    at += delta;
    for (const listener of listeners) listener(entry);
  };

  return {
    below,
    read: () => entries[at]?.url ?? '',
    write(entry, how) {
      if (how === 'push') entries.splice(++at, Infinity, entry);
      else entries[at] = entry;
    },
    returnTo(key) {
      at = entries.findIndex((entry) => entry.key === key);
      return Promise.resolve();
    },
    // This history has no entry outside the app.
    keepSpareEntry: () => Promise.resolve(),
    dropSpareEntry: () => Promise.resolve(),
    onUserMove(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    back: () => step(-1),
    forward: () => step(1),
    type(url) {
      entries.splice(++at, Infinity, { url, key: NaN });
      for (const listener of listeners) listener({ key: undefined, url });
    },
  };
}

/** Simulates the browser's own navigation controls. */
interface MemoryHistory {
  back: () => void;
  forward: () => void;
  /** Simulates typing an address. */
  type: (url: string) => void;
}
