// The storage's implementation. It holds the values in memory as JSON texts, writes them to the disk, and exchanges
// changes with the app's other windows.
import { PlatformFailure } from '../failure';
import { openDisk, type Disk } from '../disk';
import type { Store } from './index';
import type { StoredValues } from './keys';

/** The message that a window sends to the others after a write. */
interface Written {
  key: string;
  begunAt: number;
  /** The last value if the write has removed it, or else null. Windows with an older version of the app do not send it. */
  removed?: string | null;
}

/**
 * Reads all values from the disk. Without a disk, as in a private window, the store works in memory and `save` rejects.
 */
export async function openStore(name = 'quorvi'): Promise<Store> {
  let disk: Disk<string> | undefined;
  let texts = new Map<string, string>();
  try {
    disk = await openDisk(name);
    texts = await disk.readAll();
  } catch (error) {
    disk = undefined;
    console.error('The storage cannot be opened; nothing outlives this run.', error);
  }

  const otherWindows = new BroadcastChannel(name);
  const listeners = new Set<(key: string, removed?: string) => void>();
  const running = new Set<Promise<void>>();
  /** The keys whose last write has failed. They are written again after the next successful write. */
  const unwritten = new Set<string>();
  /** The time at which this window's last write of each key ended. */
  const doneAt = new Map<string, number>();
  let changes = 0;
  let news = Promise.resolve();

  async function write(written: Written, text: string | undefined, durability: IDBTransactionDurability) {
    if (!disk) throw new PlatformFailure('disk:fail not open');
    const { key } = written;
    unwritten.delete(key);
    try {
      await disk.write(key, text, durability);
    } catch (error) {
      unwritten.add(key);
      throw error;
    }
    doneAt.set(key, Date.now());
    otherWindows.postMessage(written);
    for (const missed of [...unwritten]) changeAndLog(missed, texts.get(missed));
  }

  function change(key: string, text: string | undefined, durability: IDBTransactionDurability) {
    changes += 1;
    const removed = text === undefined ? (texts.get(key) ?? '') : null;
    if (text === undefined) texts.delete(key);
    else texts.set(key, text);
    const written = { key, begunAt: Date.now(), removed };
    const writing = write(written, text, durability).finally(() => running.delete(writing));
    running.add(writing);
    return writing;
  }

  function changeAndLog(key: string, text: string | undefined) {
    change(key, text, 'relaxed').catch((error: unknown) => {
      if (disk) console.error(`"${key}" was not written to the disk.`, error);
    });
  }

  async function settled() {
    while (running.size > 0) await Promise.allSettled(running);
    await news;
  }

  /**
   * Takes over a value that another window has written. If this window writes anything meanwhile, the value is read
   * again.
   */
  async function reread({ key, begunAt, removed }: Written) {
    let text: string | undefined;
    let before: number;
    do {
      before = changes;
      text = await disk?.read(key);
    } while (before !== changes);
    // The value has been removed since. The message about that follows, and says what the last value was.
    if (text === undefined && removed === null) return;
    // If two windows wrote the key at the same time, only the window whose value was overwritten has to take over the
    // other one's.
    if (text === texts.get(key) && begunAt <= (doneAt.get(key) ?? 0)) return;
    if (text === undefined) texts.delete(key);
    else texts.set(key, text);
    for (const listener of listeners) listener(key, removed ?? undefined);
  }

  otherWindows.onmessage = (message: MessageEvent<Written>) => {
    news = news
      .then(() => reread(message.data))
      .catch((error: unknown) =>
        console.error(`The new value of "${message.data.key}" was not read.`, error),
      );
  };

  return {
    get<K extends keyof StoredValues>(key: K) {
      const text = texts.get(key);
      if (text === undefined) return undefined;
      try {
        return JSON.parse(text) as StoredValues[K];
      } catch {
        console.error(`The stored value of "${key}" cannot be read.`);
        return undefined;
      }
    },
    set: (key, value) => changeAndLog(key, JSON.stringify(value)),
    save: async (key, value) => change(key, JSON.stringify(value), 'strict'),
    remove: (key) => changeAndLog(key, undefined),
    keys: () => [...texts.keys()],
    settled,
    onChange(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    async close() {
      await settled();
      otherWindows.close();
      await disk?.close();
    },
  };
}
