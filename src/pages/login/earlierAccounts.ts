// Two students, one phone: what a sign-in leaves of those who were signed in before. A key's form says whose it is:
//
//   qrv:<kind>:<["owner", …], encoded or not>   unfinished work: stays whoever signs in, with the photos that it names
//   qrv:<kind>:<owner>                          an account's preference: goes when another account signs in
//   any other                                   belongs to whoever was signed in last, and goes the same way
import { isRecord } from '@/api/read';
import { keptPhotos, removeFile } from '@/platform/files';
import { storage, type StorageKey } from '@/platform/storage';

const ofThePhone = ['clientid'];

const isWork = (key: string): key is StorageKey => /^qrv:.*:(\["|%5B%22)/.test(key);
const isPreferenceOf = (key: string, userOpenid: string) =>
  key.startsWith('qrv:') && key.endsWith(`:${userOpenid}`);

/** The keys go at once; the promise ends when the photos are gone too. */
export async function forgetEarlierAccounts(userOpenid: string): Promise<void> {
  for (const key of storage.keys()) {
    if (!ofThePhone.includes(key) && !isWork(key) && !isPreferenceOf(key, userOpenid)) storage.remove(key);
  }
  try {
    await removeUnnamedPhotos();
  } catch (error) {
    console.info('Photos of earlier accounts were not removed.', error);
  }
}

/** Work of any kind names a photo by its path, at whatever depth, also inside JSON text. */
async function removeUnnamedPhotos(): Promise<void> {
  const photos = await keptPhotos();
  const work = storage.keys().filter(isWork);
  const texts = work.flatMap((key) => textsIn(storage.get(key)));
  const unnamed = photos.filter((path) => !texts.some((text) => text.includes(path)));
  await Promise.all(unnamed.map(removeFile));
}

function textsIn(value: unknown): string[] {
  if (typeof value === 'string') return [value];
  return Array.isArray(value) || isRecord(value) ? Object.values(value).flatMap(textsIn) : [];
}
