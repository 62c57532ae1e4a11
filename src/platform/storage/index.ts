// The app's key-value storage. It is read synchronously from memory, and every write also goes to the disk.
import type { StorageKey, StoredValues } from './keys';

export { withExpiry } from './expiry';
export { isPopSign } from './keys';
export type { StorageKey, StoredValues } from './keys';
export { openStore } from './store';
export { takeTurn } from './turns';

export interface Store {
  /** Returns a copy of the stored value, or undefined if there is none. */
  get<K extends StorageKey>(key: K): StoredValues[K] | undefined;
  /** A write to the disk that fails is only logged. With a `lifetime` in whole seconds, the value expires after it. */
  set<K extends StorageKey>(key: K, value: StoredValues[K], lifetime?: number | string): void;
  /** Like `set`, but resolves once the value is on the disk, and rejects if it could not be written. */
  save<K extends StorageKey>(key: K, value: StoredValues[K]): Promise<void>;
  remove(key: string): void;
  keys(): string[];
  /** Resolves when every running write has ended, and what other windows have written has been read. */
  settled(): Promise<void>;
  /**
   * Calls the listener when another window has changed a key. If that window has removed it, the listener gets the last
   * value as JSON text. Returns the function that stops this.
   */
  onChange(listener: (key: string, removed?: string) => void): () => void;
  close(): Promise<void>;
}

/** The store behind `storage`, which `installStore` sets when the app starts. */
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
