// Picks one picture from the camera or the album, and uploads it.
import { refusalText } from '@/api/refusal';
import { uploadImage } from '@/api/upload';
import { currentOwner } from '@/api/user';
import { removeFile } from '@/platform/files';
import { chooseImages } from '@/platform/capture/chooseImages';
import { toast } from '@/platform/dialogs';
import { useAction, type ActionOptions } from '../actions/useAction';

/** Resolves with the path of one picture, or with undefined when none was chosen. A failure is reported here. */
export async function pickPicture(options?: { albumOnly: boolean }): Promise<string | undefined> {
  const [path] = await chooseImages(1, options).catch(() => {
    void toast('相机或相册打不开，请检查权限后重试');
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
