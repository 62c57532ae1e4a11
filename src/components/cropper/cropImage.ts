import { openScreen } from '@/platform/dialogs';
import { h } from 'vue';
import ImageCropper from './ImageCropper.vue';

/** Lets the student crop a picture. Resolves with the cropped picture's path, or with undefined if they cancel. */
export const cropImage = (path: string): Promise<string | undefined> =>
  openScreen<string>('裁剪图片', (answer) =>
    h(ImageCropper, { path, onOk: answer, onCancel: () => answer() }),
  );
