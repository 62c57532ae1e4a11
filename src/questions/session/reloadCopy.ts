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

/** Keeps the copy. A new one replaces the oldest if there are too many. */
export function keepCopy(userOpenid: string, id: string, copy: Json): void {
  const key = keyOf(userOpenid, id);
  if (!storage.keys().includes(key)) makeRoom();
  storage.set(key, { ...copy, savedAt: Date.now() });
}

function makeRoom(): void {
  const newestFirst = storage
    .keys()
    .filter(isCopyKey)
    .map((key) => ({ key, savedAt: number(storage.get(key)?.savedAt) }))
    .sort((one, other) => other.savedAt - one.savedAt);
  for (const { key } of newestFirst.slice(mostCopies - 1)) storage.remove(key);
}
