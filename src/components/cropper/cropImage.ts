import { openScreen } from '@/platform/dialogs';
import { h } from 'vue';
import ImageCropper from './ImageCropper.vue';

/** The path of the part that the student cuts out of a picture; undefined when they cancel. */
export const cropImage = (path: string): Promise<string | undefined> =>
  openScreen<string>('裁剪图片', (answer) =>
    h(ImageCropper, { path, onOk: answer, onCancel: () => answer() }),
  );
