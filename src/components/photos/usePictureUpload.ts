// One picture from the camera or the album, on its way to the file store.
import { uploadImage } from '@/api/upload';
import { currentOwner } from '@/api/user';
import { showLoading } from '@/platform/dialogs';
import { removeFile } from '@/platform/files';
import { chooseImages } from '@/platform/capture/chooseImages';
import { tellFailure } from '../actions/checkLogin';

/**
 * Gives the function for the tap. `take` gets the stored picture's address and tells its own failures; until it has
 * ended, an indicator with this title stands and further taps do nothing.
 */
export function usePictureUpload(title: string, take: (address: string) => unknown): () => Promise<void> {
  let uploading = false;

  async function upload(path: string, owner: string): Promise<void> {
    uploading = true;
    const hideLoading = showLoading(title, { mask: true });
    try {
      await take(await uploadImage(path, owner));
    } catch (failure) {
      tellFailure(failure, '图片上传失败');
    } finally {
      uploading = false;
      hideLoading();
      await removeFile(path);
    }
  }

  return async () => {
    if (uploading) return;
    const owner = currentOwner();
    const [path] = await chooseImages(1).catch((failure: unknown) => {
      tellFailure(failure, '无法打开相机或相册');
      return [];
    });
    if (path) await upload(path, owner);
  };
}
