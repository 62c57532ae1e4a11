// The two ways out of an account. A sign-out leaves its unfinished work on the phone; a deletion leaves nothing of it.
import { lacksLogin, mayHaveArrived } from '@/api/refusal';
import { forgetLogin, isSignedIn, readUser, type UserRecord } from '@/api/user';
import { forgetDeletedAccount } from '@/features/account/accountsOnPhone';
import { openLogin, tellFailure } from '@/components/actions/checkLogin';
import { downloadService } from '@/features/lessons/downloads/downloadService';
import { NoReadMsg } from '@/features/chat/unread';
import { forgetCalls } from '@/platform/device';
import { toast } from '@/platform/dialogs';
import { clearNotifications } from '@/platform/push';
import { relaunch } from '@/shell';
import { deleteUser, endLogin, fetchProfile } from '../myApi';

/** Every tab ends, with all that it holds of the account. */
async function startAsGuest(): Promise<void> {
  await relaunch('/pages/my/my');
  await NoReadMsg();
  clearNotifications();
  await openLogin();
}

export async function signOut(): Promise<void> {
  // The call takes the token along. Nobody waits for it: signing out needs no network.
  if (isSignedIn()) {
    endLogin(readUser()).catch((failure: unknown) =>
      console.info('The service did not hear of the sign-out.', failure),
    );
  }
  forgetLogin();
  await startAsGuest();
}

/**
 * A deletion without a response is sent once more. If the first one has arrived, the login has gone with the account,
 * and that refusal confirms it. The login is checked beforehand, because one that had already expired gets the same
 * refusal. Returns false when the outcome is still unknown.
 */
async function isDeleted(user: UserRecord): Promise<boolean> {
  await fetchProfile(user.userOpenid);
  try {
    await deleteUser(user);
    return true;
  } catch (failure) {
    if (!mayHaveArrived(failure)) throw failure;
  }
  return deleteUser(user).then(() => true, lacksLogin);
}

export async function deleteAccount(): Promise<void> {
  const user = readUser();
  try {
    if (!(await isDeleted(user)))
      return void toast('网络异常，注销结果未确认，请稍后重新登录确认', { duration: 3000 });
  } catch (failure) {
    return tellFailure(failure, '注销失败', 'error');
  }
  forgetLogin();
  forgetCalls();
  const downloads = downloadService
    .forgetDownloads(user.userOpenid)
    .catch((failure: unknown) => console.error('Downloads were left on the phone.', failure));
  await Promise.all([forgetDeletedAccount(user.userOpenid), downloads]);
  void toast('注销成功', { icon: 'success' });
  await startAsGuest();
}
