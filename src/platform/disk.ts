// The phone's disk: values by key in an IndexedDB database of their own.
import { PlatformFailure } from './failure';

const VALUES = 'values';

export interface Disk<Value> {
  readAll(): Promise<Map<string, Value>>;
  read(key: string): Promise<Value | undefined>;
  /** Writes take effect in the order of their calls. Without a value the key is removed. */
  write(key: string, value: Value | undefined, durability: IDBTransactionDurability): Promise<void>;
  close(): Promise<void>;
}

export async function openDisk<Value>(name: string): Promise<Disk<Value>> {
  let connection: Promise<IDBDatabase> | undefined;

  // A phone may drop the connection while the app rests in the background; the next call opens it again.
  const lost = () => (connection = undefined);
  const connect = () => (connection ??= openDatabase(name, lost));

  await connect();

  return {
    async readAll() {
      const values = (await connect()).transaction(VALUES).objectStore(VALUES);
      const [keys, all] = await Promise.all([
        outcome(values.getAllKeys() as IDBRequest<string[]>),
        outcome(values.getAll() as IDBRequest<Value[]>),
      ]);
      return new Map(all.map((value, index) => [keys[index] ?? '', value]));
    },

    async read(key) {
      const values = (await connect()).transaction(VALUES).objectStore(VALUES);
      return outcome(values.get(key) as IDBRequest<Value | undefined>);
    },

    async write(key, value, durability) {
      const transaction = (await connect()).transaction(VALUES, 'readwrite', { durability });
      const values = transaction.objectStore(VALUES);
      if (value === undefined) values.delete(key);
      else values.put(value, key);
      await committed(transaction);
    },

    async close() {
      (await connection)?.close();
    },
  };
}

async function openDatabase(name: string, onLost: () => void): Promise<IDBDatabase> {
  try {
    const opening = indexedDB.open(name);
    opening.onupgradeneeded = () => opening.result.createObjectStore(VALUES);
    const database = await outcome(opening);
    database.onclose = onLost;
    return database;
  } catch (error) {
    onLost();
    throw error;
  }
}

function outcome<Result>(request: IDBRequest<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(failure(request.error));
  });
}

/** A request that succeeded may still be lost: only a complete transaction is on the disk. */
function committed(transaction: IDBTransaction): Promise<void> {
  return new Promise((resolve, reject) => {
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(failure(transaction.error));
  });
}

const failure = (error: DOMException | null) => new PlatformFailure(`disk:fail ${error?.name ?? 'aborted'}`);
