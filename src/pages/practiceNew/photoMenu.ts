// What the camera is for: questions of the student's own, and the answers to those in our books.
import { mayUse } from '@/components/mayUse';
import { openAnswerSheet, scanCode } from '@/components/scanCode';
import { systemInfo } from '@/platform/device';
import { toast } from '@/platform/dialogs';
import { push } from '@/shell';

async function photographQuestion(): Promise<void> {
  const isGranted =
    (await mayUse('album', {
      title: '拍摄相册权限说明',
      content: '便于您使用该功能拍摄/上传您的题目图片，请您确认授权，否则无法使用该功能',
      wanted: '相机和相册权限',
    })) &&
    (await mayUse('record', {
      title: '麦克风权限说明',
      content: '便于您使用该功能录制语音、发送语音消息，请您手动打开麦克风授权，否则无法使用该功能',
      wanted: '麦克风权限',
    }));
  if (isGranted) await push('/pages/userInputQue/camera/camera');
}

async function scanBook(): Promise<void> {
  const code = await scanCode();
  if (!code || (await openAnswerSheet(code))) return;
  await toast(systemInfo().platform === 'ios' ? '非图书二维码' : '该二维码不是Quorvi书籍二维码');
}

export const photoMenu = { 拍照录题: photographQuestion, 扫码对答案: scanBook };
