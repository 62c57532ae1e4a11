// Turns a photo of handwriting into text at the end of an essay.
import { currentOwner } from '@/api/user';
import { pickPicture } from '@/components/photos/usePictureUpload';
import { recognise } from '@/components/voice/recognise';
import { showLoading, toast } from '@/platform/dialogs';
import { removeFile } from '@/platform/files';
import type { Ref } from 'vue';

/** Lets the user pick one photo and appends what it says. Failures are reported here, so it never rejects. */
export async function appendHandwriting(essay: Ref<string>): Promise<void> {
  const owner = currentOwner();
  const path = await pickPicture();
  if (!path) return;
  const endLoading = showLoading('识别中..', { mask: true });
  try {
    const recognised = await recognise('handwriting', path);
    if (!recognised.trim()) void toast('没有识别到文字，请换一张图片');
    else if (owner === currentOwner()) essay.value += recognised;
  } catch {
    void toast('识别失败，请稍后重试');
  } finally {
    endLoading();
    await removeFile(path);
  }
}
