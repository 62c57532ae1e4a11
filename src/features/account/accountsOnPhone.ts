// Clears other accounts' data from the phone after a sign-in, and an account's own data after its deletion. The form of
// a storage key says whom it belongs to:
//
//   qrv:<kind>:<["owner", …], encoded or not>   unfinished work: stays whoever signs in, with the photos that it names
//   qrv:<kind>:<owner>                          an account's preference: goes when another account signs in
//   any other                                   belongs to whoever was signed in last, and goes the same way
import { isRecord } from '@/api/read';
import { allFiles, keptPhotos, removeFile } from '@/platform/files';
import { storage, type StorageKey } from '@/platform/storage';

/** Downloaded lessons are shared by all accounts of a phone. */
const ofDownloads = ['download_tasks_cache', 'hasDownloads'];
const ofThePhone = ['clientid', ...ofDownloads];

const isWork = (key: string): key is StorageKey => /^qrv:.*:(\["|%5B%22)/.test(key);
function isWorkOf(key: string, userOpenid: string): boolean {
  const opening = `[${JSON.stringify(userOpenid)}`;
  return [opening, encodeURIComponent(opening)].some((owner) => key.includes(`:${owner}`));
}
const isPreferenceOf = (key: string, userOpenid: string) =>
  key.startsWith('qrv:') && key.endsWith(`:${userOpenid}`);

/** The storage keys are removed at once. The promise resolves when the photos have been deleted too. */
export async function forgetEarlierAccounts(userOpenid: string): Promise<void> {
  for (const key of storage.keys()) {
    if (!ofThePhone.includes(key) && !isWork(key) && !isPreferenceOf(key, userOpenid)) storage.remove(key);
  }
  await removeUnnamed(keptPhotos);
}

/** Keeps only the unfinished work of other accounts, and the downloads, which the download service clears. */
export async function forgetDeletedAccount(userOpenid: string): Promise<void> {
  for (const key of storage.keys()) {
    if (isWork(key) ? isWorkOf(key, userOpenid) : !ofDownloads.includes(key)) storage.remove(key);
  }
  await removeUnnamed(allFiles);
}

/** Deletes the files whose path occurs in no unfinished work, at any depth or inside JSON text. */
async function removeUnnamed(listFiles: () => Promise<string[]>): Promise<void> {
  try {
    const files = await listFiles();
    const work = storage.keys().filter(isWork);
    const texts = work.flatMap((key) => textsIn(storage.get(key)));
    await Promise.all(files.filter((path) => !texts.some((text) => text.includes(path))).map(removeFile));
  } catch (error) {
    console.info('Files of an earlier account were left on the phone.', error);
  }
}

function textsIn(value: unknown): string[] {
  if (typeof value === 'string') return [value];
  return Array.isArray(value) || isRecord(value) ? Object.values(value).flatMap(textsIn) : [];
}
