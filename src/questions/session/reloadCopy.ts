// Work that the service has taken, kept on this phone for a reload of its page. The page's address names the copy. So a
// reload shows the same report or analysis again, while the same chapter begins anew when it is opened from a list.
import { number, type Json } from '@/api/read';
import { storage } from '@/platform/storage';
import { ownedKey } from '@/utils/ownedKey';

type CopyKey = `qrv:practice:copy:${string}`;

/** The browser's back button can lead to several pages that show a report. */
const mostCopies = 5;

const isCopyKey = (key: string): key is CopyKey => key.startsWith('qrv:practice:copy:');

const keyOf = (userOpenid: string, id: string): CopyKey => ownedKey('practice:copy', userOpenid, [id]);

export const readCopy = (userOpenid: string, id: string): Json | undefined =>
  storage.get(keyOf(userOpenid, id));

/** Keeps the copy, and removes the oldest one if there are too many. */
export function keepCopy(userOpenid: string, id: string, copy: Json): void {
  storage.set(keyOf(userOpenid, id), { ...copy, savedAt: Date.now() });
  const newestFirst = storage
    .keys()
    .filter(isCopyKey)
    .map((key) => ({ key, savedAt: number(storage.get(key)?.savedAt) }))
    .sort((one, other) => other.savedAt - one.savedAt);
  for (const { key } of newestFirst.slice(mostCopies)) storage.remove(key);
}
