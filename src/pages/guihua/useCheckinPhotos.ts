// The photos of the open check-in dialog. They are uploaded one at a time, and saved with the check-in.
import { useCameraNotice } from '@/components/photos/useCameraNotice';
import { usePictureUpload } from '@/components/photos/usePictureUpload';
import { shallowRef, watch, type Ref } from 'vue';

/** `dialog` holds a new object each time a dialog opens. A photo lands only in the dialog in which it was chosen. */
export function useCheckinPhotos(dialog: Readonly<Ref<object | undefined>>) {
  const uploadImgsList = shallowRef<string[]>([]);
  let chosenIn: object | undefined;

  const { showsCameraNotice, mayChoosePicture } = useCameraNotice();
  const { pick, busy: imageUploading } = usePictureUpload('图片上传中', add, {
    failed: '图片上传失败，请重试',
    readOnly: true,
  });

  function add(address: string): void {
    if (chosenIn === dialog.value) uploadImgsList.value = [...new Set([...uploadImgsList.value, address])];
  }

  function remove(index: number): void {
    uploadImgsList.value = uploadImgsList.value.filter((_, place) => place !== index);
  }

  async function uploadImgEvent(): Promise<void> {
    chosenIn = dialog.value;
    if (await mayChoosePicture()) await pick();
  }

  watch(dialog, () => (uploadImgsList.value = []), { flush: 'sync' });

  return { uploadImgsList, imageUploading, showsCameraNotice, uploadImgEvent, remove };
}
