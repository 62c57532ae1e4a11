/*
 * Saves the same picture with and without access to the album, with the real file store but a
 * replaced saveAs.
 */
import { afterEach, expect, it, vi } from 'vitest';
import * as files from '../files';
import { resetDevice, setDevice } from '../simulated/device';
import { saveImage } from './saveImage';

afterEach(resetDevice);

it('downloads the picture, unless access to the album was refused', async () => {
  const saveAs = vi.spyOn(files, 'saveAs').mockReturnValue();
  const picture = new File(['…'], 'essay.jpeg');
  const path = files.addFile(picture);
  await saveImage(path);
  setDevice({ permissions: { album: 'refused' } });
  await expect(saveImage(path)).rejects.toThrow('auth deny');
  // Two calls but one download: the refused one fails before it reaches saveAs.
  expect(saveAs.mock.calls).toEqual([[picture, 'essay.jpeg']]);
  await files.removeFile(path);
});
