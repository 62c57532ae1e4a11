/*
 * Resolves an uploaded picture's address against the API origin, and returns it only if it passes
 * the web address check.
 */
import { apiOrigin } from '@/api/roots';
import { uploadImage } from '@/api/upload';
import { isOwner } from '@/api/user';
import { failureText } from '@/api/refusal';
import { isWebAddress } from '@/utils/readAddress';

/** Uploads a picture and resolves with its full address. */
export async function uploadExamImage(path: string, ownerId: string, signal?: AbortSignal): Promise<string> {
  if (!isOwner(ownerId)) throw new Error('登录账号已变化');
  try {
    const { href } = new URL(await uploadImage(path, ownerId, signal), apiOrigin);
    if (isWebAddress(href)) return href;
  } catch (failure) {
    throw new Error(failureText(failure, '图片上传失败，请重试'), { cause: failure });
  }
  // Reached only when the address fails the check. It is thrown outside the `try`, so it isn't
  // wrapped again.
  throw new Error('图片上传失败');
}
