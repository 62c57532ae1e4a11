// Shows pictures. The code that takes and chooses them is in capture/, which does not belong to the first load.
import { h } from 'vue';
import { openScreen } from '../dialogs';
import ImageViewer from './ImageViewer.vue';

/**
 * Shows pictures on the full screen, starting with `current`. Resolves once they are shown, not when they are closed.
 */
export async function previewImage({ urls, current }: { urls: string[]; current?: string }): Promise<void> {
  const start = Math.max(0, current === undefined ? 0 : urls.indexOf(current));
  void openScreen('图片预览', (answer) => h(ImageViewer, { urls, start, onLeave: () => answer() }));
  return Promise.resolve();
}
