// Looking at pictures. Taking and choosing them is in capture/, which is no part of the first load.
import { h } from 'vue';
import { openScreen } from '../dialogs';
import ImageViewer from './ImageViewer.vue';

/** Shows pictures on the full screen, `current` first; resolves once they are shown, not when they are closed. */
export async function previewImage({ urls, current }: { urls: string[]; current?: string }): Promise<void> {
  const start = Math.max(0, current === undefined ? 0 : urls.indexOf(current));
  void openScreen('图片预览', (answer) => h(ImageViewer, { urls, start, onLeave: () => answer() }));
  return Promise.resolve();
}
