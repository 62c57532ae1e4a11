// Pictures and sound.
import { h } from 'vue';
import { openScreen } from '../dialogs';
import ImageViewer from './ImageViewer.vue';

/** Shows pictures on the full screen, `current` first; resolves when the student has closed them. */
export async function previewImage({ urls, current }: { urls: string[]; current?: string }): Promise<void> {
  const start = Math.max(0, current === undefined ? 0 : urls.indexOf(current));
  await openScreen('图片预览', (answer) => h(ImageViewer, { urls, start, onLeave: () => answer() }));
}
