// Adds expiring values to the storage. A value with a lifetime is read as "" once that time is over.
import { formatTime, readDate } from '@/utils/dateUtils';
import type { Store } from './index';
import type { StorageKey, StoredValues } from './keys';

interface ExpiringValue {
  data: unknown;
  /** The time in China, such as "2026/03/09 08:05:00". */
  expires: string;
}

/**
 * Wrapped values are told from plain ones by shape alone: an object with a truthy `expires`.
 */
const isExpiring = (value: unknown): value is ExpiringValue =>
  typeof value === 'object' && value !== null && 'expires' in value && Boolean(value.expires);

export function withExpiry(store: Store): Store {
  return {
    ...store,

    set<K extends StorageKey>(key: K, value: StoredValues[K], lifetime?: number | string) {
      // Without a lifetime, or with the number 0, the value is stored unwrapped and does not
      // expire.
      if (!lifetime) return store.set(key, value);
      // Digits only: -1 or "1.5" throws before anything is stored.
      if (!/^\d+$/.test(String(lifetime))) throw new Error('参数错误，有效时间请使用正整数类型！');
      const expires = formatTime(new Date(Date.now() + Number(lifetime) * 1000));
      console.info('dateStr', expires);
      const expiring: unknown = { data: value, expires };
      store.set(key, expiring as StoredValues[K]);
    },

    get<K extends StorageKey>(key: K) {
      const value: unknown = store.get(key);
      if (!isExpiring(value)) return value as StoredValues[K] | undefined;
      if (Date.now() < readDate(value.expires).getTime()) return value.data as StoredValues[K];
      // Expired values are removed only when read. That read returns "", while the next one finds
      // no value and returns undefined.
      store.remove(key);
      return '' as StoredValues[K];
    },
  };
}
