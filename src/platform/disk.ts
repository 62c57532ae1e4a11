// Stores values by key on the phone's disk. Each disk is an IndexedDB database of its own.
import { PlatformFailure } from './failure';

const VALUES = 'values';

export interface Disk<Value> {
  readAll(): Promise<Map<string, Value>>;
  read(key: string): Promise<Value | undefined>;
  /** Writes take effect in the order of their calls. The value undefined removes the key. */
  write(key: string, value: Value | undefined, durability: IDBTransactionDurability): Promise<void>;
  close(): Promise<void>;
}

export async function openDisk<Value>(name: string): Promise<Disk<Value>> {
  const { use, close } = await connect(name);
  /**
   * The newest value of each key that is being written. A write that has to be repeated may run after a later write of
   * the same key, so every write takes its value from here.
   */
  const running = new Map<string, { value: Value | undefined; writes: number }>();

  return {
    readAll: () =>
      use(async (database) => {
        const values = database.transaction(VALUES).objectStore(VALUES);
        const [keys, all] = await Promise.all([
          outcome(values.getAllKeys() as IDBRequest<string[]>),
          outcome(values.getAll() as IDBRequest<Value[]>),
        ]);
        return new Map(all.map((value, index) => [keys[index] ?? '', value]));
      }),

    read: (key) =>
      use((database) => {
        const values = database.transaction(VALUES).objectStore(VALUES);
        return outcome(values.get(key) as IDBRequest<Value | undefined>);
      }),

    async write(key, value, durability) {
      const newest = running.get(key) ?? { value, writes: 0 };
      newest.value = value;
      newest.writes += 1;
      running.set(key, newest);
      try {
        await use((database) => {
          const transaction = database.transaction(VALUES, 'readwrite', { durability });
          const values = transaction.objectStore(VALUES);
          const request: IDBRequest =
            newest.value === undefined ? values.delete(key) : values.put(newest.value, key);
          // Without this call, the transaction would end only after this page has run once more. A page that is being
          // closed does not run again, and in WebKit its unfinished transaction would block the app's next start.
          transaction.commit();
          return Promise.all([outcome(request), committed(transaction)]);
        });
      } finally {
        newest.writes -= 1;
        if (newest.writes === 0) running.delete(key);
      }
    },

    close,
  };
}

/** Opens the disk when the returned function is first called, and tries again after a failure. */
export function diskOnFirstUse<Value>(name: string): () => Promise<Disk<Value>> {
  let opening: Promise<Disk<Value>> | undefined;
  return () =>
    (opening ??= openDisk<Value>(name).catch((error: unknown) => {
      opening = undefined;
      throw error;
    }));
}

/**
 * WebKit may end its storage process while the app is in the background. This document's `indexedDB` then fails for
 * good, but that of a new document works. So an operation that has failed is repeated once with the `indexedDB` of an
 * empty frame.
 */
async function connect(name: string) {
  let frame: HTMLIFrameElement | undefined;
  let connection = openDatabase(window, name);

  function openAnew(): Promise<IDBDatabase> {
    frame?.remove();
    frame = document.createElement('iframe');
    frame.hidden = true;
    document.body.append(frame);
    return openDatabase(frame.contentWindow ?? window, name);
  }

  async function use<Result>(act: (database: IDBDatabase) => Promise<Result>): Promise<Result> {
    const used = connection;
    try {
      return await act(await used);
    } catch (error) {
      if (isFull(error)) throw error;
      if (connection === used) connection = openAnew();
      return act(await connection);
    }
  }

  async function close(): Promise<void> {
    (await connection).close();
    frame?.remove();
  }

  await use(() => Promise.resolve());
  return { use, close };
}

async function openDatabase(owner: { indexedDB?: IDBFactory }, name: string): Promise<IDBDatabase> {
  const opening = (owner.indexedDB ?? indexedDB).open(name);
  opening.onupgradeneeded = () => opening.result.createObjectStore(VALUES);
  return outcome(opening);
}

function outcome<Result>(request: IDBRequest<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(failure(request.error));
  });
}

/** Resolves when the transaction is complete. Before that, even the data of a successful request can still be lost. */
function committed(transaction: IDBTransaction): Promise<void> {
  return new Promise((resolve, reject) => {
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(failure(transaction.error));
  });
}

const failure = (error: DOMException | null) => new PlatformFailure(`disk:fail ${error?.name ?? 'aborted'}`);

export const isFull = (error: unknown) =>
  error instanceof PlatformFailure && error.errMsg === 'disk:fail QuotaExceededError';
