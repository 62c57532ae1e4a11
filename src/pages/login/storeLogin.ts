// What a sign-in writes to the phone, and what it takes away.
import { list, text } from '@/api/read';
import { storage } from '@/platform/storage';
import { jsonArg } from '@/utils/json';
import type { Login } from './accountApi';

/** Signs in at once. False: the phone has no room for the login, so it ends with this run of the app. */
export async function storeLogin({ token, user }: Login): Promise<boolean> {
  try {
    await Promise.all([storage.save('token', token), storage.save('user', JSON.stringify(user))]);
    return true;
  } catch (error) {
    console.info('The login was not stored.', error);
    return false;
  }
}

/**
 * Removes what earlier accounts left. The new account's own records stay: an expired login must not cost a student
 * unfinished answers or a hand-in that was never confirmed.
 */
export function forgetEarlierAccounts(userOpenid: string): void {
  for (const key of storage.keys()) {
    const stays = key === 'clientid' || (key.startsWith('qrv:') && ownerOf(key) === userOpenid);
    if (!stays) storage.remove(key);
  }
}

/** These keys name their account first in a list, encoded or not, else after the last colon. */
function ownerOf(key: string): string {
  const [written] = /(\[|%5B).*(\]|%5D)/.exec(key) ?? [];
  return written ? text(list(jsonArg(written))[0]) : key.slice(key.lastIndexOf(':') + 1);
}
