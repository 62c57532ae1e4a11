// The two ways out of an account. A sign-out leaves its unfinished work on the phone; a deletion leaves nothing of it.
import { forgetLogin, isSignedIn, readUser } from '@/api/user';
import { forgetDeletedAccount } from '@/features/account/accountsOnPhone';
import { openLogin, tellFailure } from '@/components/actions/checkLogin';
import { downloadService } from '@/features/lessons/downloads/downloadService';
import { NoReadMsg } from '@/features/chat/unread';
import { toast } from '@/platform/dialogs';
import { clearNotifications } from '@/platform/push';
import { relaunch } from '@/shell';
import { deleteUser, endLogin } from '../myApi';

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

export async function deleteAccount(): Promise<void> {
  const user = readUser();
  try {
    await deleteUser(user);
  } catch (failure) {
    return tellFailure(failure, '注销失败', 'error');
  }
  forgetLogin();
  const downloads = downloadService
    .forgetDownloads(user.userOpenid)
    .catch((failure: unknown) => console.error('Downloads were left on the phone.', failure));
  await Promise.all([forgetDeletedAccount(user.userOpenid), downloads]);
  void toast('注销成功', { icon: 'success' });
  await startAsGuest();
}
