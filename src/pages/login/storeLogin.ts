// What a sign-in or a registration writes to the phone.
import { text } from '@/api/read';
import { currentOwner, loginChanged } from '@/api/user';
import { storage } from '@/platform/storage';
import type { Login } from '@/features/account/accountApi';
import { forgetEarlierAccounts } from '@/features/account/accountsOnPhone';

/** Signs in at once. False: the phone has no room for the login, so it ends with this run of the app. */
export async function storeLogin({ token, user }: Login): Promise<boolean> {
  const userOpenid = text(user.userOpenid);
  const before = currentOwner() || storage.get('lastLogin')?.userOpenid;
  const forgetting = userOpenid === before ? undefined : forgetEarlierAccounts(userOpenid);
  const saving = Promise.all([storage.save('token', token), storage.save('user', JSON.stringify(user))]);
  storage.remove('lastLogin');
  loginChanged();
  try {
    await saving;
    return true;
  } catch (error) {
    console.info('The login was not stored.', error);
    return false;
  } finally {
    await forgetting;
  }
}
