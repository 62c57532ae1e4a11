// Lets the student take photos or choose pictures from the album.
import { actionSheet, showLoading } from '../dialogs';
import { PlatformFailure } from '../failure';
import { addFile } from '../files';
import { device, recordCall } from '../simulated/device';
import { paintSheet } from './paintSheet';
import { shrunk } from './pictures';

/** Resolves with the paths of at most `count` pictures, or with an empty list when the student cancels. */
export async function chooseImages(count: number, { albumOnly = false } = {}): Promise<string[]> {
  const { pictures } = device();
  recordCall('chooseImages', count);
  if (pictures === 'failing') throw new PlatformFailure('chooseImage:fail');
  if (pictures === 'cancelled') return [];
  if (pictures === 'sample') return samplePictures(count).map((file) => addFile(file));
  const source = albumOnly ? 1 : await actionSheet(['拍照', '从相册选择']);
  if (source === undefined) return [];
  const files = (await pickFiles(source === 0, count > 1)).slice(0, count);
  return files.length > 0 ? takenIn(files) : [];
}

/**
 * Shrinks the pictures and adds them to the phone's files. This takes seconds, so the indicator's mask blocks taps: the
 * student could otherwise hand in her work without these pictures.
 */
async function takenIn(files: File[]): Promise<string[]> {
  const hideLoading = showLoading('图片处理中...', { mask: true });
  try {
    const paths: string[] = [];
    // The files are shrunk one after another, because a phone lacks the memory for several large photos at once. A file
    // that the browser cannot draw is added unchanged.
    for (const file of files) paths.push(addFile(await shrunk(file).catch(() => file)));
    return paths;
  } finally {
    hideLoading();
  }
}

function pickFiles(takesPhoto: boolean, multiple: boolean): Promise<File[]> {
  const input = document.createElement('input');
  input.type = 'file';
  input.accept = 'image/*';
  input.hidden = true;
  if (takesPhoto) input.setAttribute('capture', 'environment');
  else input.multiple = multiple;
  // The input is added to the page, because some phones otherwise drop it while their camera is open.
  document.body.append(input);
  return new Promise<File[]>((resolve) => {
    input.onchange = () => resolve([...(input.files ?? [])]);
    input.oncancel = () => resolve([]);
    input.click();
  }).finally(() => input.remove());
}

/** Returns the picture of the sample sheet `count` times. */
function samplePictures(count: number): File[] {
  const [, base64 = ''] = paintSheet('questions').toDataURL('image/png').split(',');
  const bytes = Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0));
  return Array.from(
    { length: count },
    (_, at) => new File([bytes], `sample-${at + 1}.png`, { type: 'image/png' }),
  );
}
