import { writeClipboard } from '@/platform/device';
import { toast, type ToastOptions } from '@/platform/dialogs';

/** Puts a text on the clipboard and says whether it is there. */
export async function copyText(text: string, done: string, options?: ToastOptions): Promise<void> {
  try {
    await writeClipboard(text);
    void toast(done, options);
  } catch (failure) {
    console.info('Nothing was copied.', failure);
    void toast('复制失败，请重试');
  }
}
