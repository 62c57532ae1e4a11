// Saves a picture of the chapter preview on the phone.
import { openAppSetting } from '@/components/actions/openAppSetting';
import { modal, showLoading, toast } from '@/platform/dialogs';
import { removeFile } from '@/platform/files';
import { download } from '@/platform/http';
import { saveImage } from '@/platform/media/saveImage';

/** Downloads a picture into the photo album. It rejects when the download fails, and reports the album's answer itself. */
export async function savePicture(url: string): Promise<void> {
  const hideLoading = showLoading('下载中...');
  const { statusCode, tempFilePath } = await download({ url }).reply.finally(hideLoading);
  try {
    if (statusCode !== 200) throw new Error(`The download ended with status ${statusCode}.`);
    await saveToAlbum(tempFilePath);
  } finally {
    await removeFile(tempFilePath);
  }
}

async function saveToAlbum(path: string): Promise<void> {
  try {
    await saveImage(path);
    void toast('已保存到相册', { icon: 'success' });
  } catch (failure) {
    if (!String(failure).includes('auth deny')) return void toast('保存失败');
    if (await modal({ title: '提示', content: '需要授权保存到相册' })) await openAppSetting('相册权限');
  }
}
