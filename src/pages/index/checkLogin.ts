import { isSignedIn } from '@/api/user';
import { modal } from '@/platform/dialogs';
import { push } from '@/shell';

async function offerLogin(reason: { title: string; content: string }): Promise<void> {
  if (await modal({ ...reason, confirmText: '去登录' })) await push('/pages/login/login');
}

/** Whether the student is signed in; who is not is offered the login page. */
export function checkLogin(
  reason = { title: '温馨提示', content: '请先登陆哦~，登录后才能使用该功能！' },
): boolean {
  if (isSignedIn()) return true;
  void offerLogin(reason);
  return false;
}
