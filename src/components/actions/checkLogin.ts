// Leads a guest to the sign-in page, through a dialog or after a toast.
import { lacksLogin } from '@/api/refusal';
import { isSignedIn } from '@/api/user';
import { modal, toast, withdrawToast, type ToastOptions } from '@/platform/dialogs';
import { pages, push, type PageEntry } from '@/shell';

export const openLogin = () => push('/pages/login/login');

async function offerLogin(reason: { title: string; content: string }): Promise<void> {
  if (await modal({ ...reason, confirmText: '去登录' })) await openLogin();
}

/** Returns whether the student is signed in. If not, a dialog offers the sign-in page. */
export function checkLogin(
  reason = { title: '温馨提示', content: '请先登陆哦~，登录后才能使用该功能！' },
): boolean {
  if (isSignedIn()) return true;
  void offerLogin(reason);
  return false;
}

/** Shows a toast for a failed action. If it failed only because the login has ended, the sign-in is offered instead. */
export function tellFailure(failure: unknown, words: string, icon?: ToastOptions['icon']): void {
  if (lacksLogin(failure)) {
    withdrawToast(failure.message);
    void offerLogin({ title: '温馨提示', content: failure.message });
  } else {
    void toast(words, { icon, duration: 2000 });
  }
}

/** Returns whether the student is signed in. If not, a toast says so and the page stays. */
export function isSignedInOrTold(words = '请先登陆哦~'): boolean {
  if (!isSignedIn()) void toast(words);
  return isSignedIn();
}

let leaving: PageEntry | undefined;

/** Like `isSignedInOrTold`, but opens the sign-in page after the toast, unless the student has navigated elsewhere. */
export function requireLogin(): boolean {
  if (isSignedInOrTold()) return true;
  const page = pages().at(-1);
  if (page !== leaving) {
    leaving = page;
    setTimeout(() => {
      leaving = undefined;
      if (pages().at(-1) === page) void openLogin();
    }, 1500);
  }
  return false;
}
