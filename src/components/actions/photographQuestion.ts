// Opens the camera so that the student can photograph a question.
import { push } from '@/shell';
import { mayUse } from './mayUse';

export async function photographQuestion(): Promise<void> {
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
