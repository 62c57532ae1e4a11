// Who is not signed in is led to the login page, by a question or after a word.
import { Refusal } from '@/api/refusal';
import { isSignedIn } from '@/api/user';
import { modal, toast, withdrawToast, type ToastOptions } from '@/platform/dialogs';
import { pages, push, type PageEntry } from '@/shell';

export const openLogin = () => push('/pages/login/login');

async function offerLogin(reason: { title: string; content: string }): Promise<void> {
  if (await modal({ ...reason, confirmText: '去登录' })) await openLogin();
}

/** Whether the student is signed in; who is not is offered the login page. */
export function checkLogin(
  reason = { title: '温馨提示', content: '请先登陆哦~，登录后才能使用该功能！' },
): boolean {
  if (isSignedIn()) return true;
  void offerLogin(reason);
  return false;
}

/** Tells that what a tap asked for has failed. Where only the login was missing, the login page is offered instead. */
export function tellFailure(failure: unknown, words: string, icon?: ToastOptions['icon']): void {
  if (failure instanceof Refusal && failure.needsLogin) {
    withdrawToast(failure.message);
    void offerLogin({ title: '温馨提示', content: failure.message });
  } else {
    void toast(words, { icon, duration: 2000 });
  }
}

/** Whether the student is signed in; who is not is told so, and stays where they are. */
export function isSignedInOrTold(): boolean {
  if (!isSignedIn()) void toast('请先登陆哦~');
  return isSignedIn();
}

let leaving: PageEntry | undefined;

/** After that word the login page opens by itself, once, unless the student has gone elsewhere. */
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
