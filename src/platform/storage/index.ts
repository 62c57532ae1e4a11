// Key-value storage that reads and writes at once: values live in memory, and every write goes to the disk immediately.
import type { StorageKey, StoredValues } from './keys';

export { withExpiry } from './expiry';
export { isPopSign } from './keys';
export type { StorageKey, StoredValues } from './keys';
export { openStore } from './store';

export interface Store {
  /** A fresh copy of the stored value; undefined when there is none. */
  get<K extends StorageKey>(key: K): StoredValues[K] | undefined;
  /** Writes at once and logs a write that failed. `lifetime`: whole seconds after which the value is gone. */
  set<K extends StorageKey>(key: K, value: StoredValues[K], lifetime?: number | string): void;
  /** As `set`; resolves once the value is on the disk, rejects when it could not be written. */
  save<K extends StorageKey>(key: K, value: StoredValues[K]): Promise<void>;
  remove(key: string): void;
  keys(): string[];
  /** Resolves when every running write has ended. */
  settled(): Promise<void>;
  /** Calls back when another window has changed a key; returns the function that ends this. */
  onChange(listener: (key: string) => void): () => void;
  close(): Promise<void>;
}

/** The app's storage. Everything above reads and writes through it; `installStore` decides what lies behind. */
let installed: Store | undefined;

export function installStore(store: Store): void {
  installed = store;
}

function current(): Store {
  if (!installed) throw new Error('The storage is read before it was opened.');
  return installed;
}

export const storage: Store = {
  get: (key) => current().get(key),
  set: (key, value, lifetime) => current().set(key, value, lifetime),
  save: (key, value) => current().save(key, value),
  remove: (key) => current().remove(key),
  keys: () => current().keys(),
  settled: () => current().settled(),
  onChange: (listener) => current().onChange(listener),
  close: () => current().close(),
};
