// Measuring, shrinking, cutting and joining pictures. Whatever is drawn here is an upright JPEG without a turn mark, so
// the screen and the service count the same pixels.
import { sum } from '@/utils/lists';
import { PlatformFailure } from '../failure';
import { addFile, readFile } from '../files';

export interface Size {
  width: number;
  height: number;
}

export interface Frame {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** px of a photo's longer side: handwriting stays legible, and a photo of 8 MB becomes one of 400 kB. */
const longestSide = 2000;

/** JPEG qualities. A whole photo is large, and the student waits while it is uploaded. */
const photoQuality = 0.7;
const usualQuality = 0.85;

/** Beyond these a phone's canvas stays empty. */
const mostPixels = 16_000_000;
const longestCanvasSide = 16_384;

/** The size with no side longer than these; a smaller one stays as it is. */
export function within({ width, height }: Size, most: Size): Size {
  const scale = Math.min(1, most.width / width, most.height / height);
  return { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) };
}

/** A picture that `paint` draws on white. */
async function drawn(
  size: Size,
  paint: (surface: CanvasRenderingContext2D) => unknown,
  { name = 'picture.jpg', quality = usualQuality } = {},
): Promise<File> {
  const canvas = Object.assign(document.createElement('canvas'), size);
  try {
    const surface = canvas.getContext('2d');
    if (!surface) throw new PlatformFailure('canvasToTempFilePath:fail no canvas');
    surface.fillStyle = '#fff';
    surface.fillRect(0, 0, size.width, size.height);
    surface.imageSmoothingQuality = 'medium';
    await paint(surface);
    const picture = await new Promise<Blob | null>((resolve) =>
      canvas.toBlob(resolve, 'image/jpeg', quality),
    );
    if (!picture) throw new PlatformFailure('canvasToTempFilePath:fail');
    return new File([picture], name, { type: picture.type });
  } finally {
    // An iPhone gives a canvas's memory back late, and refuses new ones until then.
    canvas.width = canvas.height = 0;
  }
}

/** Unpacked, a photo of 12 megapixels takes 48 MB: it is held only as long as it is needed. */
async function unpacked<Result>(file: Blob, use: (picture: ImageBitmap) => Result): Promise<Awaited<Result>> {
  const picture = await createImageBitmap(file).catch(() => {
    throw new PlatformFailure('getImageInfo:fail');
  });
  try {
    return await use(picture);
  } finally {
    picture.close();
  }
}

export const pictureSize = async (path: string): Promise<Size> =>
  unpacked(await readFile(path), ({ width, height }) => ({ width, height }));

/** What a camera or a photo shows, in a size that is quick to send. */
export function asPhoto(source: CanvasImageSource, size: Size, name?: string): Promise<File> {
  const { width, height } = within(size, { width: longestSide, height: longestSide });
  return drawn({ width, height }, (surface) => surface.drawImage(source, 0, 0, width, height), {
    name,
    quality: photoQuality,
  });
}

/** Also a small photo is drawn anew, for its turn mark. */
export const shrunk = (file: File): Promise<File> =>
  unpacked(file, (picture) => asPhoto(picture, picture, file.name.replace(/\.\w+$|$/, '.jpg')));

/** The part of a picture that `frame` names in the picture's own pixels, as a new one of this size. */
export async function cut(path: string, frame: Frame, size: Size): Promise<string> {
  const part = await unpacked(await readFile(path), (picture) =>
    drawn(size, (surface) => {
      // The whole picture, shifted: some browsers draw nothing of a part that reaches over its edge.
      surface.scale(size.width / frame.w, size.height / frame.h);
      surface.drawImage(picture, -frame.x, -frame.y);
    }),
  );
  return addFile(part);
}

/** The heights of pictures at one width, which is lowered until a canvas holds them all. */
export function tiles(sizes: Size[], wanted: number): { width: number; heights: number[] } {
  const heights = sizes.map(({ width, height }) => Math.max(1, Math.round((wanted / width) * height)));
  const height = sum(heights);
  const scale = Math.min(1, longestCanvasSide / height, Math.sqrt(mostPixels / (wanted * height)));
  return { width: Math.floor(wanted * scale), heights: heights.map((tile) => Math.floor(tile * scale)) };
}

/** The pictures one under the other, without a gap. */
export async function stack(paths: string[], wantedWidth: number): Promise<string> {
  const { width, heights } = tiles(await Promise.all(paths.map(pictureSize)), wantedWidth);
  const whole = await drawn({ width, height: sum(heights) }, async (surface) => {
    for (const [place, path] of paths.entries()) {
      const [top, height = 0] = [sum(heights.slice(0, place)), heights[place]];
      await unpacked(await readFile(path), (picture) => surface.drawImage(picture, 0, top, width, height));
    }
  });
  return addFile(whole);
}
