// The store itself: values in memory as JSON text, the disk behind them, and word to and from the app's other windows.
import { PlatformFailure } from '../failure';
import { openDisk, type Disk } from '../disk';
import type { Store } from './index';
import type { StoredValues } from './keys';

/** What a window tells the others of a write. */
interface Written {
  key: string;
  begunAt: number;
}

/** Opens the storage and reads all of it. Without a disk (a private window) it works in memory, and `save` rejects. */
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
  const listeners = new Set<(key: string) => void>();
  const running = new Set<Promise<void>>();
  /** Keys whose value is in memory only. They follow once the disk takes a write again. */
  const unwritten = new Set<string>();
  /** When this window's last write of a key was done. */
  const doneAt = new Map<string, number>();
  let changes = 0;
  let news = Promise.resolve();

  async function write(key: string, text: string | undefined, durability: IDBTransactionDurability) {
    if (!disk) throw new PlatformFailure('disk:fail not open');
    const written: Written = { key, begunAt: Date.now() };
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
    if (text === undefined) texts.delete(key);
    else texts.set(key, text);
    const writing = write(key, text, durability).finally(() => running.delete(writing));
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
  }

  /** A value that this window changes while it reads may be newer than what was read: then it reads again. */
  async function reread({ key, begunAt }: Written) {
    let text: string | undefined;
    let before: number;
    do {
      before = changes;
      text = await disk?.read(key);
    } while (before !== changes);
    // Of two windows that wrote at once, only the one whose value is gone has news: else both would give way.
    if (text === texts.get(key) && begunAt <= (doneAt.get(key) ?? 0)) return;
    if (text === undefined) texts.delete(key);
    else texts.set(key, text);
    for (const listener of listeners) listener(key);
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
