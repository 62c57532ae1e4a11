// Picks one picture from the camera or the album, and uploads it.
import { refusalText } from '@/api/refusal';
import { uploadImage } from '@/api/upload';
import { currentOwner } from '@/api/user';
import { removeFile } from '@/platform/files';
import { chooseImages } from '@/platform/capture/chooseImages';
import { tellFailure } from '../actions/checkLogin';
import { useAction, type ActionOptions } from '../actions/useAction';

/** Resolves with the path of one picture, or with undefined when none was chosen. */
export async function pickPicture(): Promise<string | undefined> {
  const [path] = await chooseImages(1).catch((failure: unknown) => {
    tellFailure(failure, '无法打开相机或相册');
    return [];
  });
  return path;
}

/**
 * `pick` is the tap handler. `take` receives the uploaded picture's address and must report its own failures. Until it
 * has finished, a loading indicator with this title is shown and further taps are ignored. `options` changes how a
 * failed upload is reported.
 */
export function usePictureUpload(
  title: string,
  take: (address: string) => unknown,
  options?: Pick<ActionOptions, 'failed' | 'readOnly'>,
) {
  const { run: upload, busy } = useAction(
    async (path: string, owner: string) => {
      try {
        await take(await uploadImage(path, owner));
      } finally {
        await removeFile(path);
      }
    },
    { failed: refusalText('图片上传失败'), loading: title, ...options },
  );

  async function pick(): Promise<void> {
    if (busy.value) return;
    const owner = currentOwner();
    const path = await pickPicture();
    if (path) await upload(path, owner);
  }

  return { pick, busy };
}
