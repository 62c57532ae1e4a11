// The disk behind the storage: texts by key in IndexedDB.

const TEXTS = 'texts';

export interface Disk {
  readAll(): Promise<Map<string, string>>;
  read(key: string): Promise<string | undefined>;
  /** Writes take effect in the order of their calls; without a text the key is removed. */
  write(key: string, text: string | undefined, durability: IDBTransactionDurability): Promise<void>;
  close(): Promise<void>;
}

export async function openDisk(name: string): Promise<Disk> {
  let connection: Promise<IDBDatabase> | undefined;

  // A phone may drop the connection while the app rests in the background; the next call opens it again.
  const connect = () =>
    (connection ??= openDatabase(name, () => (connection = undefined)).catch((error: unknown) => {
      connection = undefined;
      throw error;
    }));

  await connect();

  return {
    async readAll() {
      const texts = (await connect()).transaction(TEXTS).objectStore(TEXTS);
      const [keys, values] = await Promise.all([
        outcome(texts.getAllKeys() as IDBRequest<string[]>),
        outcome(texts.getAll() as IDBRequest<string[]>),
      ]);
      return new Map(keys.map((key, index) => [key, values[index] ?? '']));
    },

    async read(key) {
      const texts = (await connect()).transaction(TEXTS).objectStore(TEXTS);
      return outcome(texts.get(key) as IDBRequest<string | undefined>);
    },

    async write(key, text, durability) {
      const transaction = (await connect()).transaction(TEXTS, 'readwrite', { durability });
      const texts = transaction.objectStore(TEXTS);
      if (text === undefined) texts.delete(key);
      else texts.put(text, key);
      await committed(transaction);
    },

    async close() {
      (await connection)?.close();
    },
  };
}

async function openDatabase(name: string, onLost: () => void): Promise<IDBDatabase> {
  const opening = indexedDB.open(name);
  opening.onupgradeneeded = () => opening.result.createObjectStore(TEXTS);
  const database = await outcome(opening);
  database.onclose = onLost;
  return database;
}

function outcome<Result>(request: IDBRequest<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error ?? new Error('IndexedDB gave no reason.'));
  });
}

/** A request that succeeded may still be lost: only a complete transaction is on the disk. */
function committed(transaction: IDBTransaction): Promise<void> {
  return new Promise((resolve, reject) => {
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(transaction.error ?? new Error('IndexedDB gave no reason.'));
  });
}
