// The menu of the camera button: add a question from a photo, or find the answers to a printed book.
import { photographQuestion } from '@/components/actions/photographQuestion';
import { openAnswerSheet, scanCode } from '@/components/actions/scanCode';
import { systemInfo } from '@/platform/device';
import { toast } from '@/platform/dialogs';

async function scanBook(): Promise<void> {
  const code = await scanCode();
  if (!code || (await openAnswerSheet(code))) return;
  await toast(systemInfo().platform === 'ios' ? '非图书二维码' : '该二维码不是Quorvi书籍二维码');
}

export const photoMenu = { 拍照录题: photographQuestion, 扫码对答案: scanBook };
