import { pause } from '@/utils/pause';
import { checkPermission } from '../device';
import { PlatformFailure } from '../failure';
import { fileName, readFile, saveAs } from '../files';
import { recordCall } from '../simulated/device';

/**
 * Saves a picture that is on the phone (from `addFile` or a download) to the photo album, which in a browser is a
 * download. When the user has refused access to the album, the failure's message contains "auth deny".
 */
export async function saveImage(path: string): Promise<void> {
  const permission = await checkPermission('album');
  if (permission !== 1) throw new PlatformFailure(`saveImage:fail${permission === 0 ? ' auth deny' : ''}`);
  saveAs(await readFile(path), fileName(path));
  recordCall('saveImage', fileName(path));
  // Safari drops a download when the next one follows at once.
  await pause(200);
}
