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
  let connection = openDatabase(name);
  await connection;

  /** A phone may drop the connection while the app rests in the background: then it is opened again. */
  async function begin(mode: IDBTransactionMode, durability: IDBTransactionDurability = 'default') {
    const used = connection;
    try {
      return (await used).transaction(VALUES, mode, { durability });
    } catch {
      if (connection === used) connection = openDatabase(name);
      return (await connection).transaction(VALUES, mode, { durability });
    }
  }

  return {
    async readAll() {
      const values = (await begin('readonly')).objectStore(VALUES);
      const [keys, all] = await Promise.all([
        outcome(values.getAllKeys() as IDBRequest<string[]>),
        outcome(values.getAll() as IDBRequest<Value[]>),
      ]);
      return new Map(all.map((value, index) => [keys[index] ?? '', value]));
    },

    async read(key) {
      const values = (await begin('readonly')).objectStore(VALUES);
      return outcome(values.get(key) as IDBRequest<Value | undefined>);
    },

    async write(key, value, durability) {
      const transaction = await begin('readwrite', durability);
      const values = transaction.objectStore(VALUES);
      if (value === undefined) values.delete(key);
      else values.put(value, key);
      await committed(transaction);
    },

    async close() {
      (await connection).close();
    },
  };
}

function openDatabase(name: string): Promise<IDBDatabase> {
  const opening = indexedDB.open(name);
  opening.onupgradeneeded = () => opening.result.createObjectStore(VALUES);
  return outcome(opening);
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
