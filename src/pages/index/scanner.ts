// What the home tab's scanner reads: the codes in the books, and the login code of the web page.
import { text } from '@/api/read';
import { Refusal } from '@/api/refusal';
import { checkLogin, tellFailure } from '@/components/actions/checkLogin';
import { openAnswerSheet, scanCode } from '@/components/actions/scanCode';
import { modal, toast } from '@/platform/dialogs';
import { confirmWebLogin } from './homeApi';

/** Whoever holds the code could be signed in by it, so the student decides. */
async function webLoginComfirm(uuid: string): Promise<void> {
  if (!uuid) return toast('请刷新二维码重新扫码', { icon: 'success', duration: 2000 });
  if (!(await modal({ title: '确认登录网页端？', confirmText: '确认' }))) return;
  try {
    await confirmWebLogin(uuid);
    await toast('登录成功', { icon: 'success', duration: 2000 });
  } catch (failure) {
    tellFailure(
      failure,
      failure instanceof Refusal ? '登录失败，请稍后再试！' : '登录失败，请检查网络后再试',
    );
  }
}

export async function goPhotoType(): Promise<void> {
  if (!checkLogin()) return;
  const code = await scanCode();
  if (!code || (await openAnswerSheet(code))) return;
  if (code.optionType === 'webLogin') await webLoginComfirm(text(code.uuid));
  else await toast('非Quorvi二维码');
}
