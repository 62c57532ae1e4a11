// The two ways out of an account. A sign-out leaves unfinished work on the phone; a deletion leaves nothing.
import { forgetLogin, isSignedIn, readUser } from '@/api/user';
import { openLogin, tellFailure } from '@/components/checkLogin';
import { NoReadMsg } from '@/components/unread';
import { toast } from '@/platform/dialogs';
import { removeAllFiles } from '@/platform/files';
import { clearNotifications } from '@/platform/push';
import { storage } from '@/platform/storage';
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
  try {
    await deleteUser(readUser());
  } catch (failure) {
    return tellFailure(failure, '注销失败', 'error');
  }
  forgetLogin();
  storage.clear();
  await removeAllFiles().catch((failure: unknown) => console.error('Files were left on the phone.', failure));
  void toast('注销成功', { icon: 'success' });
  await startAsGuest();
}
