import { writeClipboard } from '@/platform/device';
import { toast, type ToastOptions } from '@/platform/dialogs';

/** Copies a text to the clipboard, and shows a toast with the outcome. */
export async function copyText(text: string, done: string, options?: ToastOptions): Promise<void> {
  try {
    await writeClipboard(text);
    void toast(done, options);
  } catch (failure) {
    console.info('Nothing was copied.', failure);
    void toast('复制失败，请重试');
  }
}
