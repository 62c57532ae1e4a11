// Puts the fixed picture with the options of a sufficiency question below a question that was cut out.
import { stack } from '@/platform/capture/pictures';
import { removeFile } from '@/platform/files';
import { download } from '@/platform/http';
import { settings } from '@/settings';

const WIDTH = 829;

/** Gives the path of the stacked picture, or undefined when the fixed picture could not be downloaded. */
export async function splice(cutPath: string): Promise<string | undefined> {
  const fixed = await download({ url: settings.splicePicture, timeout: 20_000 }).reply.catch(() => undefined);
  try {
    return fixed?.statusCode === 200 ? await stack([cutPath, fixed.tempFilePath], WIDTH) : undefined;
  } finally {
    if (fixed) await removeFile(fixed.tempFilePath);
  }
}
