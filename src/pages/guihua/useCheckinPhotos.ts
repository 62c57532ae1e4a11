// The photos of a check-in. They stay on the phone with the rest of its form, so an upload can be retried after a restart.
import { uploadImage } from '@/api/upload';
import { currentOwner } from '@/api/user';
import { Photos, type Photo } from '@/components/photos/photos';
import { useCameraNotice } from '@/components/photos/useCameraNotice';
import { showLoading, toast } from '@/platform/dialogs';
import { removeFile } from '@/platform/files';
import { onUnmounted } from 'vue';

export function useCheckinPhotos(form: { photos: Photo[] }) {
  // Taken once at setup, so a later upload still goes to the account that opened the form, even
  // after a switch.
  const owner = currentOwner();
  const { showsCameraNotice, mayChoosePicture } = useCameraNotice();
  const photos = new Photos(() => form.photos, {
    atOnce: 1,
    most: 0,
    running: 1,
    keep: true,
    upload,
    mayChange: () => true,
    changed: () => {},
    toast,
  });
  // Ends the work on the photos together with the component that shows them.
  onUnmounted(() => photos.end());

  async function upload(path: string, signal: AbortSignal): Promise<string> {
    const hideLoading = showLoading('图片上传中');
    try {
      const address = await uploadImage(path, owner, signal);
      // The local copy goes only after the upload has returned an address. A failed upload skips
      // this line and leaves the file for a retry.
      await removeFile(path);
      return address;
    } catch (cause) {
      throw new Error('图片上传失败，请重试', { cause });
    } finally {
      // Runs after success and failure alike, so the loading notice cannot stay behind.
      hideLoading();
    }
  }

  async function choosePhoto(): Promise<void> {
    if (await mayChoosePicture()) await photos.add();
  }

  return { photos, showsCameraNotice, choosePhoto };
}
